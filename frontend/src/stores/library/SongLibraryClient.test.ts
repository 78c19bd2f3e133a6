/*
 * Exercises the song library's cache against a faked table: what it shows after refused,
 * overlapping or late replies, how imports edit or merge songs, and what the section labeller
 * learns from them. The client is one shared instance, so the reload before each test brings it
 * back to a single hymn. Tests then change the replies on the same mocks.
 */
import { detectSections } from '@shared/song/labelling/detectSections';
import type { LyricSlide, SongData } from '@shared/song/song';
import { beforeEach, expect, it, vi } from 'vitest';
import { SongLibraryClient as library } from './SongLibraryClient';

/**
 * Hoisted above the imports because the client reads `window.songLibraryAPI` while its module
 * loads. It spreads that object into its own, but the mock functions stay the same ones, so
 * replies set later still reach it.
 */
const api = vi.hoisted(() => {
  const api = { getAll: vi.fn(), upsert: vi.fn(), remove: vi.fn() };
  api.getAll.mockResolvedValue({ ok: true, songs: [] });
  Object.assign(window, { songLibraryAPI: api });
  return api;
});

const REFUSED = { ok: false, error: 'Disk full' };
const slidesOf = (...texts: string[]) => texts.map((text, index) => ({ id: `${index}`, lines: [text] }));
const HYMN: SongData = {
  id: 'hymn',
  title: 'Doxology',
  artist: 'Ken',
  slides: slidesOf('Praise God'),
  metadata: { createdAt: 1 },
};

beforeEach(async () => {
  api.getAll.mockResolvedValue({ ok: true, songs: [HYMN] });
  api.upsert.mockResolvedValue({ ok: true });
  await library.refresh();
});

it.each([
  { replies: [REFUSED, { ok: true }], title: 'Second' },
  { replies: [{ ok: true }, REFUSED], title: 'First' },
  { replies: [REFUSED, REFUSED], title: 'Doxology' },
])('after two overlapping writes shows what is stored: $title', async ({ replies, title }) => {
  // Replies are used up in call order, so the first belongs to 'First' and the second to 'Second'.
  for (const reply of replies) api.upsert.mockResolvedValueOnce(reply);

  // Both writes start before either is answered. If only the second is refused, the title must
  // fall back to 'First', which was stored, and not to 'Doxology'.
  const results = await Promise.all(
    ['First', 'Second'].map((title) => library.updateSong('hymn', { title })),
  );

  expect(results).toEqual(replies.map(({ ok }) => ok));
  expect(library.getAll().map((song) => song.title)).toEqual([title]);
});

it('puts back a song whose deletion failed, and keeps its copy when a reload fails', async () => {
  api.remove.mockResolvedValue(REFUSED);
  // With reads refused as well, the song can only have come back from the cache, not through a
  // reload.
  api.getAll.mockResolvedValue(REFUSED);

  expect(await library.deleteSong('hymn')).toBe(false);
  await expect(library.refresh()).rejects.toThrow('Disk full');
  expect(library.getAll()).toEqual([HYMN]);
});

// The empty artist becomes undefined in `saveLyricImport`, and `updateSong` drops undefined
// fields; the stored `createdAt` is spread over the default of now.
it('an edit clears emptied fields and keeps the creation time', async () => {
  await library.saveLyricImport({
    slides: slidesOf('Amen'),
    metadata: { title: 'Doxology', artist: '' },
    editingSongId: 'hymn',
  });

  expect(library.getSong('hymn')).not.toHaveProperty('artist');
  expect(library.getSong('hymn')).toMatchObject({ slides: slidesOf('Amen'), metadata: { createdAt: 1 } });
});

// Titles are compared without case and slide texts trimmed, so the first import matches the hymn.
// It names no artist, so 'Ken' stays. The second has two slides against one and gets its own id.
it('merges a new song into its duplicate and answers that id, but keeps one with other words', async () => {
  const same = await library.saveLyricImport({
    slides: slidesOf(' Praise God '),
    metadata: { title: 'DOXOLOGY' },
  });
  const longer = await library.saveLyricImport({
    slides: slidesOf('Praise God', 'Amen'),
    metadata: { title: 'Doxology' },
  });

  expect(same).toMatchObject({ success: true, songId: 'hymn' });
  expect(library.getSong('hymn')).toMatchObject({ artist: 'Ken', metadata: { createdAt: 1 } });
  expect(library.getSong(longer.songId)?.slides).toHaveLength(2);
});

it('keeps a change that was made while the table was being read', async () => {
  const read = Promise.withResolvers();
  api.getAll.mockReturnValueOnce(read.promise);
  const refreshed = library.refresh();

  await library.updateSong('hymn', { title: 'Old Hundredth' });
  // Later reads find the edited song, as they would after a stored write; only the read held open
  // above still answers with the old title.
  api.getAll.mockResolvedValue({ ok: true, songs: [library.getSong('hymn')] });
  read.resolve({ ok: true, songs: [HYMN] });
  await refreshed;

  expect(library.getSong('hymn')?.title).toBe('Old Hundredth');
});

it("lends the labeller the church's habits, as they are after the latest change", async () => {
  const chorus = {
    lines: ['This is my story', 'This is my song'],
    section: 'chorus',
    sectionNumber: 1,
  } as const;
  const slides = ['Blessed assurance', 'Perfect submission'].flatMap((line, at): LyricSlide[] => [
    { id: `verse-${at}`, lines: [line], section: 'verse', sectionNumber: at + 1 },
    { ...chorus, id: `chorus-${at}`, lines: [...chorus.lines] },
  ]);
  const metadata = { tags: ['imported-from-pptx'] };
  // The slides are identical, so the differing titles are what keeps these three from being merged
  // as duplicates.
  for (const id of ['a', 'b', 'c']) await library.addSong({ id, title: id, slides, metadata });

  expect(detectSections(slides)[1]).toMatchObject({ section: 'chorus', sectionNumber: 1 });
  expect(detectSections(slides, { profile: null })[1]).not.toHaveProperty('sectionNumber');

  // The change replaces the list that keys the learned profile, so it is learned again, and the
  // chorus loses its number.
  await library.updateSong('c', { hidden: true });
  expect(detectSections(slides)[1]).not.toHaveProperty('sectionNumber');
});

it('lists a song that is added again while its duplicate is hidden', async () => {
  // The import carries no `hidden`, and `addSong` passes that on as undefined, which removes the
  // flag from the duplicate.
  await library.updateSong('hymn', { hidden: true });
  await library.saveLyricImport({ slides: HYMN.slides, metadata: { title: HYMN.title } });

  expect(library.getVisibleSongs().map(({ id }) => id)).toEqual(['hymn']);
});

it('names a song as all computers know it, unless another one here has that id for its own', async () => {
  const shared = { ...HYMN, sharedId: 'theirs' };
  const nameBeside = async (...others: SongData[]) => {
    api.getAll.mockResolvedValue({ ok: true, songs: [shared, ...others] });
    await library.refresh();
    return library.sharedIdOf('hymn');
  };

  expect(await nameBeside()).toBe('theirs');
  expect(await nameBeside({ ...HYMN, id: 'theirs' })).toBe('hymn');
});

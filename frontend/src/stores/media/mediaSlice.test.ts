/*
 * Runs the media slice inside the real unified store, with `mediaAPI` stubbed by the tests that
 * reach the bridge. The cases cover listings that fail, overlap or arrive late, display changes
 * that are refused, and the addresses and names that playback derives from the library.
 */
import type { MediaItem } from '@shared/media/mediaItem';
import type { SlideV3 } from '@shared/timeline/slide';
import { beforeEach, expect, test, vi } from 'vitest';
import { mediaAddressForSurface, mediaNameOf } from '@/stores/playback/renditions';
import { useUnifiedStore } from '../unifiedStore';

const media = () => useUnifiedStore.getState().media;
const item = (id: string, fields: Partial<MediaItem> = {}): MediaItem => ({
  id,
  name: id,
  type: 'photo',
  ext: 'jpg',
  relPath: `media-library/${id}/original.jpg`,
  addedAt: 0,
  ...fields,
});

beforeEach(() => {
  media().clearAllMedia();
  useUnifiedStore.setState((state) => ({ media: { ...state.media, itemsLoaded: false } }));
});

test('a refused listing keeps the items there are', async () => {
  vi.stubGlobal('mediaAPI', {
    // The refusal arrives as a value, not as a rejection. The slice turns it into an error before
    // it touches the items, and `loadFromDisk` reports that error and still resolves.
    listMedia: async () => ({ ok: false, success: false, error: 'Unauthorized request' }),
  });
  media().addMedia(item('a'));
  await media().loadFromDisk();

  expect(media()).toMatchObject({ items: [item('a')], itemsLoaded: false });
});

test('a reload keeps what was found missing, until its file is imported again', async () => {
  vi.stubGlobal('mediaAPI', {
    listMedia: async () => [item('lost'), item('found')],
    consumeLibraryResetNotice: async () => false,
  });
  const lostIds = () => media().items.flatMap(({ id, broken }) => (broken ? id : []));

  await media().loadFromDisk();
  media().setBroken('lost', true);
  // Removing the item leaves its id in `brokenIds`, which is why the next listing marks it again.
  media().removeMedia('lost');
  await media().loadFromDisk();
  expect(lostIds()).toEqual(['lost']);

  // Adding the item clears its id from `brokenIds`, so the reload that follows finds nothing to
  // mark.
  media().addMedia(item('lost'));
  await media().loadFromDisk();
  expect(lostIds()).toEqual([]);
});

test('a listing keeps what changed while it was made, and never replaces one that was asked for later', async () => {
  // Holds the resolver of each listing, so the test decides when and in which order they are
  // answered.
  const answers: ((items: MediaItem[]) => void)[] = [];
  const listMedia = () => new Promise((answer) => answers.push(answer));
  vi.stubGlobal('mediaAPI', { listMedia, consumeLibraryResetNotice: async () => false });
  const ids = () => media().items.map(({ id }) => id);

  // Not awaited: the request is already out when this returns, and the changes below fall into the
  // time before its answer.
  const listed = media().loadFromDisk();
  media().removeMedia('deleted');
  media().addMedia(item('imported'));
  media().applyThumbnailReady('old', 'thumb4.webp');
  // This answer is out of date on purpose: it still has the deleted item and lacks both the import
  // and the thumbnail.
  answers.shift()?.([item('old'), item('deleted')]);
  await listed;
  expect(ids()).toEqual(['old', 'imported']);
  expect(media().getMediaById('old')).toHaveProperty('thumbRelPath', 'thumb4.webp');

  const listings = [media().loadFromDisk(), media().loadFromDisk()];
  // `pop` answers the second listing first. The answer to the first one then comes too late and
  // must not remove `restored`.
  answers.pop()?.([item('old'), item('restored')]);
  await listings.pop();
  answers.pop()?.([item('old')]);
  await listings.pop();
  expect(ids()).toEqual(['old', 'restored']);
});

test('a refused rotation is taken back, unless a later one was made', async () => {
  const updateMediaDisplaySettings = vi.fn().mockResolvedValue(false);
  vi.stubGlobal('mediaAPI', { updateMediaDisplaySettings });
  media().addMedia(item('a'));

  await media().rotateMedia('a', 'ccw');
  // An item without a rotation counts as 0, and a left turn adds 270.
  expect(updateMediaDisplaySettings).toHaveBeenCalledWith('a', { rotation: 270 });
  expect(media().getMediaById('a')?.rotation).toBeUndefined();

  updateMediaDisplaySettings.mockResolvedValueOnce(false).mockResolvedValueOnce(true);
  // Both turns reach the store before either answer: the first sets 90, the second 180. Refusing
  // the first must not bring back the state before it.
  await Promise.all([media().rotateMedia('a', 'cw'), media().rotateMedia('a', 'cw')]);
  expect(media().getMediaById('a')?.rotation).toBe(180);
});

test("the list holds the church's own items that match, in order", () => {
  // `Sea` fails the search and `Sky 3` is left out for its origin. The other two show that case is
  // ignored and that 2 sorts before 10.
  for (const added of [item('Sky 10'), item('sky 2'), item('Sea'), item('Sky 3', { origin: 'store' })])
    media().addMedia(added);
  media().setSearchQuery(' SKY ');
  media().setSortBy('name');

  expect(
    media()
      .getFilteredMedia()
      .map(({ id }) => id),
  ).toEqual(['sky 2', 'Sky 10']);
});

test('a design that names the old master plays the converted one, and previews play the proxy', () => {
  const [imported, converted, proxy] = [
    'media-library/v/original.mov',
    'media-library/v/original.mp4',
    'media-library/v/proxy720.mp4',
  ];
  media().addMedia(item('v', { type: 'video', relPath: imported }));
  // The item keeps its id while its path changes from the .mov to the .mp4, and the old path must
  // still lead to it.
  media().applyNormalized({ mediaId: 'v', state: 'done', relPath: converted, proxyRelPath: proxy });

  expect(mediaAddressForSurface(`media://${imported}`, { kind: 'output' })).toBe(converted);
  expect(mediaAddressForSurface(imported, { kind: 'preview' })).toBe(proxy);
  expect(mediaAddressForSurface(imported, { kind: 'preview', rendition: 'full' })).toBe(converted);
});

test('a file that has not reached this computer is called as the service calls it', () => {
  const relPath = 'media-library/a/original.mp4';
  const slide: SlideV3 = { id: 'slide', kind: 'media', presetId: '', title: 'Baptism.mp4', relPath };
  // With neither an item nor a slide to ask, the name is the last part of the path.
  expect(mediaNameOf(relPath)).toBe('original.mp4');
  useUnifiedStore.getState().timeline.replaceTimeline({
    timelineOrder: ['slide'],
    groups: new Map(),
    slides: new Map([['slide', slide]]),
  });
  // The title of a slide that uses the file now serves as its name.
  expect(mediaNameOf(relPath)).toBe('Baptism.mp4');

  media().addMedia(item('a', { name: 'Baptism at the river.mp4' }));
  // Once the item is in the library, its own name goes before the slide's title.
  expect(mediaNameOf(relPath)).toBe('Baptism at the river.mp4');
});

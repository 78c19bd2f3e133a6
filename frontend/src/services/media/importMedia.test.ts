/*
 * Runs importSingleMedia against the real unified store, with a stubbed mediaAPI and a mocked
 * playability probe, to see which items are deleted, listed or warned about. The probe refuses by
 * default, so a test that needs another outcome overrides it for one call. The store is shared
 * between the tests, and the last two extend whatever mediaAPI is in place, replacing only
 * importMedia.
 */
import type { MediaItem } from '@shared/media/mediaItem';
import { expect, it, onTestFinished, vi } from 'vitest';
import { probeVideoPlayability } from '@/services/video/probe/probeVideoPlayability';
import { useNotificationStore } from '@/stores/notifications/notificationStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { importSingleMedia } from './importMedia';

vi.mock('@/services/video/probe/probeVideoPlayability', () => ({
  probeVideoPlayability: vi.fn(async () => ({ refused: true })),
}));
vi.mock('./recordVideoProbe');

const CLIP: MediaItem = {
  id: 'clip',
  type: 'video',
  name: 'Clip',
  ext: 'mov',
  relPath: 'clip.mov',
  addedAt: 1,
};

it.each([
  { what: 'that this import brought', listed: [], isNew: true, deleted: [['clip']] },
  { what: 'that the library lists', listed: [CLIP], isNew: false, deleted: [] },
  { what: 'that the library holds but the page does not know', listed: [], isNew: false, deleted: [] },
])('an unplayable video $what is deleted only if it is new', async ({ listed, isNew, deleted }) => {
  const deleteMedia = vi.fn();
  vi.stubGlobal('mediaAPI', {
    deleteMedia,
    listMedia: async () => listed,
    consumeLibraryResetNotice: async () => false,
    // addedAt decides about deletion: the current time is not before the start of the import, so
    // the refused file goes, while the 1 in CLIP lies long before it and the file stays.
    importMedia: async () => (isNew ? { ...CLIP, addedAt: Date.now() } : CLIP),
  });
  // Loaded by hand, since importSingleMedia reads the library only while it is not loaded, and an
  // earlier case may have done that with another list.
  await useUnifiedStore.getState().media.loadFromDisk();

  // listed[0] is the known item in the second case and undefined in the others, which is also what
  // a refusal answers.
  expect(await importSingleMedia('/clip.mov')).toEqual(listed[0]);
  expect(deleteMedia.mock.calls).toEqual(deleted);
});

it('lists a picture that is imported again among the newest', async () => {
  // The array index serves as addedAt, so welcome (0) starts out older than picnic (1) and comes
  // first only if the import renews its date.
  const [welcome, picnic] = ['welcome', 'picnic'].map(
    (id, addedAt): MediaItem => ({ ...CLIP, type: 'photo', id, addedAt }),
  );
  vi.stubGlobal('mediaAPI', {
    listMedia: async () => [welcome, picnic],
    consumeLibraryResetNotice: async () => false,
    importMedia: async () => welcome,
  });
  const { loadFromDisk, getFilteredMedia } = useUnifiedStore.getState().media;
  await loadFromDisk();

  await importSingleMedia('/Slide1.JPG');
  expect(getFilteredMedia().map(({ id }) => id)).toEqual(['welcome', 'picnic']);
});

it('keeps and lists a video whose probe could not run', async () => {
  vi.mocked(probeVideoPlayability).mockRejectedValueOnce(new Error('The probe did not load'));
  // The fresh addedAt makes this an item that a refusal would delete, so keeping it shows that a
  // failed probe refuses nothing.
  const item = { ...CLIP, id: 'unprobed', addedAt: Date.now() };
  vi.stubGlobal('mediaAPI', { ...window.mediaAPI, importMedia: async () => item });

  expect(await importSingleMedia('/clip.mov')).toEqual(item);
  expect(useUnifiedStore.getState().media.items).toContain(item);
});

it('says that a long copy needs its stick, and that a video will play without sound', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  useNotificationStore.getState().clearAll();
  const toasts = () => useNotificationStore.getState().toasts.map(({ message }) => message);
  // Settled by hand, so that the copy is still running when its notice falls due.
  const copy = Promise.withResolvers<MediaItem>();
  vi.mocked(probeVideoPlayability).mockResolvedValueOnce({ refused: false });
  vi.stubGlobal('mediaAPI', { ...window.mediaAPI, importMedia: () => copy.promise });

  const imported = importSingleMedia('D:\\drama.mkv');
  // Exactly the delay after which showCopying raises its notice; a copy that ends sooner shows
  // none.
  await vi.advanceTimersByTimeAsync(1000);
  expect(toasts()).toEqual(['Copying "drama.mkv"…']);

  copy.resolve({ ...CLIP, id: 'film', name: 'drama.mkv', audioCodec: 'ac-3' });
  await imported;
  // The copying notice is dismissed once the copy settles, so only the warning about the sound is
  // left.
  expect(toasts()).toEqual(['"drama.mkv" will play without sound']);
});

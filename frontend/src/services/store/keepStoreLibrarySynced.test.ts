/*
 * Runs keepStoreLibrarySynced against stubbed main process APIs and a preset refresh that never
 * finishes. One test checks that repaired media loses its broken mark all the same, the other
 * which design ids each pass hands to syncLibrary.
 */
import type { MediaItem } from '@shared/media/mediaItem';
import { presetOf } from '@shared/presets/testing/presetOf';
import { timelineOf } from '@shared/timeline/testing/timelineOf';
import { expect, onTestFinished, test, vi } from 'vitest';
import { useAccountStore } from '@/stores/account/accountStore';
import { usePresetStore } from '@/stores/presets/presetStore';
import { stubPresetLibrary } from '@/stores/presets/testing/stubPresetLibrary';
import { openService, timeline } from '@/stores/timeline/testing/service';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { keepStoreLibrarySynced } from './keepStoreLibrarySynced';

// As during a show.
vi.mock('@/services/presets/refreshPresetsWhenFree', () => ({
  // This promise never settles, so media that waited for the preset refresh would never come back
  // and the first test would time out.
  refreshPresetsWhenFree: () => new Promise(() => {}),
}));

/**
 * Fills in what syncableUser asks of the account: a ready status, a token already sent to the main
 * process, and a uid.
 */
function signIn(): void {
  useAccountStore.setState({
    authStatus: 'ready',
    sessionIdTokenSentToMain: true,
    firebaseUser: { uid: 'ruth', email: null, displayName: null },
  });
}

test("a design's media that was lost is back during the show in which it was repaired", async () => {
  const hills: MediaItem = {
    ...{ id: 'hills', type: 'photo', name: 'Hills', ext: 'jpg' },
    ...{ relPath: 'media-library/hills/original.jpg', addedAt: 1 },
  };
  // The single repair makes the sum of changes 1. With a sum of 0 the pass would return before
  // looking at any media.
  const summary = { downloaded: 0, skipped: 0, refreshed: 0, repaired: 1, flagged: 0, errors: [] };
  vi.stubGlobal('appAPI', { store: { syncLibrary: async () => summary } });
  vi.stubGlobal('mediaAPI', {
    listMedia: async () => [hills],
    consumeLibraryResetNotice: async () => false,
    checkFileExists: async () => true,
  });
  const { media } = useUnifiedStore.getState();
  await media.loadFromDisk();
  media.setBroken('hills', true);

  signIn();
  onTestFinished(keepStoreLibrarySynced());
  await vi.waitFor(() => expect(media.getMediaById('hills')?.broken).toBeUndefined());
});

test('the store is asked for a design that the service names, but not for one that was deleted here', async () => {
  const { files } = await stubPresetLibrary(presetOf([], { id: 'ours', category: 'slide' }));
  const syncLibrary = vi.fn(async (_namedIds: string[]) => ({ errors: [] }));
  vi.stubGlobal('appAPI', { ...window.appAPI, store: { syncLibrary } });
  // Compares the whole list of calls, so a pass too many fails as surely as one too few. Each
  // argument stands for the ids of one pass, and an empty array for a pass that named none.
  const expectAsked = (...passes: string[][]) =>
    vi.waitFor(() => expect(syncLibrary.mock.calls).toEqual(passes.map((namedIds) => [namedIds])));
  const show = (presetId: string) =>
    timeline().replaceTimeline(timelineOf('a', { slides: { a: { presetId } } }));
  openService('');
  signIn();
  onTestFinished(keepStoreLibrarySynced());
  await expectAsked([]);

  // The first design is in the library and starts no pass. The second is neither there nor deleted
  // here, so it does.
  show('ours');
  show('embers');
  await expectAsked([], ['embers']);

  // The design arrives and is then deleted here, so that naming it again below must ask for
  // nothing.
  files.set('embers', presetOf([], { id: 'embers' }));
  const embers = { id: 'embers', name: 'Embers', type: 'slide', storeId: 'embers' } as const;
  usePresetStore.setState(({ catalog }) => ({ catalog: [...catalog, embers] }));
  await usePresetStore.getState().deletePreset('embers');
  show('drifting-light');
  await expectAsked([], ['embers'], ['drifting-light']);
  // Neither of the first two may start a pass, as one was deleted and the other is installed. The
  // third shows it: its pass must follow directly on the one for drifting-light.
  show('embers');
  show('ours');
  show('plain-black');
  await expectAsked([], ['embers'], ['drifting-light'], ['plain-black']);
});

import type { MediaItem } from '@shared/media/mediaItem';
import { expect, onTestFinished, test, vi } from 'vitest';
import { useAccountStore } from '@/stores/account/accountStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { keepStoreLibrarySynced } from './keepStoreLibrarySynced';

// As during a show.
vi.mock('@/services/presets/refreshPresetsWhenFree', () => ({
  refreshPresetsWhenFree: () => new Promise(() => {}),
}));

test("a design's media that was lost is back during the show in which it was repaired", async () => {
  const hills: MediaItem = {
    ...{ id: 'hills', type: 'photo', name: 'Hills', ext: 'jpg' },
    ...{ relPath: 'media-library/hills/original.jpg', addedAt: 1 },
  };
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

  useAccountStore.setState({
    authStatus: 'ready',
    sessionIdTokenSentToMain: true,
    firebaseUser: { uid: 'ruth', email: null, displayName: null },
  });
  onTestFinished(keepStoreLibrarySynced());
  await vi.waitFor(() => expect(media.getMediaById('hills')?.broken).toBeUndefined());
});

import { useAccountStore } from '@/stores/account/accountStore';
import { usePresetStore } from '@/stores/presets/presetStore';
import { useStoreCatalog } from '@/stores/store/storeCatalog';
import { useOnlineStatusStore } from '@/stores/workspace/onlineStatusStore';

/** What can be done about a design of the store now. */
export function useStoreAction(storeId: string): 'added' | 'installing' | 'sign-in' | 'add' {
  const isAdded = usePresetStore((state) => state.catalog.some((entry) => entry.storeId === storeId));
  const isInstalling = useStoreCatalog((state) => state.installing.has(storeId));
  const isSignedIn = useAccountStore((state) => state.authStatus !== 'guest' && state.firebaseUser !== null);
  const isOnline = useOnlineStatusStore((status) => status.isOnline);

  if (isInstalling) return 'installing';
  if (isAdded) return 'added';
  // Offline, a click says why nothing can be added. A sign-in would only fail.
  return isSignedIn || !isOnline ? 'add' : 'sign-in';
}

import { useUnifiedStore } from '@/stores/unifiedStore';

function isLoaded(): boolean {
  const { init, media } = useUnifiedStore.getState();

  return init.status === 'ready' && media.itemsLoaded;
}

/** Settles once the service is open, with its designs, and the media library has been listed. */
export async function whenLibraryLoaded(): Promise<void> {
  if (isLoaded()) return;

  const loaded = Promise.withResolvers<void>();
  const unsubscribe = useUnifiedStore.subscribe(() => isLoaded() && loaded.resolve());

  await loaded.promise;
  unsubscribe();
}

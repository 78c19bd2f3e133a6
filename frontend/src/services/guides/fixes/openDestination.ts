import { useDestinationIntentStore } from '@/stores/guides/destinationIntentStore';

const CHECK_MS = 50;

/** Has a part of the workspace opened, and answers whether the control that shows it came in time. */
export async function openDestination(
  destination: 'songs-browser' | 'new-song',
  anchor: string,
  timeoutMs: number,
): Promise<boolean> {
  const isOpen = () => document.querySelector(`[data-tour="${anchor}"]`) !== null;
  useDestinationIntentStore.getState().requestOpen(destination);

  for (let waitedMs = 0; !isOpen(); waitedMs += CHECK_MS) {
    if (waitedMs >= timeoutMs) {
      const { pendingDestination, clearPending } = useDestinationIntentStore.getState();
      // Or the workspace would jump there at some later moment.
      if (pendingDestination === destination) clearPending();
      return false;
    }
    await new Promise((resolve) => setTimeout(resolve, CHECK_MS));
  }
  return true;
}

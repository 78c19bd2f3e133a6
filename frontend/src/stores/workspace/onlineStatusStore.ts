import { withTimeout } from '@shared/utils/withTimeout';
import { create } from 'zustand';

interface OnlineStatus {
  isOnline: boolean;
  /** False while `isOnline` is only the hopeful default. */
  checked: boolean;
}

export const useOnlineStatusStore = create<OnlineStatus>(() => ({ isOnline: true, checked: false }));

const CHECK_LIMIT_MS = 5000;

function setOnline(isOnline: boolean): void {
  useOnlineStatusStore.setState({ isOnline, checked: true });
}

/** Reads the network's state anew. As long as the answer keeps everybody waiting, there is no network. */
export async function checkConnectivity(): Promise<boolean> {
  const answer = window.appAPI.connectivity.isOnline().catch(() => navigator.onLine);
  const isOnline = await withTimeout(answer, CHECK_LIMIT_MS, { fallback: false });
  setOnline(isOnline);
  // No event would tell that the network was there all along, and the main process only busy.
  void answer.then(setOnline);
  return isOnline;
}

/** Reads the network's state now and follows it. Answers its clean-up. */
export function watchConnectivity(): () => void {
  const listening = new AbortController();

  void checkConnectivity();
  window.addEventListener('online', () => setOnline(true), listening);
  window.addEventListener('offline', () => setOnline(false), listening);

  return () => listening.abort();
}

import { create } from 'zustand';

interface OnlineStatus {
  isOnline: boolean;
  /** False while `isOnline` is only the hopeful default. */
  checked: boolean;
}

export const useOnlineStatusStore = create<OnlineStatus>(() => ({ isOnline: true, checked: false }));

/** Reads the network's state now and follows it. Answers its clean-up. */
export function watchConnectivity(): () => void {
  const setOnline = (isOnline: boolean) => useOnlineStatusStore.setState({ isOnline, checked: true });
  const listening = new AbortController();

  window.appAPI.connectivity.isOnline().then(setOnline, () => setOnline(navigator.onLine));
  window.addEventListener('online', () => setOnline(true), listening);
  window.addEventListener('offline', () => setOnline(false), listening);

  return () => listening.abort();
}

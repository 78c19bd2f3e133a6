import { useAccountStore } from '@/stores/account/accountStore';

/** Posts belong to a church. A guest has none. */
export function useHasPosts(): boolean {
  const hasChurch = useAccountStore((state) => state.currentTeam !== null);
  return hasChurch && Boolean(window.appAPI.cloudSettings?.webApiUrl);
}

import { useAccountStore } from '@/stores/account/accountStore';

/** The name that stands on pictures and in captions. */
export function currentChurchName(): string | null {
  const { currentTeam } = useAccountStore.getState();
  return currentTeam?.organizationName.trim() || currentTeam?.name.trim() || null;
}

/*
 * Tells whether the account's current state grants a permission, and follows changes to that
 * state.
 */
import type { TeamPermission } from '@cloud/teamRoles';
import { hasTeamPermission } from '@/services/account/permissions';
import { useAccountStore } from '@/stores/account/accountStore';

export function useTeamPermission(permission: TeamPermission): boolean {
  return useAccountStore((state) => hasTeamPermission(state, permission));
}

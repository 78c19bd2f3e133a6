import { DEFAULT_TEAM_ROLE, TEAM_ROLES, type TeamPermission } from '@cloud/teamRoles';
import type { Team, UserProfile } from '@/stores/account/teamDocuments';

interface Membership {
  currentUser: UserProfile | null;
  currentTeam: Team | null;
}

/** The church's own record says who its owner is; a profile that only claims to be is believed where it names nobody. */
function roleOf({ uid, role }: UserProfile, team: Team | null): string {
  if (team?.ownerId === uid) return 'owner';
  if (role !== 'owner') return role;
  return team && !team.ownerId ? 'owner' : DEFAULT_TEAM_ROLE;
}

/** Whether the signed-in user may do a thing for the church. Nobody may without an account. */
export function hasTeamPermission(
  { currentUser, currentTeam }: Membership,
  permission: TeamPermission,
): boolean {
  if (!currentUser) return false;
  return TEAM_ROLES[roleOf(currentUser, currentTeam)]?.includes(permission) ?? false;
}

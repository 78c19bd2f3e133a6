import type { ServiceFrame } from '../frame/ServiceFrame';

/** The part of the web API that is about churches and who belongs to them. */
export function startTeams(cloud: ServiceFrame): void {
  cloud.route('POST /api/teams/sync-claims', (request) => {
    const { account, teamId, role } = request.member();
    const claimUpdated = account.claims?.teamId !== teamId || account.claims.role !== role;
    account.claims = { teamId, role };
    return { json: { claimUpdated, role } };
  });
}

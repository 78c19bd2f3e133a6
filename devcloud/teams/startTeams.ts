/*
 * Answers three requests about a church: bringing an account's claims in line with its membership,
 * choosing whether recordings are kept, and noting a consent to recording. The setting goes into
 * the church's document, while consents gather in a list that is returned to the caller.
 */
import { recordingConsentSchema, teamRecordingSchema } from '@cloud/recording';
import type { z } from 'zod';
import type { ServiceFrame } from '../frame/ServiceFrame';

interface RecordingConsent extends z.infer<typeof recordingConsentSchema> {
  uid: string;
  teamId: string;
}

/** The part of the web API that is about churches and who belongs to them. */
export function startTeams(cloud: ServiceFrame) {
  const recordingConsents: RecordingConsent[] = [];

  cloud.route('POST /api/teams/sync-claims', (request) => {
    const { account, teamId, role } = request.member();
    // Compared before the claims are overwritten. An account without claims differs at the first
    // test, so its role is not read.
    const claimUpdated = account.claims?.teamId !== teamId || account.claims.role !== role;
    account.claims = { teamId, role };
    return { json: { claimUpdated, role } };
  });

  cloud.route('PATCH /api/teams/{teamId}/recording', (request) => {
    const { teamId } = request.memberWho('team.recording', request.param('teamId'));
    const { keep } = request.read(teamRecordingSchema);
    cloud.state.documents.update(`teams/${teamId}`, { recording: { keep } });
    return {};
  });

  cloud.route('POST /api/teams/{teamId}/consents/recording', (request) => {
    const { account, teamId } = request.memberWho('team.recording', request.param('teamId'));
    // Appended without a search for earlier ones, so consenting twice leaves two entries.
    recordingConsents.push({ uid: account.uid, teamId, ...request.read(recordingConsentSchema) });
    return {};
  });

  return { recordingConsents };
}

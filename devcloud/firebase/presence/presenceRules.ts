import { z } from 'zod';
import { matchPath } from '../../frame/endpoints';
import type { PresenceTree, PresenceValue } from '../../state/PresenceTree';

/** What the sign-in service wrote into a token. The church is known only once it has been synced there. */
const claims = z.object({ sub: z.string(), teamId: z.string().optional() });

export type PresenceClaims = z.output<typeof claims>;

/** Of a token that has been verified. */
export function claimsOf(idToken: string): PresenceClaims {
  const [, body = ''] = idToken.split('.');
  return claims.parse(JSON.parse(Buffer.from(body, 'base64url').toString()));
}

const belowTeam = matchPath('presence/{teamId}/{rest+}');
const deviceRecord = matchPath('presence/{teamId}/{seatId}/{connectionId}');

/** Everyone of a church sees its devices. */
export function mayRead(caller: PresenceClaims | null, path: string): boolean {
  const teamId = belowTeam(path)?.teamId;
  return teamId !== undefined && teamId === caller?.teamId;
}

/** A person writes only the records of their own devices. */
export function mayWrite(
  caller: PresenceClaims | null,
  tree: PresenceTree,
  path: string,
  next: PresenceValue,
): boolean {
  if (!mayRead(caller, path) || !deviceRecord(path)) return false;

  return [tree.get(path), next].every(
    (record) => record === null || (typeof record === 'object' && record.userId === caller?.sub),
  );
}

import { PHONE_MIDI_ANSWERS } from '@cloud/phoneMidi';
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
const phoneMidi = matchPath('phoneMidi/{teamId}/{seatId}/{kind}');

/** Everyone of a church sees its devices. */
export function mayRead(caller: PresenceClaims | null, path: string): boolean {
  const { teamId } = belowTeam(path) ?? phoneMidi(path) ?? {};
  return teamId !== undefined && teamId === caller?.teamId;
}

const isComputersAnswer = (kind = '') => PHONE_MIDI_ANSWERS.some((answer) => answer === kind);

/** A person writes only the records of their own devices, and a computer what it answers the phone of its seat. */
export function mayWrite(
  caller: PresenceClaims | null,
  tree: PresenceTree,
  path: string,
  next: PresenceValue,
): boolean {
  if (!mayRead(caller, path)) return false;
  if (!deviceRecord(path)) return isComputersAnswer(phoneMidi(path)?.kind);

  return [tree.get(path), next].every(
    (record) => record === null || (typeof record === 'object' && record.userId === caller?.sub),
  );
}

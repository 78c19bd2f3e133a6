import type { IncomingMessage } from 'node:http';
import { ROLE_FORBIDDEN_CODE } from '@cloud/sync/limits';
import { DEFAULT_TEAM_ROLE, TEAM_ROLES, type TeamPermission } from '@cloud/teamRoles';
import type { z } from 'zod';
import type { Account } from '../state/Accounts';
import type { CloudState } from '../state/CloudState';
import { Refusal } from './answers';

/** Someone signed in who belongs to a church. */
export interface Member {
  readonly account: Account;
  readonly teamId: string;
  readonly role: string;
}

/** One request, and the questions that most routes ask of it. Each throws a `Refusal` when the answer is no. */
export class CloudRequest {
  readonly url: URL;
  readonly headers: IncomingMessage['headers'];
  readonly #state: CloudState;
  readonly #params: Record<string, string>;

  constructor(
    state: CloudState,
    { headers, url = '/' }: IncomingMessage,
    params: Record<string, string>,
    readonly bytes: Buffer,
  ) {
    this.#state = state;
    this.#params = params;
    this.headers = headers;
    // Addresses that an answer contains must lead back over the caller's own line.
    this.url = new URL(url, `https://${headers.host}`);
  }

  /** A `{name}` of the route's path. */
  param(name: string): string {
    const value = this.#params[name];
    if (value === undefined) throw new Error(`The route has no {${name}}`);
    return value;
  }

  /** The JSON body, which must have this shape. */
  read<Schema extends z.ZodType>(schema: Schema): z.output<Schema> {
    let content: unknown;
    try {
      content = JSON.parse(this.bytes.toString());
    } catch {
      throw new Refusal(400, 'INVALID_JSON');
    }

    const result = schema.safeParse(content);
    if (!result.success) throw new Refusal(422, 'INVALID_BODY', { problem: result.error.message });
    return result.data;
  }

  /** Whoever signed in for this request. */
  account(): Account {
    const token = /^Bearer (\S+)$/.exec(this.headers.authorization ?? '')?.[1];
    const account = token && this.#state.accounts.verify('id', token);
    if (!account) throw new Refusal(401, token ? 'INVALID_TOKEN' : 'NO_TOKEN');
    return account;
  }

  /** The caller as a member of their church, which must be this one where one is named. */
  member(teamId?: string): Member {
    const account = this.account();
    const user = this.#state.documents.read(`users/${account.uid}`);
    if (typeof user.teamId !== 'string') throw new Refusal(403, 'NO_TEAM');
    if (teamId !== undefined && teamId !== user.teamId) throw new Refusal(403, 'NOT_A_MEMBER');

    const team = this.#state.documents.read(`teams/${user.teamId}`);
    const ownRole = typeof user.role === 'string' ? user.role : DEFAULT_TEAM_ROLE;
    return { account, teamId: user.teamId, role: team.ownerId === account.uid ? 'owner' : ownRole };
  }

  /** The same, for a caller whose role allows this. */
  memberWho(permission: TeamPermission, teamId?: string): Member {
    const member = this.member(teamId);
    if (!TEAM_ROLES[member.role]?.includes(permission))
      throw new Refusal(403, ROLE_FORBIDDEN_CODE, { permission });
    return member;
  }
}

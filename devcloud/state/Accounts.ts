import { createHmac, randomBytes, timingSafeEqual } from 'node:crypto';

export interface Account {
  readonly uid: string;
  readonly email: string;
  readonly displayName: string;
  password: string;
  /** What its ID tokens say beside who it is. */
  claims?: Record<string, unknown>;
  /** Its tokens are refused, and no new one is given out. */
  isDisabled?: boolean;
}

/** `id` proves who is calling, `refresh` gets a new one, and `custom` is what a sign-in page hands the program. */
export type TokenKind = 'id' | 'refresh' | 'custom';

const LIFETIME_MS: Record<TokenKind, number> = {
  id: 60 * 60_000,
  refresh: 365 * 24 * 60 * 60_000,
  custom: 60 * 60_000,
};

const encode = (value: unknown) => Buffer.from(JSON.stringify(value)).toString('base64url');

/** Who may sign in, and the signed tokens that prove it. */
export class Accounts {
  readonly #accounts = new Map<string, Account>();
  readonly #secret = randomBytes(32);
  readonly #now: () => number;
  #issued = 0;
  #refusedUpTo = 0;

  constructor(now: () => number) {
    this.#now = now;
  }

  add(account: Account): void {
    this.#accounts.set(account.uid, account);
  }

  find(uid: string): Account | undefined {
    return this.#accounts.get(uid);
  }

  findByEmail(email: string): Account | undefined {
    return [...this.#accounts.values()].find((account) => account.email === email.toLowerCase());
  }

  /** A JSON Web Token. */
  issue(kind: TokenKind, { uid, email, claims }: Account): string {
    const issuedAt = this.#now();
    const content = {
      ...(kind === 'id' && { ...claims, email }),
      kind,
      sub: uid,
      user_id: uid,
      auth_time: Math.floor(issuedAt / 1000),
      iat: Math.floor(issuedAt / 1000),
      exp: Math.floor((issuedAt + LIFETIME_MS[kind]) / 1000),
      number: ++this.#issued,
    };
    const signed = `${encode({ alg: 'HS256', typ: 'JWT' })}.${encode(content)}`;
    return `${signed}.${this.#sign(signed)}`;
  }

  /** Whose token this is, if it is of this kind, genuine, in date and not withdrawn. */
  verify(kind: TokenKind, token: string): Account | undefined {
    const [header = '', body = '', signature = ''] = token.split('.');
    const expected = this.#sign(`${header}.${body}`);
    if (signature.length !== expected.length) return undefined;
    if (!timingSafeEqual(Buffer.from(signature), Buffer.from(expected))) return undefined;

    const content = JSON.parse(Buffer.from(body, 'base64url').toString());
    const isInDate = content.exp * 1000 > this.#now();
    const isWithdrawn = kind === 'id' && content.number <= this.#refusedUpTo;
    if (content.kind !== kind || !isInDate || isWithdrawn) return undefined;

    const account = this.find(content.sub);
    return account?.isDisabled ? undefined : account;
  }

  /** From now on every ID token given out so far is refused; a refresh gets one that works. */
  withdrawIdTokens(): void {
    this.#refusedUpTo = this.#issued;
  }

  #sign(text: string): string {
    return createHmac('sha256', this.#secret).update(text).digest('base64url');
  }
}

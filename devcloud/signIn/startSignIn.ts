/*
 * Registers the routes by which a browser or a phone signs a computer in, and a computer a
 * browser. Every way hinges on a code from a `OneTimeCodes`, which is traded once for a custom
 * token or a session cookie. The computer's codes are also bound to a challenge, the SHA-256 of a
 * verifier that the program shows only at the exchange. With a phone the order is turned round:
 * the code exists before the account is known, and the computer polls until `approveOnPhone` fills
 * that in.
 */
import { createHash, randomInt } from 'node:crypto';
import {
  codeExchangeSchema,
  HANDOFF_PAGES,
  PHONE_LINK_LIFETIME_MS,
  phoneLinkStartSchema,
  webHandoffStartSchema,
} from '@cloud/signIn';
import { CHURCHES } from '../churches';
import { type Answer, Refusal } from '../frame/answers';
import type { CloudRequest } from '../frame/CloudRequest';
import type { ServiceFrame } from '../frame/ServiceFrame';
import type { Account, Accounts } from '../state/Accounts';
import { OneTimeCodes } from './OneTimeCodes';
import { HANDOFF_PAGE, openAppPage, signInPage, sitePage } from './sitePages';

const CODE_LIFETIME_MS = 5 * 60_000;
/** No letter or digit that a person could take for another. */
const CODE_LETTERS = 'ABCDEFGHJKMNPQRSTUVWXYZ23456789';

/**
 * `links` and `waitingLinks` hold the same object, so an approval set through the one is seen by a
 * poll through the other. A copy in either would break this.
 */
interface PhoneLink {
  challenge: string;
  codeDisplay: string;
  deviceLabel?: string;
  /**
   * Unset until a phone approves. Until then polls are answered with 202.
   */
  approvedBy?: Account;
}

/**
 * The digest is base64url without padding, so the program has to encode its challenge in just this
 * way to match.
 */
const challengeOf = (verifier: string) => createHash('sha256').update(verifier).digest('base64url');

/**
 * Eight random picks from 31 characters, in the form `ABCD-2345`. The dash is part of what
 * `approveOnPhone` compares.
 */
function typeableCode(): string {
  const letters = Array.from({ length: 8 }, () => CODE_LETTERS[randomInt(CODE_LETTERS.length)]).join('');
  return `${letters.slice(0, 4)}-${letters.slice(4)}`;
}

/** Whoever the browser is signed in as on the web site. */
function visitor({ headers }: CloudRequest, accounts: Accounts): Account | undefined {
  // Takes only a cookie named exactly `session`: `a=1; session=xyz` gives `xyz`, while
  // `mysession=xyz` gives nothing.
  const session = /(?:^|; )session=([^;]+)/.exec(headers.cookie ?? '')?.[1];
  return session ? accounts.verify('id', session) : undefined;
}

/**
 * The value is an ID token, so `visitor` stops accepting it after an hour, or sooner if ID tokens
 * are withdrawn or the account is disabled.
 */
const sessionCookie = (account: Account, accounts: Accounts) =>
  `session=${accounts.issue('id', account)}; Secure; HttpOnly; SameSite=Lax; Path=/`;

/** The web site's part in signing a computer in, from a browser or a phone, and a browser from a computer. */
export function startSignIn(cloud: ServiceFrame) {
  const { accounts, now } = cloud.state;
  const codes = new OneTimeCodes<{ account: Account; challenge: string }>(now, CODE_LIFETIME_MS);
  const handoffs = new OneTimeCodes<{ account: Account; next: string }>(now, CODE_LIFETIME_MS);
  const links = new OneTimeCodes<PhoneLink>(now, PHONE_LINK_LIFETIME_MS);
  let waitingLinks: PhoneLink[] = [];

  const customToken = (account: Account): Answer => ({
    json: { customToken: accounts.issue('custom', account) },
  });

  /** Sends the browser back to the program: to its port, or by a link that opens it. */
  function returnToApp({ url }: CloudRequest, account: Account): Answer {
    const { state, challenge, port } = Object.fromEntries(url.searchParams);
    if (!state || !challenge) throw new Refusal(400, 'INCOMPLETE_ADDRESS');

    // The challenge is kept with the code, so the exchange needs nothing else from this request.
    // The program gets its `state` back as it sent it.
    const query = new URLSearchParams({ state, code: codes.make({ account, challenge }) });
    const headers = { 'Set-Cookie': sessionCookie(account, accounts) };
    if (!port) return { ...openAppPage(`orvane://auth?${query}`), headers };
    // A 303 makes the browser go on with a GET, so the posted password isn't sent to the program's
    // port.
    return {
      status: 303,
      headers: { ...headers, Location: `http://127.0.0.1:${Number(port)}/callback?${query}` },
    };
  }

  cloud.route('GET /desktop-auth', (request) => {
    const account = visitor(request, accounts);
    // With `method=choose-account` even a signed-in browser gets the form, so that another account
    // can be used.
    const choosesAccount = request.url.searchParams.get('method') === 'choose-account';
    return account && !choosesAccount ? returnToApp(request, account) : signInPage('');
  });

  cloud.route('POST /desktop-auth', (request) => {
    const { email = '', password } = Object.fromEntries(new URLSearchParams(request.bytes.toString()));
    const account = accounts.findByEmail(email);
    // Both cases get the same words, so the page doesn't tell whether the email has an account.
    if (!account || account.password !== password)
      return signInPage(email, 'That email and password don’t match an account.');
    return returnToApp(request, account);
  });

  cloud.route('POST /api/auth/desktop/exchange', (request) => {
    const { code, verifier } = request.read(codeExchangeSchema);
    // Taken before the check, so a single wrong verifier spends the code and the browser has to
    // sign in again.
    const signIn = codes.take(code);
    // For an unknown or expired code the left side is undefined, which never equals a hash, so
    // that is refused here too.
    if (signIn?.challenge !== challengeOf(verifier)) throw new Refusal(400, 'CODE_NOT_VALID');
    return customToken(signIn.account);
  });

  cloud.route('POST /api/auth/desktop/link/start', (request) => {
    const { challenge, deviceLabel } = request.read(phoneLinkStartSchema);
    const link: PhoneLink = { challenge, codeDisplay: typeableCode(), deviceLabel };
    waitingLinks.push(link);

    const { codeDisplay } = link;
    return { json: { code: links.make(link), codeDisplay, qrPayload: `orvane-link:${codeDisplay}` } };
  });

  cloud.route('POST /api/auth/desktop/link/exchange', (request) => {
    const { code, verifier } = request.read(codeExchangeSchema);
    // Only looked up, as the computer may ask many times with the same code before a phone
    // approves.
    const link = links.find(code);
    if (link?.challenge !== challengeOf(verifier)) throw new Refusal(410, 'CODE_NOT_VALID');
    if (!link.approvedBy) return { status: 202 };

    // Spent only now that a token goes out. The next poll gets 410.
    links.take(code);
    return customToken(link.approvedBy);
  });

  cloud.route('POST /api/auth/web-handoff', (request) => {
    const account = request.account();
    const { next } = request.read(webHandoffStartSchema);
    // `next` later becomes the `Location` of a redirect, so only a listed page gets in.
    if (!HANDOFF_PAGES.some((page) => page === next)) throw new Refusal(422, 'ROUTE_NOT_ALLOWED');
    return { json: { code: handoffs.make({ account, next }) } };
  });

  cloud.route('GET /handoff', () => HANDOFF_PAGE);
  cloud.route('POST /handoff', (request) => {
    const handoff = handoffs.take(new URLSearchParams(request.bytes.toString()).get('code') ?? '');
    if (!handoff) return { status: 303, headers: { Location: '/login' } };

    const headers = { 'Set-Cookie': sessionCookie(handoff.account, accounts), Location: handoff.next };
    return { status: 303, headers };
  });

  for (const path of ['/login' as const, ...HANDOFF_PAGES]) {
    cloud.route(`GET ${path}`, (request) =>
      sitePage(`Orvane ${path}`, `<p>Signed in as ${visitor(request, accounts)?.email ?? 'nobody'}.</p>`),
    );
  }

  /** What a person does on a phone that is signed in: types the code, and approves the computer that it names. */
  function approveOnPhone(codeDisplay: string, email: string): { deviceLabel?: string } | undefined {
    // Small letters and spaces around the code don't matter: `abcd-2345` finds `ABCD-2345`.
    const link = waitingLinks.find((waiting) => waiting.codeDisplay === codeDisplay.trim().toUpperCase());
    const account = accounts.findByEmail(email);
    if (!link || !account) return undefined;

    link.approvedBy = account;
    // Off this list the link can't be approved again for another account, while `links` still
    // holds it for the computer to collect.
    waitingLinks = waitingLinks.filter((waiting) => waiting !== link);
    return { deviceLabel: link.deviceLabel };
  }

  const phoneOwner = CHURCHES.grace.people.owner;
  let phoneSays = 'Ready';
  cloud.props.push({
    name: 'Phone',
    about: `${phoneOwner.name}'s. It signs a computer in by the code that the computer shows.`,
    text: { label: 'Code' },
    actions: () => ({
      'Sign in a computer'(code) {
        const approved = approveOnPhone(code, phoneOwner.email);
        phoneSays = approved
          ? `Signed in ${approved.deviceLabel ?? 'the computer'}`
          : 'No computer shows that code';
      },
    }),
    status: () => phoneSays,
  });

  return { approveOnPhone };
}

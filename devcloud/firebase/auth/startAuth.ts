/*
 * Answers the sign-in calls of Firebase's SDK from the shared accounts. A custom token or a
 * password leads to `signIn`, which issues an ID token and a refresh token; the first can then be
 * looked up, and the second buys new ID tokens. Refusals made here are a status 400 with a reason,
 * and requests for a new password are merely collected for the caller.
 */
import { z } from 'zod';
import type { Answer } from '../../frame/answers';
import type { ServiceFrame } from '../../frame/ServiceFrame';
import type { Account } from '../../state/Accounts';

const ACCOUNTS = '/identitytoolkit.googleapis.com/v1/accounts';
const ID_TOKEN_SECONDS = '3600';

const customTokenSignIn = z.object({ token: z.string() });
const passwordSignIn = z.object({ email: z.string(), password: z.string() });
const lookup = z.object({ idToken: z.string() });
const passwordReset = z.object({ requestType: z.literal('PASSWORD_RESET'), email: z.string() });

const isEmail = (text: string) => z.email().safeParse(text).success;

/** The service names its reason in the message, and the SDK turns that into a code. */
const refuse = (message: string): Answer => ({ status: 400, json: { error: { code: 400, message } } });

/** Signing in, and keeping the ID token fresh. */
export function startAuth(cloud: ServiceFrame) {
  const { accounts } = cloud.state;
  /** Who has asked for a new password. */
  const passwordResets: string[] = [];

  function signIn(account: Account): Answer {
    // Checked after the credentials, so only somebody who has the right password or token learns
    // that the account is closed.
    if (account.isDisabled) return refuse('USER_DISABLED');

    const idToken = accounts.issue('id', account);
    const refreshToken = accounts.issue('refresh', account);
    return { json: { localId: account.uid, idToken, refreshToken, expiresIn: ID_TOKEN_SECONDS } };
  }

  cloud.route(`POST ${ACCOUNTS}:signInWithCustomToken`, (request) => {
    const account = accounts.verify('custom', request.read(customTokenSignIn).token);
    return account ? signIn(account) : refuse('INVALID_CUSTOM_TOKEN');
  });

  cloud.route(`POST ${ACCOUNTS}:signInWithPassword`, (request) => {
    const { email, password } = request.read(passwordSignIn);
    if (!isEmail(email)) return refuse('INVALID_EMAIL');

    // Whether the address is known stays a secret.
    const account = accounts.findByEmail(email);
    // An unknown address gives undefined, which never equals a password that the schema requires
    // to be a string, so it gets the same refusal as a wrong password.
    return account?.password === password ? signIn(account) : refuse('INVALID_LOGIN_CREDENTIALS');
  });

  cloud.route(`POST ${ACCOUNTS}:lookup`, (request) => {
    const account = accounts.verify('id', request.read(lookup).idToken);
    if (!account) return refuse('INVALID_ID_TOKEN');

    const { uid: localId, email, displayName } = account;
    return { json: { users: [{ localId, email, displayName }] } };
  });

  cloud.route(`POST ${ACCOUNTS}:sendOobCode`, (request) => {
    const { email } = request.read(passwordReset);
    if (!isEmail(email)) return refuse('INVALID_EMAIL');

    // No account is looked up, so an unknown address is recorded and answered like a known one.
    passwordResets.push(email);
    return { json: { email } };
  });

  cloud.route('POST /securetoken.googleapis.com/v1/token', ({ bytes }) => {
    // This body is a form, not JSON, so it is parsed here rather than by `request.read`.
    const refreshToken = new URLSearchParams(bytes.toString()).get('refresh_token') ?? '';
    const account = accounts.verify('refresh', refreshToken);
    if (!account) return refuse('TOKEN_EXPIRED');

    // Only the ID token is new; the refresh token goes back unchanged. The field names here have
    // underscores, unlike those in `signIn`.
    return {
      json: {
        access_token: accounts.issue('id', account),
        refresh_token: refreshToken,
        expires_in: ID_TOKEN_SECONDS,
        user_id: account.uid,
      },
    };
  });

  return { passwordResets };
}

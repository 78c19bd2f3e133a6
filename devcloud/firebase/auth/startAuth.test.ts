/*
 * Takes one person through signing in over HTTP: a wrong password, the right one, a refreshed ID
 * token and at last a closed account. ID tokens from the answers are checked against the cloud's
 * own accounts, so a reply of the right shape is not enough.
 */
import { expect, it } from 'vitest';
import { z } from 'zod';
import { CHURCHES, PASSWORD } from '../../churches';
import { startTestCloud } from '../../testing/startTestCloud';

const signInReply = z.object({ idToken: z.string(), refreshToken: z.string() });
const refreshReply = z.object({ access_token: z.string() });

const { email, uid } = CHURCHES.grace.people.operator;

it('signs people in and keeps their token fresh until their account is closed', async () => {
  const { cloud, line } = await startTestCloud();
  const { accounts } = cloud.state;
  const post = async (path: string, body: object | URLSearchParams) => {
    // The token route reads a form, the sign-in route JSON.
    const content = body instanceof URLSearchParams ? body : JSON.stringify(body);
    return (await fetch(`${line.address}/${path}`, { method: 'POST', body: content })).json();
  };
  const signIn = (password: string) =>
    post('identitytoolkit.googleapis.com/v1/accounts:signInWithPassword', { email, password });

  expect(await signIn('wrong')).toMatchObject({ error: { message: 'INVALID_LOGIN_CREDENTIALS' } });
  const { idToken, refreshToken } = signInReply.parse(await signIn(PASSWORD));
  expect(accounts.verify('id', idToken)?.uid).toBe(uid);

  const refresh = () =>
    post('securetoken.googleapis.com/v1/token', new URLSearchParams({ refresh_token: refreshToken }));
  expect(accounts.verify('id', refreshReply.parse(await refresh()).access_token)?.uid).toBe(uid);

  const account = accounts.find(uid);
  // The expectations below hold only if this change reaches the account that the service itself
  // looks at.
  if (account) account.isDisabled = true;
  // The same refresh token worked a moment ago, so the closed account is what makes the
  // difference.
  expect(await refresh()).toMatchObject({ error: { message: 'TOKEN_EXPIRED' } });
  expect(await signIn(PASSWORD)).toMatchObject({ error: { message: 'USER_DISABLED' } });
});

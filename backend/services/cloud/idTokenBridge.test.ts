import { beforeEach, expect, it, vi } from 'vitest';
import {
  addTokenChangeListener,
  connectIdTokenBridge,
  getCurrentToken,
  receiveIdToken,
  receiveRefreshedToken,
  refreshIdTokenNow,
} from './idTokenBridge';
import { getIdToken, getLastingIdToken, setTokenProvider } from './tokenSource';

const ask = vi.fn<(requestId: string) => boolean>();

beforeEach(() => {
  vi.useFakeTimers();
  ask.mockReset().mockReturnValue(true);
  connectIdTokenBridge(ask);
  receiveIdToken(null);
  return () => vi.useRealTimers();
});

function answer(token: string | null): void {
  receiveRefreshedToken({ requestId: ask.mock.lastCall?.[0] ?? '', token });
}

/** A token of which only the expiry is real. */
const tokenFor = (ms: number) =>
  `x.${Buffer.from(JSON.stringify({ exp: (Date.now() + ms) / 1000 })).toString('base64url')}.x`;

it('has one refresh serve everybody, through the page', async () => {
  receiveIdToken('old');
  const waiting = [refreshIdTokenNow(), getIdToken(true), getIdToken(true)];
  await vi.advanceTimersByTimeAsync(0);
  expect(ask).toHaveBeenCalledOnce();

  answer('new');
  expect(await Promise.all(waiting)).toEqual(['new', 'new', 'new']);
  expect(getCurrentToken()).toBe('new');
});

it('goes on with the last token when the page has no better one', async () => {
  receiveIdToken('old');
  const refused = refreshIdTokenNow();
  answer(null);
  expect(await refused).toBe('old');

  const unanswered = refreshIdTokenNow();
  await vi.advanceTimersByTimeAsync(8000);
  expect(await unanswered).toBe('old');
  answer('too late');
  expect(getCurrentToken()).toBe('old');

  ask.mockReturnValue(false);
  expect(await refreshIdTokenNow()).toBe('old');
});

it('drops a refresh that began before a sign-out', async () => {
  receiveIdToken('old');
  const refresh = getIdToken(true);
  await vi.advanceTimersByTimeAsync(0);

  receiveIdToken(null);
  answer('still theirs');
  expect(await refresh).toBeNull();
  expect(getCurrentToken()).toBeNull();
  expect(await getIdToken()).toBeNull();
});

it('tells every listener of each token, whatever another does', () => {
  const listener = vi.fn();
  const stopFailing = addTokenChangeListener(() => {
    throw new Error('broken');
  });
  const stop = addTokenChangeListener(listener);

  receiveIdToken('a');
  receiveIdToken(null);
  stop();
  stopFailing();
  receiveIdToken('b');
  expect(listener.mock.calls).toEqual([['a'], [null]]);
});

it('keeps a token until a minute before it runs out', async () => {
  const provider = vi.fn(async () => tokenFor(10 * 60_000));
  setTokenProvider(provider);

  await Promise.all([getIdToken(), getIdToken()]);
  await vi.advanceTimersByTimeAsync(8.9 * 60_000);
  await getIdToken();
  expect(provider).toHaveBeenCalledOnce();

  await vi.advanceTimersByTimeAsync(0.2 * 60_000);
  await getIdToken();
  expect(provider).toHaveBeenCalledTimes(2);
});

it('has a token that ran out while the computer slept renewed for a socket', async () => {
  receiveIdToken(tokenFor(10 * 60_000));
  expect(await getLastingIdToken()).toBe(getCurrentToken());
  expect(ask).not.toHaveBeenCalled();

  vi.setSystemTime(Date.now() + 60 * 60_000);
  const lasting = getLastingIdToken();
  await vi.advanceTimersByTimeAsync(0);
  answer('new');
  expect(await lasting).toBe('new');
});

it('forgets a refresh of the provider before', async () => {
  const slow = Promise.withResolvers<string>();
  setTokenProvider(() => slow.promise);
  const earlier = getIdToken();

  setTokenProvider(async () => 'theirs');
  expect(await getIdToken()).toBe('theirs');
  slow.resolve('ours');
  await earlier;
  expect(await getIdToken()).toBe('theirs');
});

/*
 * Checks how `teamApiRequest` builds its address and how it reports failures, without a network or
 * a real account. `fetch` is replaced in the tests by a function that returns a prepared answer,
 * and the signed-in user is a shared holder that is refilled before each test. A test can
 * therefore sign the user out without affecting the next one.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { teamApiRequest } from './teamApi';

/**
 * Vitest moves `vi.mock` above the imports, so the holder must be hoisted as well to exist when
 * the mock's factory refers to it.
 */
const user = vi.hoisted(() => ({ current: null as { getIdToken(): Promise<string> } | null }));
vi.mock('@/services/cloud/cloudClient', () => ({
  getCloudAuth: async () => ({ currentUser: () => user.current }),
}));

function answerWith(answer: (init: RequestInit) => Response | Promise<Response>) {
  const send = vi.fn((_address: string, init: RequestInit) => Promise.resolve(answer(init)));
  vi.stubGlobal('fetch', send);
  return send;
}

beforeEach(() => {
  user.current = { getIdToken: async () => 'token' };
  vi.stubGlobal('appAPI', { cloudSettings: { webApiUrl: 'https://api.example' } });
});

describe('a request for a church', () => {
  it('names the church as one step of the path, and leaves out what is not asked', async () => {
    const send = answerWith(() => Response.json({}));
    // With its single value undefined, the query is empty and the address must not end in a bare
    // question mark.
    await teamApiRequest({ teamId: 'a/b c', path: '/posts', query: { limit: undefined } });
    await teamApiRequest({ teamId: 'a', path: '/posts', query: { limit: 3, order: undefined } });

    expect(send.mock.calls.map(([address]) => address)).toEqual([
      'https://api.example/api/teams/a%2Fb%20c/posts',
      'https://api.example/api/teams/a/posts?limit=3',
    ]);
  });

  it('is not sent for nobody', async () => {
    user.current = null;
    const send = answerWith(() => Response.json({}));
    const request = teamApiRequest({ teamId: 'a', path: '/posts' });
    await expect(request).rejects.toMatchObject({ status: 0, code: 'NOT_SIGNED_IN' });
    expect(send).not.toHaveBeenCalled();
  });

  // In the refusals, a `detail` that is a plain sentence or a body that is not JSON gives a null
  // code but keeps the status. The numeric `field` of 7 becomes null, since text is expected
  // there.
  it.each<[string, () => Response | Promise<Response>, object]>([
    ['cannot be sent', () => Promise.reject(new TypeError()), { status: 0, code: 'NETWORK' }],
    ['has an empty answer', () => new Response(''), { status: 200, code: 'BAD_RESPONSE' }],
    [
      'is refused in a sentence',
      () => Response.json({ detail: 'No' }, { status: 403 }),
      { status: 403, code: null },
    ],
    ['is refused by a proxy', () => new Response('<html>', { status: 404 }), { status: 404, code: null }],
    [
      'is refused with a code',
      () => Response.json({ detail: { code: 'STALE_POST', currentRev: 4, field: 7 } }, { status: 409 }),
      { status: 409, code: 'STALE_POST', currentRev: 4, field: null },
    ],
  ])('that %s fails with what is known', async (_case, answer, error) => {
    answerWith(answer);
    await expect(teamApiRequest({ teamId: 'a', path: '/posts' })).rejects.toMatchObject(error);
  });

  it('ends with its time, even while the answer is being read', async () => {
    // The answer arrives at once, but its stream stays open until the signal aborts. The 20 ms
    // therefore run out in `response.json()`, after `fetch` has already succeeded.
    answerWith(({ signal }) => {
      const start = (body: ReadableStreamDefaultController) =>
        signal?.addEventListener('abort', () => body.error(signal.reason));
      return new Response(new ReadableStream({ start }));
    });
    const request = teamApiRequest({ teamId: 'a', path: '/posts', timeoutMs: 20 });
    await expect(request).rejects.toMatchObject({ code: 'TIMEOUT' });
  });
});

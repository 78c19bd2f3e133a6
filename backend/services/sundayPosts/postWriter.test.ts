/*
 * Sends a rewrite request to a test cloud whose answer on that route is replaced, and looks at the
 * reply and at the number of requests. Each case asks twice, first without a token and then with
 * one, so the provider has to be empty when a case begins.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { startTestCloud } from '../../../devcloud/testing/startTestCloud';
import { setTokenProvider } from '../cloud/tokenSource';
import { rewriteSocialPost } from './postWriter';

const REQUEST = {
  postType: 'quote',
  mode: 'caption',
  writingStyle: 'warm',
  pictureText: 'Hope holds.',
  caption: 'From Sunday',
} as const;

// The provider outlives a case. Left in place, it would sign in the first request of the next one.
afterEach(() => setTokenProvider(null));

// A code in the body wins over the kind of failure: 402 gives 'no_credit', while 503 with an empty
// body gives 'http'. Options that are no list fail the schema and give 'parse'.
it.each([
  [
    { json: { success: true, options: [{ caption: 'Hope' }], usage: { posts: 1 } } },
    { success: true, usage: { posts: 1 } },
  ],
  [{ json: { success: false, code: 'filtered' } }, { success: false, code: 'filtered' }],
  [
    { status: 402, json: { code: 'no_credit', usage: { posts: 9 } } },
    { code: 'no_credit', usage: { posts: 9 } },
  ],
  [
    { status: 401, json: {} },
    { code: 'signed_out', usage: null },
  ],
  [{ status: 503, json: {} }, { code: 'http' }],
  [{ json: { success: true, options: 'none' } }, { code: 'parse' }],
])('turns the answer %j into a reply, and asks only once', async (instead, reply) => {
  const { cloud, line, signIn } = await startTestCloud();
  vi.stubEnv('SMART_FEATURES_API_URL', line.address);
  vi.spyOn(console, 'error').mockImplementation(() => {});
  cloud.faults.add('POST /social-posts/rewrite', { instead });

  // Without a token the reply is made here, and the cloud sees no request.
  expect(await rewriteSocialPost(REQUEST)).toEqual({ success: false, code: 'signed_out', usage: null });
  expect(cloud.requests).toHaveLength(0);

  setTokenProvider(async () => signIn());
  expect(await rewriteSocialPost(REQUEST)).toMatchObject(reply);
  // A refused sign-in alone is tried again, with a new token.
  expect(cloud.requests).toHaveLength('status' in instead && instead.status === 401 ? 2 : 1);
});

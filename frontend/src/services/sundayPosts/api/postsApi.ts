/*
 * Turns calls about a church's posts, settings and social accounts into requests through
 * `teamApiRequest`, and turns the unknown JSON that comes back into typed records. Replies go
 * through a parser or a shape check first, so callers do not handle raw answers. Changes to a post
 * carry the revision they were based on, which lets the server refuse one that is out of date.
 * `mightPass` sorts the resulting failures for callers that want to retry.
 */
import {
  type NewSundayPost,
  type PostsFilter,
  type PostsSettingsChange,
  type SocialAccounts,
  type SundayPostChange,
  socialAccountsSchema,
} from '@cloud/sundayPosts';
import { isRecord } from '@shared/utils/isRecord';
import { parseSundayPostsSettings, type SundayPostsSettings } from '@/utils/sundayPosts/records/postSettings';
import { malformedReply, SundayPostsApiError } from '@/utils/sundayPosts/records/SundayPostsApiError';
import { parseSundayPost, type SundayPost } from '@/utils/sundayPosts/records/sundayPost';
import { teamApiRequest } from './teamApi';

// What the web API does with a church's posts, one function for each. All of them fail with a `SundayPostsApiError`.

const UPLOAD_TIMEOUT_MS = 60_000;

export interface PostPicture {
  bytes: Uint8Array<ArrayBuffer>;
  mimeType: 'image/jpeg';
  width: number;
  height: number;
}

/**
 * Encoding keeps an id within one step of the path: "a/b" becomes "a%2Fb" and cannot reach another
 * route.
 */
const postPath = (postId: string) => `/sunday-posts/${encodeURIComponent(postId)}`;

export async function getSundayPostsSettings(teamId: string): Promise<SundayPostsSettings> {
  return parseSundayPostsSettings(await teamApiRequest({ teamId, path: '/sunday-posts/settings' }));
}

export async function updateSundayPostsSettings(
  teamId: string,
  change: PostsSettingsChange,
): Promise<SundayPostsSettings> {
  return parseSundayPostsSettings(
    await teamApiRequest({ teamId, path: '/sunday-posts/settings', method: 'PUT', body: change }),
  );
}

export async function updateSundayPostsOptions(teamId: string, change: object): Promise<SundayPostsSettings> {
  return parseSundayPostsSettings(
    await teamApiRequest({ teamId, path: '/sunday-posts/options', method: 'PUT', body: change }),
  );
}

export async function pauseSundayPosts(teamId: string, paused: boolean): Promise<SundayPostsSettings> {
  return parseSundayPostsSettings(
    await teamApiRequest({ teamId, path: '/sunday-posts/paused', method: 'PUT', body: { paused } }),
  );
}

export async function listSundayPosts(
  teamId: string,
  filter: PostsFilter,
): Promise<{ posts: SundayPost[]; truncated: boolean }> {
  const reply = await teamApiRequest({ teamId, path: '/sunday-posts', query: { ...filter } });
  // A reply without a list is an error and not an empty list, so a broken answer cannot look like
  // a church with no posts.
  if (!isRecord(reply) || !Array.isArray(reply.posts)) throw malformedReply();
  return { posts: reply.posts.map(parseSundayPost), truncated: reply.truncated === true };
}

/** Not `created` when the post exists: another computer of the church was faster. */
export async function createSundayPost(
  teamId: string,
  post: NewSundayPost,
): Promise<{ created: boolean; post: SundayPost }> {
  const reply = await teamApiRequest({ teamId, path: '/sunday-posts', method: 'POST', body: post });
  // `created` has to be a real boolean, because false has a meaning of its own here. A missing
  // value must not be read as "the post was there already".
  if (!isRecord(reply) || typeof reply.created !== 'boolean') throw malformedReply();
  return { created: reply.created, post: parseSundayPost(reply.post) };
}

export async function updateSundayPost(
  teamId: string,
  postId: string,
  change: SundayPostChange & { baseRev: number },
): Promise<SundayPost> {
  return parseSundayPost(
    await teamApiRequest({ teamId, path: postPath(postId), method: 'PUT', body: change }),
  );
}

/** Removes the post that was made at that time, and no later one with its id. */
export async function removeSundayPost(teamId: string, postId: string, createdAt: string): Promise<void> {
  // The answer is not used, but `teamApiRequest` still parses it, so a successful reply with an
  // empty body would reject as "BAD_RESPONSE".
  await teamApiRequest({ teamId, path: postPath(postId), method: 'DELETE', query: { createdAt } });
}

/** With a `baseRev`, a post that was changed meanwhile keeps its picture, and the upload fails with "STALE_POST". */
export async function uploadSundayPostPicture(
  teamId: string,
  postId: string,
  { bytes, mimeType, width, height }: PostPicture,
  baseRev?: number,
): Promise<SundayPost> {
  const form = new FormData();
  form.set('picture', new Blob([bytes], { type: mimeType }), 'picture.jpg');
  // Form fields are text, so an undefined `baseRev` would be sent as the word "undefined" if it
  // were not left out. A revision of 0 is still sent.
  for (const [name, value] of Object.entries({ width, height, baseRev }))
    if (value !== undefined) form.set(name, String(value));

  return parseSundayPost(
    await teamApiRequest({
      teamId,
      path: `${postPath(postId)}/picture`,
      method: 'PUT',
      body: form,
      timeoutMs: UPLOAD_TIMEOUT_MS,
    }),
  );
}

export async function listSocialAccounts(teamId: string): Promise<SocialAccounts> {
  // `safeParse` keeps the schema's own error from getting out, so that callers meet the same error
  // type as elsewhere.
  const reply = socialAccountsSchema.safeParse(await teamApiRequest({ teamId, path: '/social-accounts' }));
  if (!reply.success) throw malformedReply();
  return reply.data;
}

/** Whether the same request is worth one more try, at once. */
export function mightPass(failure: unknown): boolean {
  // A timeout is tested by its code, as it can carry status 200 when the time ran out while the
  // body was being read. A 503 passes by its status; a 409 or a "BAD_RESPONSE" with status 200
  // does not.
  return (
    failure instanceof SundayPostsApiError &&
    (failure.code === 'NETWORK' || failure.code === 'TIMEOUT' || failure.status >= 500)
  );
}

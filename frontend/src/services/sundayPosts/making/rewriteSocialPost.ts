/*
 * Passes a rewrite request to the app's AI bridge and turns each ending, an error included, into a
 * `Rewording`, so callers need to look at `status` and not catch anything.
 */
import type { RewriteReply, RewriteRequest } from '@cloud/postWriter';
import { errorName } from '@shared/utils/errorName';
import { createRendererLogger } from '@/utils/logger';

const FAILURE_CODES = ['unavailable', 'signed_out', 'no_team', 'filtered', 'timeout', 'network'] as const;

type Wordings = Extract<RewriteReply, { success: true }>;

export type Rewording =
  | { status: 'ok'; options: Wordings['options']; usage: unknown }
  | { status: 'failed'; code: (typeof FAILURE_CODES)[number] | 'failed' };

const logger = createRendererLogger('SundayPostsWords');

/** Asks the writer for other wordings of one post. Never rejects. */
export async function rewriteSocialPost(request: RewriteRequest): Promise<Rewording> {
  try {
    const reply = await window.aiAPI.rewriteSocialPost(request);
    if (reply.success && 'options' in reply)
      return { status: 'ok', options: reply.options, usage: reply.usage };

    // A code outside the list becomes 'failed', as does a reply without any code, such as a
    // success that brings no options.
    const code = FAILURE_CODES.find((known) => 'code' in reply && known === reply.code) ?? 'failed';
    logger.debug('Try other words did not answer', { code });
    return { status: 'failed', code };
  } catch (error) {
    logger.warn('Try other words call threw', { error: errorName(error) });
    return { status: 'failed', code: 'failed' };
  }
}

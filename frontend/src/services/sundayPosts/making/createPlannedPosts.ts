/*
 * Saves a week's planned posts through the API, strictly in order, and gathers what the drawing
 * step needs for each saved one. The first obstacle ends the loop: a change of church, an error,
 * or an id that is already taken. The caller gets the posts saved up to then together with the
 * reason, so those can still be handled. The number made is also added to the counts shared by the
 * whole run.
 */
import type { SocialPostType } from '@cloud/postWriter';
import { createRendererLogger } from '@/utils/logger';
import { apiErrorFields } from '../loading/loadSundayPosts';
import { isChurchCurrent, type MakingRun } from './MakingRun';
import type { PlannedPost } from './planPosts';
import type { PictureRequest } from './renderPostPicture';

/**
 * Used when a source brings no note of its own. The Record type makes the compiler ask for an
 * entry whenever a post type is added.
 */
const SOURCE_NOTES: Record<SocialPostType, string> = {
  quote: 'From the sermon',
  verse: 'Shown in the service',
  song: 'Sung in the service',
  takeaway: "From the sermon's slides",
  recap: 'From the sermon',
  question: 'A question for the week',
};

/** A post that exists, and still needs its picture. */
export interface CreatedPost {
  postId: string;
  picture: PictureRequest;
}

const logger = createRendererLogger('SundayPostsMaking');

/** Creates the posts one by one under these ids, so that a computer that is beaten to one stops at it. */
export async function createPlannedPosts(
  run: MakingRun,
  planned: readonly PlannedPost[],
  ids: readonly string[],
): Promise<{ created: CreatedPost[]; stopped: 'failed' | 'other_computer' | null }> {
  const { deps, teamId, serviceId, counts } = run;
  const created: CreatedPost[] = [];

  // The shorter list decides: three ids with two planned posts create two.
  for (const [index, id] of ids.slice(0, planned.length).entries()) {
    const next = planned[index];
    if (!next) break;
    if (!isChurchCurrent(run)) return { created, stopped: 'failed' };

    const { item, altText, design, dueAt } = next;
    const { post, source } = item;
    const flags = {
      checkAWord: source.lowConfidence ?? false,
      checkVerse: source.scriptureCheck ?? false,
      guestSpeaker: false,
    };
    try {
      const answer = await deps.createPost(teamId, {
        id,
        type: source.type,
        serviceId,
        caption: post.caption,
        pictureText: source.words,
        altText,
        sourceNote: source.sourceNote ?? SOURCE_NOTES[source.type],
        dueAt,
        flags,
        design,
      });
      if (!answer.created) return { created, stopped: 'other_computer' };

      // Counted before the church is checked, because the post exists on the server by now. A run
      // can therefore end as 'failed' with one made.
      counts.made += 1;
      if (!isChurchCurrent(run)) return { created, stopped: 'failed' };
      deps.upsertPost(answer.post);
      created.push({ postId: id, picture: { type: source.type, design, words: source.words } });
    } catch (error) {
      logger.warn('Post not created', { ...apiErrorFields(error), slot: index + 1 });
      return { created, stopped: 'failed' };
    }
  }
  return { created, stopped: null };
}

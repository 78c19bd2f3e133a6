/*
 * Puts a week of posts into words: a short summary of it, and the question asked before its posts
 * are made again. Both count posts by status and join just the parts that apply, so a false or
 * empty part leaves no gap. The remake question takes its keep and replace lists as given and does
 * not sort the posts itself.
 */
import { countOf } from '@shared/utils/countOf';
import type { SundayPost } from '../records/sundayPost';
import type { PostWeek } from './postWeeks';

/** What there is of a week, in a few words. */
export function weekSentence({ posts, ready, toReview }: PostWeek): string {
  if (posts.length === 0) {
    // A week whose posts are still being made can have no ready service; both values are then
    // undefined and the sentence stops after its first part.
    const { sermon, songsAndVerses } = ready?.has ?? {};
    const saved = [sermon && 'sermon', songsAndVerses && 'songs and verses'].filter(Boolean).join(', ');
    const isReady =
      saved && ` ${saved.charAt(0).toUpperCase()}${saved.slice(1)} ${songsAndVerses ? 'are' : 'is'} ready.`;
    return `No posts made yet.${isReady}`;
  }
  // Posts to review come before the posted count: with 2 waiting and 1 posted, the text is "2 new
  // posts to review".
  if (toReview > 0) return `${countOf(toReview, 'new post')} to review`;

  const posted = posts.filter(({ status }) => status === 'posted').length;
  return posted > 0 ? `${countOf(posts.length, 'post')}, ${posted} posted` : countOf(posts.length, 'post');
}

/** What a person agrees to who has the posts of a week made again. */
export function remakeQuestion(
  title: string,
  { keep, replace }: { keep: readonly SundayPost[]; replace: readonly SundayPost[] },
): string {
  // Scheduled posts lose their approval in a remake, since the new ones wait to be looked at, so
  // the question says how many there are.
  const approved = replace.filter(({ status }) => status === 'scheduled').length;
  const stay = keep.length > 0 && 'Posts already posted stay.';
  const sentences = () => {
    if (replace.length === 0)
      return [`New posts from ${title} will be made. They will wait for you to look at them.`];
    if (replace.length === 1)
      return [
        `The post from ${title} that hasn't gone out yet will be replaced with a new one.`,
        approved > 0 && 'It was ready to go out. The new post will wait for you to look at it.',
      ];
    return [
      `The ${replace.length} posts from ${title} that haven't gone out yet will be replaced with new ones.`,
      approved > 0 &&
        `${approved} of them ${approved === 1 ? 'was' : 'were'} ready to go out. The new posts will wait for you to look at them.`,
    ];
  };
  return [...sentences(), stay].filter(Boolean).join(' ');
}

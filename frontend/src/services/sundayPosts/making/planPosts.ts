/*
 * Settles what each post will be before it is created: its item, alt text, design and time.
 * `makeWeekPosts` filters out items whose alt text is too long, has the feed chosen from the rest,
 * and then plans each post with a time it has found. Feed posts and stories take the same path
 * through the background picker and `designFor`, with different sizes and seeds.
 */
import { SUNDAY_POST_ALT_TEXT_MAX } from '@cloud/sundayPosts';
import { buildPostAltText } from '@/utils/sundayPosts/picture/postAltText';
import type { PostDesign } from '@/utils/sundayPosts/records/postDesign';
import type { PostSource } from '@/utils/sundayPosts/writing/postSource';
import type { DraftItem } from '../writing/draftItem';
import type { WrappedResult } from '../writing/sundayWrapped';
import type { BackgroundPicker } from './BackgroundPicker';
import type { MakingRun } from './MakingRun';
import { designFor, FEED_SIZE, STORY_SIZE } from './postDesigns';

export interface PlannedPost {
  item: DraftItem;
  altText: string;
  design: PostDesign;
  dueAt: string;
}

/** What the picture says, for those who cannot see it. */
export function altTextOf({
  words,
  reference,
  points,
}: Pick<PostSource, 'words' | 'reference' | 'points'>): string {
  return buildPostAltText({ words, reference, points });
}

/**
 * Spreading the string counts code points, so an emoji that takes two units in `length` counts as
 * one.
 */
export const hasRoomForAltText = ({ source }: DraftItem) =>
  [...altTextOf(source)].length <= SUNDAY_POST_ALT_TEXT_MAX;

/** The posts of a feed, from the main ones and then the spares, with as few of a kind in a row as can be. */
export function chooseFeedItems(items: readonly DraftItem[], most: number): DraftItem[] {
  // `filter` gives new arrays, so the `splice` below leaves the caller's items alone.
  const main = items.filter(({ alternate }) => !alternate);
  const spares = items.filter(({ alternate }) => alternate);
  const chosen: DraftItem[] = [];

  while (chosen.length < most) {
    const from = main.length > 0 ? main : spares;
    const last = chosen.at(-1)?.source.type;
    const other = from.findIndex(({ source }) => source.type !== last);
    // Takes the first item whose type differs from the last one chosen: types A, A, B come out as
    // A, B, A. If all are alike, `findIndex` gives -1 and the first is taken.
    const [next] = from.splice(Math.max(0, other), 1);
    if (!next) break;
    chosen.push(next);
  }
  return chosen;
}

export function planFeedPost(
  run: MakingRun,
  backgrounds: BackgroundPicker,
  item: DraftItem,
  { place, dueAt }: { place: number; dueAt: string },
): PlannedPost {
  // Stories have an "s" before their number, so story 1 and feed post 1 of a service get different
  // seeds.
  const seed = `${run.serviceId}-${place}`;
  const background = backgrounds.pick({ item, size: FEED_SIZE, dueAt, seed, withBrief: true });
  const design = designFor(run.style, FEED_SIZE, item.source, { background });
  return { item, altText: altTextOf(item.source), design, dueAt };
}

/** A story for each day that is left of the week. */
export function planStories(
  run: MakingRun,
  backgrounds: BackgroundPicker,
  stories: WrappedResult['stories'],
): PlannedPost[] {
  return run.storyTimes.flatMap((dueAt, index) => {
    // Times and stories are paired by index; whichever list is longer loses its surplus.
    const story = stories[index];
    if (!story) return [];

    const { item, frame } = story;
    const seed = `${run.serviceId}-s${index + 1}`;
    const background = backgrounds.pick({ item, size: STORY_SIZE, dueAt, seed, withBrief: false });
    const design = designFor(run.style, STORY_SIZE, item.source, { background, frame });
    return [{ item, altText: altTextOf(item.source), design, dueAt }];
  });
}

/*
 * Checks how posts are grouped into weeks, when a week counts as finished, and the sentences shown
 * for it. Posts are partial objects cast to the full type, holding only the fields that these
 * functions read.
 */
import { describe, expect, it } from 'vitest';
import { isFinishedWeek, postWeeksOf, remakeQuestion, weekSentence } from './postWeeks';
import type { SundayPost } from './sundayPost';

const NOW = Date.parse('2026-03-10T12:00:00Z');
/**
 * A null day stays null as the serviceId; the default due time is one day after NOW.
 */
const post = (day: string | null, fields: Partial<SundayPost> = {}) =>
  ({
    status: 'draft',
    dueAt: '2026-03-11T12:00:00Z',
    serviceId: day && `service-${day}`,
    ...fields,
  }) as SundayPost;
const service = { key: 'a', day: '2026-03-01', has: { sermon: true, songsAndVerses: true } };

describe('the weeks of posts', () => {
  it('go from the latest service, with earlier ones that have none yet and those being made', () => {
    const weeks = postWeeksOf([post('2026-03-08'), post(null)], [service], ['service-2026-02-22']);
    // The null group sorts as '9', above any date here, and the last day is known only from the id
    // being made.
    expect(weeks.map(({ day }) => day)).toEqual([null, '2026-03-08', '2026-03-01', '2026-02-22']);
    expect(weeks.map(weekSentence).slice(1)).toEqual([
      '1 new post to review',
      'No posts made yet. Sermon, songs and verses are ready.',
      'No posts made yet.',
    ]);
  });

  it('are finished when nothing waits', () => {
    const over = '2026-03-09T12:00:00Z';
    const finished = (...posts: SundayPost[]) => isFinishedWeek({ day: null, posts, source: null }, NOW);
    expect(finished(post(null, { status: 'posted' }), post(null, { dueAt: over }))).toBe(true);
    expect(finished(post(null, { status: 'posted' }), post(null))).toBe(false);
    // One day late is enough to finish a waiting post, but a failed one matters for seven.
    expect(finished(post(null, { status: 'failed', dueAt: over }))).toBe(false);
  });
});

it('says what a remake replaces', () => {
  const replace = [post(null), post(null), post(null, { status: 'scheduled' })];
  expect(remakeQuestion('Sunday', { keep: [post(null, { status: 'posted' })], replace })).toBe(
    "The 3 posts from Sunday that haven't gone out yet will be replaced with new ones. 1 of them was ready to go out. The new posts will wait for you to look at them. Posts already posted stay.",
  );
});

/*
 * Checks the sentences of needsYouNoticeOf in UTC, one day after the due time.
 */
import { expect, test } from 'vitest';
import { needsYouNoticeOf } from './needsYouNotices';
import type { NeedsYou } from './whatNeedsYou';

const dueAt = '2026-03-01T18:00:00Z';
const now = Date.parse('2026-03-02T18:00:00Z');

// A null notice comes out as undefined here. Whitespace is made plain because a formatted time can
// hold a narrow no-break space before PM.
test.each<[NeedsYou, string | undefined]>([
  [{ kind: 'failed', count: 1, postId: 'a', dueAt }, "A post didn't go out on Sun, Mar 1."],
  [{ kind: 'held', count: 3, postId: 'a', dueAt }, '3 posts need a new time.'],
  [{ kind: 'late', postId: 'a', dueAt }, "A post that was due at 6:00 PM on Sun, Mar 1 hasn't gone out yet."],
  [{ kind: 'late', postId: 'a', dueAt: 'soon' }, undefined],
])('%j is put as "%s"', (item, sentence) =>
  expect(needsYouNoticeOf(item, 'UTC', now)?.sentence.replace(/\s/g, ' ')).toBe(sentence),
);

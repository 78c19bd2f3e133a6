/*
 * Checks the text and tone of weekRunSummary for runs that approved posts, found nothing to
 * approve or stopped early.
 */
import { expect, test } from 'vitest';
import { type WeekRun, weekRunSummary } from './weekApproval';

/**
 * An empty run that the rows override in part. With times empty, no extra sentence follows the
 * approved and skipped ones.
 */
const run: WeekRun = { approved: 0, skipped: 0, needLook: 0, stoppedBy: null, times: '' };

test.each<[Partial<WeekRun>, string, string]>([
  [{ approved: 2, skipped: 1 }, '2 posts approved. 1 skipped.', 'success'],
  [{ approved: 1, needLook: 1 }, '1 post approved. 1 post needs a look first.', 'success'],
  [{ needLook: 2 }, 'Nothing approved. 2 posts need a look first.', 'info'],
  [{}, 'Nothing to approve.', 'info'],
  [{ stoppedBy: 'changed-elsewhere' }, 'Your posts changed elsewhere. Try again.', 'warning'],
  [
    { approved: 1, stoppedBy: 'failed' },
    "1 post approved. Couldn't finish. Check your internet connection and try again.",
    'error',
  ],
])('a run with %j says "%s"', (changes, text, tone) =>
  expect(weekRunSummary({ ...run, ...changes })).toEqual({ text, tone }),
);

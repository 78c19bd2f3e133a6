/*
 * Carries out the operator's decision on a week: ticked posts are scheduled, unticked ones
 * skipped, and one message sums it up. The posts go through saveInBatch one at a time, and the
 * outcome of each step feeds the counts in run. Posts that need a look are counted but not saved.
 */
import { notify } from '@/stores/notifications/notify';
import { useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import type { SundayPost } from '@/utils/sundayPosts/records/sundayPost';
import { needsLook, type WeekRun, weekRunSummary } from '@/utils/sundayPosts/weeks/weekApproval';
import { formatPostDayHour } from '@/utils/sundayPosts/wording/postWording';
import { saveInBatch } from './saveInBatch';

/**
 * Two posts that go out now and one that moved give "2 go out now. 1 moved to …". With neither,
 * the result is an empty string.
 */
function timesSentence(soon: number, movedTo: readonly string[]): string {
  const timeZone = useSundayPostsStore.getState().settings?.timeZone ?? null;
  const moved = movedTo.map((dueAt) => formatPostDayHour(dueAt, timeZone));
  return [
    soon > 0 && `${soon} ${soon === 1 ? 'goes' : 'go'} out now.`,
    moved.length > 0 && `${moved.length} moved to ${moved.join('; ')}.`,
  ]
    .filter(Boolean)
    .join(' ');
}

/** Approves the posts of a week that are ticked and skips the others, one after the other. True when it ran to its end. */
export async function approveWeek(
  posts: readonly SundayPost[],
  unticked: ReadonlySet<string>,
): Promise<boolean> {
  const ticked = posts.filter(({ id }) => !unticked.has(id));
  const run: WeekRun = {
    approved: 0,
    skipped: 0,
    needLook: ticked.filter(needsLook).length,
    stoppedBy: null,
    times: '',
  };
  const movedTo: string[] = [];
  let soon = 0;

  // Approvals come before skips, so a run that stops early may leave unticked posts as they were.
  const jobs = [
    ...ticked.filter((post) => !needsLook(post)).map((post) => ({ post, status: 'scheduled' as const })),
    ...posts.filter(({ id }) => unticked.has(id)).map((post) => ({ post, status: 'skipped' as const })),
  ];
  for (const { post, status } of jobs) {
    const step = await saveInBatch(post, { status }, { action: status === 'skipped' ? 'skip' : 'approve' });
    // What was saved before the stop stays saved, and the summary below still counts it.
    if (step.outcome === 'stopped') {
      run.stoppedBy = step.reason;
      break;
    }
    // A post that was left is not a failure. It counts only if somebody still has to look at it.
    if (step.outcome === 'left') run.needLook += step.needsLook ? 1 : 0;
    else if (status === 'skipped') run.skipped += 1;
    else {
      run.approved += 1;
      if (step.timeSet === 'now') soon += 1;
      if (step.timeSet === 'moved') movedTo.push(step.saved.dueAt);
    }
  }

  const { text, tone } = weekRunSummary({ ...run, times: timesSentence(soon, movedTo) });
  notify[tone](text, { critical: true });
  return run.stoppedBy === null;
}

/*
 * Works through a week of posts that the operator has looked over, saving a new status for them
 * one at a time, and ends with a single notification that sums up the run. Before a save, the post
 * is compared with the one now in the store, so a decision is not applied to content the operator
 * has not seen. A refused post is left and the run goes on, while an unexplained failure ends it.
 * What was saved before that stays saved.
 */
import type { SundayPostChange } from '@cloud/sundayPosts';
import { notify } from '@/stores/notifications/notify';
import { useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import { createRendererLogger } from '@/utils/logger';
import { formatPostDayHour } from '@/utils/sundayPosts/postWording';
import { SundayPostSaveError } from '@/utils/sundayPosts/SundayPostSaveError';
import type { SundayPost } from '@/utils/sundayPosts/sundayPost';
import { isOpenPost, needsLook, type WeekRun, weekRunSummary } from '@/utils/sundayPosts/weekApproval';
import { apiErrorFields, refreshSundayPosts } from './loadSundayPosts';
import { saveSundayPostTimed, type TimeSet } from './saveSundayPost';

type Step =
  | { outcome: 'saved'; saved: SundayPost; timeSet: TimeSet }
  /** Somebody else has seen to it, or must first. */
  | { outcome: 'left'; needsLook: boolean }
  | { outcome: 'stopped'; reason: 'changed-elsewhere' | 'failed' };

const logger = createRendererLogger('SundayPostsWeek');

const heldPost = (id: string) => useSundayPostsStore.getState().posts.find((post) => post.id === id);

/** Changes one post of several, provided that it is still as the operator saw it. */
async function saveInBatch(post: SundayPost, change: SundayPostChange): Promise<Step> {
  // Read from the store at this moment, since earlier saves in the run take time and the post may
  // have changed meanwhile.
  const current = heldPost(post.id);
  if (!current || !isOpenPost(current)) return { outcome: 'left', needsLook: false };
  if (current.rev !== post.rev) return { outcome: 'left', needsLook: true };

  try {
    return { outcome: 'saved', ...(await saveSundayPostTimed(post.id, change, { baseRev: post.rev })) };
  } catch (error) {
    const code = error instanceof SundayPostSaveError ? error.code : null;
    logger.warn('A post of a week was not changed', { code, ...apiErrorFields(error) });
    // Without a refusal code the cause may well affect the remaining posts too, so the whole run
    // stops here.
    if (code === null) return { outcome: 'stopped', reason: 'failed' };

    // The refresh has to come first, as `heldPost` would otherwise judge the old copy. A post that
    // is gone or no longer open needs nobody's look.
    await refreshSundayPosts();
    const newest = heldPost(post.id);
    return { outcome: 'left', needsLook: newest !== undefined && isOpenPost(newest) };
  }
}

function timesSentence(soon: number, movedTo: readonly string[]): string {
  const timeZone = useSundayPostsStore.getState().settings?.timeZone ?? null;
  const moved = movedTo.map((dueAt) => formatPostDayHour(dueAt, timeZone));
  // Two posts going out now and one moved give "2 go out now. 1 moved to …". A part with a count
  // of zero is dropped, and with neither the sentence is empty.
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
  // Ticked posts that need a look are counted here and get no job, so they stay unapproved. Of
  // five posts with one unticked and one ticked that needs a look, three are up for approval, one
  // is skipped, and `needLook` starts at 1.
  const run: WeekRun = {
    approved: 0,
    skipped: 0,
    needLook: ticked.filter(needsLook).length,
    stoppedBy: null,
    times: '',
  };
  const movedTo: string[] = [];
  let soon = 0;

  // Approvals come before skips, so a run that stops early has done the approvals first.
  const jobs = [
    ...ticked.filter((post) => !needsLook(post)).map((post) => ({ post, status: 'scheduled' as const })),
    ...posts.filter(({ id }) => unticked.has(id)).map((post) => ({ post, status: 'skipped' as const })),
  ];
  for (const { post, status } of jobs) {
    const step = await saveInBatch(post, { status });
    if (step.outcome === 'stopped') {
      run.stoppedBy = step.reason;
      break;
    }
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

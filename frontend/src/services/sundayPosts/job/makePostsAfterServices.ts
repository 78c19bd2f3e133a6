/*
 * Wires a PostsJob to the running program and decides when it runs. A full run starts when a
 * signed-in church appears, when a service ends and when the connection returns; lesser changes,
 * such as live presenting starting or stopping, only tell the job. After a run that leaves
 * something to try, a single timer starts the next one, and it gives way to a service that is
 * under way. All of this state lives in the closure of one call.
 */
import {
  getOpenService,
  listServiceRecords,
  subscribeServiceEnded,
  whenServicesAreRecorded,
} from '@/services/serviceRecord/serviceRecord';
import { currentTeamId, useAccountStore } from '@/stores/account/accountStore';
import { selectIsPresentingLive } from '@/stores/live/liveSelectors';
import { notify } from '@/stores/notifications/notify';
import { useNoPostsNoticesStore } from '@/stores/sundayPosts/noPostsNoticesStore';
import { useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { isCalmMoment } from '../isCalmMoment';
import { refreshSundayPosts } from '../loading/loadSundayPosts';
import { liveMakingDependencies } from '../making/liveMakingDependencies';
import { makePostsForService } from '../making/makePostsForService';
import { holdMaking, subscribeMakePostsIdle } from '../making/makingHolds';
import { JobMemory } from './JobMemory';
import { NoticeList } from './NoticeList';
import { PostsJob } from './PostsJob';

const MAX_RECORDS = 20;
/** A loose connection comes back many times. */
const ONLINE_GAP_MS = 10 * 60_000;
const WAITING_GAP_MS = 30_000;
/** Until a service whose posts could not be made, or not all, is tried once more. */
const RETRY_AFTER_MS = 10 * 60_000;

/** Makes posts after every service, for as long as the page lives. Answers its clean-up. */
export function makePostsAfterServices(): () => void {
  if (!window.appAPI.cloudSettings?.webApiUrl) return () => {};

  const memory = new JobMemory();
  const notices = new NoticeList(memory, (list) => useNoPostsNoticesStore.setState({ notices: list }));
  const making = liveMakingDependencies();
  const job = new PostsJob({
    now: Date.now,
    memory,
    notices,
    async listFinishedRecords() {
      await whenServicesAreRecorded();
      return listServiceRecords('finalized', MAX_RECORDS);
    },
    openServiceSince: () => getOpenService()?.startedAt ?? null,
    makePosts: (record) => makePostsForService(record, making),
    refreshPosts: refreshSundayPosts,
    hasPostsFor: (serviceId) =>
      useSundayPostsStore.getState().posts.some((post) => post.serviceId === serviceId),
    isCalmMoment,
    tellProblem: (sentence) => notify.warning(sentence),
  });

  let retryTimer = 0;
  async function run(): Promise<void> {
    await job.run();
    // Runs started by different events can overlap. Each one that ends replaces the timer, so no
    // more than one retry is pending.
    window.clearTimeout(retryTimer);
    if (job.hasMoreToTry) retryTimer = window.setTimeout(retry, RETRY_AFTER_MS);
  }

  /** Nothing hurries, so a service that is under way comes first. After it, its last slide may stay on for days. */
  function retry(): void {
    if (!getOpenService()) void run();
    else retryTimer = window.setTimeout(retry, RETRY_AFTER_MS);
  }

  function runSoon(): void {
    // The hold begins before the timeout, so it covers the gap until the run starts, and finally
    // ends it even when the run fails.
    const release = holdMaking();
    setTimeout(() => void run().finally(release), 0);
  }

  let teamId: string | null = null;
  function followChurch(): void {
    // A church that is only remembered cannot be asked for anything yet.
    const current = useAccountStore.getState().firebaseUser ? currentTeamId() : null;
    // The account store reports other changes too. Without this check each of them would reload
    // the notices and start a run.
    if (current === teamId) return;
    teamId = current;
    notices.reload(currentTeamId());
    if (teamId) runSoon();
  }

  let lastOnlineRun = Number.NEGATIVE_INFINITY;
  function goOnline(): void {
    // With two returns 60 seconds apart, the second is ignored under the ten-minute gap, but runs
    // when the job was all waiting, as 60 is over 30.
    const gap = job.wasAllWaiting ? WAITING_GAP_MS : ONLINE_GAP_MS;
    if (Date.now() - lastOnlineRun < gap) return;
    lastOnlineRun = Date.now();
    void run();
  }

  const listening = new AbortController();
  // The controller itself serves as the options object, since its signal property is what
  // addEventListener reads.
  window.addEventListener('online', goOnline, listening);
  const subscriptions = [
    subscribeServiceEnded(() => {
      runSoon();
      job.tell();
    }),
    subscribeMakePostsIdle(() => job.tell()),
    useAccountStore.subscribe(followChurch),
    useUnifiedStore.subscribe((state, before) => {
      if (selectIsPresentingLive(state) !== selectIsPresentingLive(before)) job.tell();
    }),
  ];
  // Subscriptions report only later changes, so a church that is already signed in is picked up
  // here.
  followChurch();
  job.tell();

  return () => {
    listening.abort();
    window.clearTimeout(retryTimer);
    for (const unsubscribe of subscriptions) unsubscribe();
  };
}

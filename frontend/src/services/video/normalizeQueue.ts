/*
 * Connects the normalize queue to the page's stores, the bridge and the encode worker. The queue
 * lists its work here and hands each item to `processWorkItem`, which is given `tools` for
 * probing, for storing state and for running an encode through `runJob`. Screen use steers both
 * levels: the queue reads it as `isLive`, and a running job gets it as its pause signal.
 */
import { orThrow } from '@shared/bridge/contract';
import { clamp } from '@shared/utils/clamp';
import { useFpsChoiceRequestStore } from '@/stores/video/fpsChoiceRequestStore';
import { useNormalizeProgressStore } from '@/stores/video/normalizeProgressStore';
import { mediaUrlOf } from '@/utils/playback/mediaPaths';
import { probeEncoderSupport } from './encoderSupport';
import { MediaNormalizeQueue } from './normalize/MediaNormalizeQueue';
import type { NormalizeJobPlan } from './normalize/normalizePlan';
import { processWorkItem, type WorkItemTools } from './normalize/processWorkItem';
import { type JobOutcome, runNormalizeJob } from './normalize/runNormalizeJob';
import { countSourceVideoFrames, probeVideoInfo } from './probe/probeVideoInfo';
import { followScreenUse, useScreenUse } from './screenUse';

const areScreensInUse = () => useScreenUse.getState().isInUse;

function watchScreenUse(onChange: (isInUse: boolean) => void): () => void {
  onChange(areScreensInUse());

  // The store also reports changes to its other fields, so the flag is compared with its previous
  // value to pass on real changes only.
  return useScreenUse.subscribe(({ isInUse }, previous) => {
    if (isInUse !== previous.isInUse) onChange(isInUse);
  });
}

async function runJob(plan: NormalizeJobPlan): Promise<JobOutcome> {
  // A fraction of 0.256 shows as 26 percent, and one slightly above 1 still shows as 100.
  const onProgress = (fraction: number) =>
    useNormalizeProgressStore.setState({
      mediaId: plan.mediaId,
      percent: clamp(Math.round(100 * fraction), 0, 100),
    });

  onProgress(0);
  try {
    return await runNormalizeJob(plan, {
      bridge: window.mediaAPI,
      createWorker: () =>
        new Worker(new URL('./worker/normalizeWorker.ts', import.meta.url), { type: 'module' }),
      verify: async (request) => (await import('./probe/verifyOutput')).verifyOutput(request),
      watchPause: watchScreenUse,
      onProgress,
    });
  } finally {
    // Cleared on success, failure and throw alike, so no finished job stays on display.
    useNormalizeProgressStore.setState({ mediaId: null, percent: 0 });
  }
}

const tools: WorkItemTools = {
  probe: (relPath) => probeVideoInfo(mediaUrlOf(relPath)),
  countSourceFrames: countSourceVideoFrames,
  probeEncoderSupport,
  setVideoInfo: (mediaId, info) => orThrow(window.mediaAPI.setVideoInfo(mediaId, info)),
  markState: (mediaId, state) => orThrow(window.mediaAPI.setNormalizeState(mediaId, state)),
  runJob,
};

export const mediaNormalizeQueue = new MediaNormalizeQueue({
  isLive: areScreensInUse,
  async listWork() {
    // Read first, since the list may be older than an answer that is given meanwhile.
    const { pending } = useFpsChoiceRequestStore.getState();
    const work = await orThrow(window.mediaAPI.listNormalizeWork());
    // A video whose question is still open is left out, and a later listing can pick it up.
    return work.filter(({ mediaId }) => !pending.some((question) => question.mediaId === mediaId));
  },
  process: (work, isLastAttempt) => processWorkItem(work, isLastAttempt, tools),
});

/** Runs the queue for the life of the page, and wakes it when the screens are free. */
export function startNormalizeQueue(): void {
  followScreenUse();
  mediaNormalizeQueue.start();

  // The watcher calls back at once and then on each change in either direction, so the queue is
  // also kicked right here.
  watchScreenUse(() => mediaNormalizeQueue.kick());
}

/*
 * Takes one owed job from its source to a committed encode. processWorkItem probes the file,
 * planWork decides, stores the facts and looks for an encoder, and runPlan has the job done and
 * reports on it. A null plan means that nothing gets encoded this time, for good or bad reasons.
 * Disk, encoder and worker are reached through WorkItemTools, so the order of the steps is all
 * that is decided here.
 */
import type { NormalizeState, VideoInfo } from '@shared/media/manifest';
import type { NormalizeKind, NormalizeWorkItem } from '@shared/media/video/normalizeJob';
import { type NormalizeFailReason, toNormalizeFailReason } from '@shared/media/video/normalizeVerification';
import { errorMessage } from '@shared/utils/errorName';
import { createRendererLogger } from '@/utils/logger';
import { emitTelemetry } from '@/utils/telemetry/emitTelemetry';
import type { EncoderChoice, EncoderRequest } from '../encoderSupport';
import { buildNormalizePlan, decideEncode, type NormalizeJobPlan } from './normalizePlan';
import type { JobOutcome } from './runNormalizeJob';

export interface WorkItemTools {
  probe(relPath: string): Promise<VideoInfo>;
  countSourceFrames(relPath: string): Promise<number>;
  probeEncoderSupport(request: EncoderRequest): Promise<EncoderChoice>;
  setVideoInfo(mediaId: string, info: VideoInfo): Promise<unknown>;
  markState(mediaId: string, state: NormalizeState): Promise<unknown>;
  runJob(plan: NormalizeJobPlan): Promise<JobOutcome>;
}

const logger = createRendererLogger('MediaNormalize');

const reasonOf = (error: unknown) => toNormalizeFailReason(errorMessage(error));

function warn(key: string, message: string, data: object): void {
  logger.throttle(key, 60_000, 'warn', message, data);
}

function track(outcome: string, props: object = {}): void {
  emitTelemetry({ kind: `media.normalize.${outcome}`, v: 1, props });
}

/**
 * A rejected write ends here with a warning. Passed on, it would reach the catch in
 * processWorkItem and be tracked as a failed plan.
 */
async function settle(mediaId: string, state: NormalizeState, tools: WorkItemTools): Promise<void> {
  await tools.markState(mediaId, state).catch((error: unknown) => {
    warn('normalize-mark-state-threw', 'Could not settle normalize state', {
      state,
      reason: reasonOf(error),
    });
  });
}

/** For a failure that another try would not mend. A video does not need its proxy, so that settles nothing. */
async function giveUp(
  mediaId: string,
  kind: NormalizeKind,
  reason: NormalizeFailReason,
  tools: WorkItemTools,
) {
  track('failed', { kind, reason });
  if (kind === 'master') await settle(mediaId, 'failed', tools);
}

/** The commit holds the output against these facts, so a master is not encoded without them. */
function storeFacts(mediaId: string, info: VideoInfo, tools: WorkItemTools): Promise<boolean> {
  // Answers false instead of throwing, so planWork ends without parking the video, and a later try
  // can store the facts.
  return tools.setVideoInfo(mediaId, info).then(
    () => true,
    (error: unknown) => {
      warn('normalize-set-video-info-threw', 'Could not persist the probed video info', {
        reason: reasonOf(error),
      });
      return false;
    },
  );
}

/**
 * Null has four causes: facts that could not be stored, a proxy that is not wanted, a compliant
 * source, and no encoder.
 */
async function planWork(
  work: NormalizeWorkItem,
  info: VideoInfo,
  tools: WorkItemTools,
): Promise<NormalizeJobPlan | null> {
  const { mediaId } = work;
  const encode = decideEncode(work, info);

  const isPlainProxy = typeof encode === 'object' && encode.kind === 'proxy720';
  // This comes before the outcomes below, so the facts are stored for a compliant video and for a
  // skipped transparent proxy too.
  if (!isPlainProxy && !(await storeFacts(mediaId, info, tools))) return null;

  if (encode === 'no-proxy') {
    logger.once(
      'normalize-proxy-skip-transparent',
      'debug',
      'Skipping a 720p proxy for a video that can carry transparency',
    );
    return null;
  }

  if (encode === 'compliant') {
    track('skipped_compliant');
    await settle(mediaId, 'compliant', tools);
    return null;
  }

  const encoder = await tools.probeEncoderSupport(encode);
  if (!encoder.supported) {
    // The kind is part of the key, so a message about a proxy does not silence the one about a
    // master.
    logger.once(`normalize-no-encoder:${encode.kind}`, 'warn', 'No usable video encoder', encode);
    await giveUp(mediaId, encode.kind, 'encoder-unsupported', tools);
    return null;
  }

  // Frames are counted last, once it is certain that there will be an encode.
  return buildNormalizePlan(
    work,
    { ...info, frames: await tools.countSourceFrames(work.relPath) },
    encode,
    encoder,
  );
}

async function runPlan(plan: NormalizeJobPlan, source: VideoInfo, tools: WorkItemTools): Promise<boolean> {
  const { kind, encoder } = plan;
  const startedAt = Date.now();

  // A throw becomes an ordinary failed outcome, so it is tracked once below and does not reach the
  // catch in processWorkItem.
  const outcome = await tools.runJob(plan).catch((error: unknown): JobOutcome => {
    warn('normalize-job-threw', 'Normalize job threw', { kind, reason: reasonOf(error) });
    return { ok: false, reason: 'job-threw' };
  });

  // The main process counts these failures, across launches, and parks the item itself.
  if (!outcome.ok) {
    track('failed', { kind, reason: outcome.reason });
    return false;
  }

  const elapsedMs = Date.now() - startedAt;
  // The speed is rounded to one decimal: 300 frames in 7,000 ms give 428.6, rounded to 429, and so
  // 42.9 fps. With no time elapsed it is 0, which avoids a division by zero.
  track('completed', {
    kind,
    encoder,
    sourceCodec: source.codec,
    sourceW: source.width,
    sourceH: source.height,
    sourceFps: source.fps,
    outFps: plan.frameRate ?? source.fps,
    elapsedMs,
    fpsAchieved: elapsedMs > 0 ? Math.round((10_000 * plan.expectedFrames) / elapsedMs) / 10 : 0,
    outBytes: outcome.outBytes,
  });
  return true;
}

/** Measures the source afresh and does what it turns out to need. True when an encode was committed. */
export async function processWorkItem(
  work: NormalizeWorkItem,
  isLastAttempt: boolean,
  tools: WorkItemTools,
): Promise<boolean> {
  try {
    const info = await tools.probe(work.relPath);
    const plan = await planWork(work, info, tools);

    return plan !== null && (await runPlan(plan, info, tools));
  } catch (error) {
    // The kind that was owed, even where the plan had moved an edit on to its master. An error
    // thrown for an owed proxy therefore parks nothing.
    const kind = work.needs;
    const isUnexplained = reasonOf(error) === 'unknown';
    const reason = isUnexplained ? 'job-threw' : reasonOf(error);
    warn('normalize-plan-threw', 'Normalize plan failed', { kind, reason });

    // giveUp does its own tracking, so either branch reports the failure once. An unexplained
    // error gets there only at the last attempt.
    if (isUnexplained && !isLastAttempt) track('failed', { kind, reason });
    else await giveUp(work.mediaId, kind, reason, tools);

    return false;
  }
}

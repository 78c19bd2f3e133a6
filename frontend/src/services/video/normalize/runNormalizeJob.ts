/*
 * Takes one video from a worker's encode through a check of the output to a commit by the main
 * process. `runNormalizeJob` opens a sink and passes its handle on, `encodeInto` serves the
 * worker's reads and writes over the bridge, and `encodeAndVerify` checks the stored file only if
 * the encode succeeded. Expected failures come back as a `JobOutcome` with a reason, while a
 * thrown error passes on to the caller once the sink is aborted. The worker pauses and resumes
 * with `watchPause`, and the commit waits for an unpaused moment too.
 */
import { isFailure, orThrow } from '@shared/bridge/contract';
import { libraryRelPath } from '@shared/media/libraryLayout';
import { normalizeTempFileName } from '@shared/media/video/normalizeJob';
import { type NormalizeFailReason, toNormalizeFailReason } from '@shared/media/video/normalizeVerification';
import { createRendererLogger } from '@/utils/logger';
import type { OutputCheck, OutputCheckRequest } from '../probe/verifyOutput';
import { containerOf, type NormalizeWorkerIn, type NormalizeWorkerOut } from '../worker/workerProtocol';
import type { NormalizeJobPlan } from './normalizePlan';

export type JobOutcome = { ok: true; outBytes: number } | { ok: false; reason: NormalizeFailReason };

export interface JobIo {
  bridge: Pick<
    Window['mediaAPI'],
    'normalizeBegin' | 'normalizeChunk' | 'normalizeCommit' | 'normalizeAbort' | 'readRange'
  >;
  createWorker(): Pick<Worker, 'postMessage' | 'terminate' | 'addEventListener'>;
  verify(request: OutputCheckRequest): Promise<OutputCheck>;
  /** Reports the present state at once, and then each change. Gives the function that stops it. */
  watchPause(onChange: (isPaused: boolean) => void): () => void;
  onProgress(fraction: number): void;
}

const logger = createRendererLogger('MediaNormalize');

/** Runs the worker to its end, fetching its source from the main process and storing its output there. */
async function encodeInto(handle: string, plan: NormalizeJobPlan, io: JobIo): Promise<JobOutcome> {
  const worker = io.createWorker();
  // A promise settles once, so the first ending wins. A `done` that arrives after a failed write
  // can't turn the job into a success.
  const ending = Promise.withResolvers<JobOutcome>();
  const fail = (reason: NormalizeFailReason) => ending.resolve({ ok: false, reason });
  const post = (message: NormalizeWorkerIn, transfer: Transferable[] = []) =>
    worker.postMessage(message, transfer);
  let outBytes = 0;

  async function serve(message: NormalizeWorkerOut): Promise<void> {
    switch (message.type) {
      case 'chunk':
        // This is the furthest byte written, not the sum of the chunks, so rewriting an earlier
        // part adds nothing: 100 bytes at 900 give 1000, and 50 more at 0 leave it there.
        outBytes = Math.max(outBytes, message.position + message.bytes.length);
        return orThrow(io.bridge.normalizeChunk(handle, message.bytes, message.position)).then(
          () => post({ type: 'ack', id: message.id }),
          () => fail('sink-write-failed'),
        );
      case 'read': {
        // A failed read becomes null and is still answered, so the worker gets a reply for this id
        // and decides itself what to do.
        const range = await orThrow(
          io.bridge.readRange(plan.sourceRelPath, message.start, message.end),
        ).catch(() => null);
        // The buffer is transferred rather than copied, so `range.bytes` can't be used here
        // afterwards.
        return post({ type: 'read-result', id: message.id, range }, range ? [range.bytes.buffer] : []);
      }
      case 'progress':
        return io.onProgress(message.fraction);
      case 'done':
        return ending.resolve({ ok: true, outBytes });
      case 'error': {
        const reason = toNormalizeFailReason(message.reason);
        return fail(reason === 'unknown' ? 'encode-failed' : reason);
      }
    }
  }

  worker.addEventListener('message', ({ data }) => void serve(data));
  worker.addEventListener('error', (event) => {
    event.preventDefault();
    fail('encode-failed');
  });

  // The watcher reports at once, so the worker learns whether it is paused before it is told to
  // start.
  const stopWatching = io.watchPause((isPaused) => post({ type: isPaused ? 'pause' : 'resume' }));
  post({ type: 'start', job: plan });

  return ending.promise.finally(() => {
    stopWatching();
    worker.terminate();
  });
}

async function encodeAndVerify(handle: string, plan: NormalizeJobPlan, io: JobIo) {
  const encoded = await encodeInto(handle, plan, io);
  if (!encoded.ok) return encoded;

  const outputFile = normalizeTempFileName({ kind: plan.kind, container: containerOf(plan) });
  const check = await io.verify({
    ...plan,
    outputRelPath: libraryRelPath(plan.mediaId, outputFile),
    alphaSourceRelPath: plan.alpha ? plan.sourceRelPath : undefined,
  });

  return check.ok ? { ...check, outBytes: encoded.outBytes } : check;
}

function whenNotPaused(io: JobIo): Promise<void> {
  const resumed = Promise.withResolvers<void>();
  // The first report may come before `stopWatching` is assigned. That is harmless, since `finally`
  // runs its callback later, when the assignment is done.
  const stopWatching = io.watchPause((isPaused) => !isPaused && resumed.resolve());

  return resumed.promise.finally(stopWatching);
}

/** One job from its first byte to its commit. However it ends, the main process is told. */
export async function runNormalizeJob(plan: NormalizeJobPlan, io: JobIo): Promise<JobOutcome> {
  const { mediaId, kind, encoder, expectedFrames, sourceDurationMs, fpsChanged } = plan;
  const container = containerOf(plan);

  const sink = await io.bridge.normalizeBegin({ mediaId, kind, container });
  // Without a sink there is no handle, so there is nothing to abort.
  if (isFailure(sink)) {
    logger.warn('Could not open a normalize sink', { mediaId, kind });
    return { ok: false, reason: 'begin-failed' };
  }

  const output = await encodeAndVerify(sink.handle, plan, io).catch(async (error: unknown) => {
    await io.bridge.normalizeAbort(sink.handle, 'job-threw');
    throw error;
  });
  if (!output.ok) {
    await io.bridge.normalizeAbort(sink.handle, output.reason);
    return output;
  }

  const { info, outputFrames, outBytes } = output;
  const result = { info, outputFrames, container, encoder, expectedFrames, sourceDurationMs, fpsChanged };

  // An output that opened since the last frame may be playing the file that the commit replaces.
  await whenNotPaused(io);

  const reply = await io.bridge.normalizeCommit(sink.handle, result);
  // The caller sees only `commit-refused`; the reason in the reply goes to the log.
  if (isFailure(reply)) {
    logger.warn('Normalize commit refused', { mediaId, kind, reason: toNormalizeFailReason(reply.error) });
    return { ok: false, reason: 'commit-refused' };
  }

  return { ok: true, outBytes };
}

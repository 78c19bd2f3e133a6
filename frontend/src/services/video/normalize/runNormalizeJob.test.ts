/*
 * Runs a whole job against a scripted worker and a mocked bridge, without real encoding. The
 * worker sends a chunk on 'start' and its ending on 'ack', so the job itself drives the exchange
 * from writing through verifying to commit or abort. The tests follow the order of these steps,
 * and what is given back when one of them fails.
 */
import { videoInfo } from '@shared/media/testing/videoInfo';
import { expect, test, vi } from 'vitest';
import type { NormalizeWorkerIn, NormalizeWorkerOut } from '../worker/workerProtocol';
import type { NormalizeJobPlan } from './normalizePlan';
import { type JobIo, runNormalizeJob } from './runNormalizeJob';

const PLAN: NormalizeJobPlan = {
  ...{ mediaId: 'v', kind: 'master', sourceRelPath: 'a', alpha: false },
  ...{
    width: 2,
    height: 2,
    frameRate: null,
    bitrateBps: 1,
    encoder: 'software',
    hardwareAcceleration: 'no-preference',
  },
  ...{ expectedFrames: 1, sourceDurationMs: 1, fpsChanged: false },
};
const DONE = { ok: true, success: true } as const;
const REFUSED = { ok: false, success: false, error: 'no' } as const;

/** Sends one chunk, and ends as it was told to once that is stored. */
class ScriptedWorker extends EventTarget {
  readonly received: string[] = [];
  readonly terminate = vi.fn();

  constructor(private readonly ending: NormalizeWorkerOut) {
    super();
  }

  postMessage({ type }: NormalizeWorkerIn): void {
    // Answers arrive while postMessage is still running, so the job must be listening before it
    // posts 'start'.
    const answer = (data: NormalizeWorkerOut) => this.dispatchEvent(new MessageEvent('message', { data }));

    this.received.push(type);
    if (type === 'start') answer({ type: 'chunk', id: 0, bytes: new Uint8Array(4), position: 8 });
    if (type === 'ack') answer(this.ending);
  }
}

/**
 * An undefined ending, as in some rows of the table below, falls back to 'done'.
 */
function setUp(ending: NormalizeWorkerOut = { type: 'done' }, isPaused = false) {
  const worker = new ScriptedWorker(ending);
  const bridge = {
    normalizeBegin: async () => ({ handle: 'h' }),
    normalizeChunk: vi.fn<JobIo['bridge']['normalizeChunk']>(async () => DONE),
    normalizeCommit: vi.fn<JobIo['bridge']['normalizeCommit']>(),
    normalizeAbort: vi.fn<JobIo['bridge']['normalizeAbort']>(async () => DONE),
    readRange: async () => REFUSED,
  };
  const verify = vi.fn<JobIo['verify']>(async () => ({ ok: true, info: videoInfo(), outputFrames: 1 }));
  // Reports the present state at once, as the job needs it before its worker starts. Later changes
  // go through the same callback, which resume calls.
  const watchPause = vi.fn<JobIo['watchPause']>((onChange) => {
    onChange(isPaused);
    return () => {};
  });
  const resume = () => watchPause.mock.lastCall?.[0](false);

  const run = () =>
    runNormalizeJob(PLAN, { bridge, verify, watchPause, createWorker: () => worker, onProgress() {} });
  // Hands out the very mocks that the job receives, so a test can still change their answers
  // before it calls run.
  return { worker, verify, run, resume, ...bridge };
}

type Job = ReturnType<typeof setUp>;

test('a job learns of a pause before it starts, and commits what was verified only after the pause', async () => {
  const { run, resume, worker, verify, normalizeCommit } = setUp({ type: 'done' }, true);

  const outcome = run();
  await vi.waitFor(() => expect(verify).toHaveResolved());
  expect(normalizeCommit).not.toHaveBeenCalled();

  resume();
  // The size is where the last written byte ends: position 8 plus 4 bytes.
  expect(await outcome).toEqual({ ok: true, outBytes: 12 });
  // The pause goes out ahead of 'start', and the chunk is still stored and acknowledged while it
  // lasts.
  expect(worker.received).toEqual(['pause', 'start', 'ack']);
  // The path of the output is made up of the media id and the kind of the plan.
  expect(verify.mock.lastCall).toMatchObject([{ outputRelPath: 'media-library/v/.normalize-master.mp4' }]);
  expect(normalizeCommit.mock.lastCall).toMatchObject(['h', { container: 'mp4', outputFrames: 1 }]);
});

// A reason with the prefix 'conversion-invalid:' is cut at the colon, while free text such as
// 'Decoding error' is reported as 'encode-failed'.
test.each<[string, NormalizeWorkerOut | undefined, (job: Job) => unknown]>([
  ['sink-write-failed', undefined, (job) => job.normalizeChunk.mockResolvedValue(REFUSED)],
  ['encode-failed', { type: 'error', reason: 'Decoding error' }, () => {}],
  ['conversion-invalid', { type: 'error', reason: 'conversion-invalid:undecodable_source_codec' }, () => {}],
  ['duration', undefined, (job) => job.verify.mockResolvedValue({ ok: false, reason: 'duration' })],
  ['job-threw', undefined, (job) => job.verify.mockRejectedValue(new Error('module did not load'))],
])('a job that ends in %s gives back its worker and its slot', async (reason, ending, arrange) => {
  const job = setUp(ending);
  arrange(job);

  // The job may reject or resolve with a failure. Both must clean up, so the checks below run
  // either way.
  await job.run().catch(() => {});

  expect(job.worker.terminate).toHaveBeenCalledOnce();
  // One abort, with the handle that normalizeBegin gave out; a second would show up here as
  // another call.
  expect(job.normalizeAbort.mock.calls).toEqual([['h', reason]]);
  expect(job.normalizeCommit).not.toHaveBeenCalled();
});

test('a refused commit is not counted a second time by an abort', async () => {
  const { run, normalizeCommit, normalizeAbort } = setUp();
  // Writing and verifying succeed here, so the refusal is the only failure that the job can
  // report.
  normalizeCommit.mockResolvedValue(REFUSED);

  expect(await run()).toEqual({ ok: false, reason: 'commit-refused' });
  expect(normalizeAbort).not.toHaveBeenCalled();
});

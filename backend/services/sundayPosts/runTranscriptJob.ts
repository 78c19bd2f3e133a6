import { join } from 'node:path';
import { Worker } from 'node:worker_threads';
import type { TranscriptJobs } from './transcriptJobs';

type ResultOf<Job extends keyof TranscriptJobs> = Awaited<ReturnType<TranscriptJobs[Job]>>;

/** Runs one job in a worker of its own, whose memory is given back with it. */
export function runTranscriptJob<Job extends keyof TranscriptJobs>(
  appRoot: string,
  job: Job,
  ...args: Parameters<TranscriptJobs[Job]>
): Promise<ResultOf<Job>> {
  const { promise, resolve, reject } = Promise.withResolvers<ResultOf<Job>>();

  const worker = new Worker(join(appRoot, 'transcript-worker.js'), { workerData: { job, args } });
  worker.once('message', resolve);
  worker.once('error', reject);
  worker.once('exit', () => reject(new Error('The transcript worker ended without an answer')));
  return promise;
}

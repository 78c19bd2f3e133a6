/*
 * Hands a job's name and arguments to the transcript worker, and takes the types of both arguments
 * and result from the job itself.
 */
import { runWorkerJob } from '@backend/utils/runWorkerJob';
import type { TranscriptJobs } from './transcriptJobs';

export function runTranscriptJob<Job extends keyof TranscriptJobs>(
  appRoot: string,
  job: Job,
  ...args: Parameters<TranscriptJobs[Job]>
): Promise<Awaited<ReturnType<TranscriptJobs[Job]>>> {
  return runWorkerJob(appRoot, 'transcript-worker.js', { job, args });
}

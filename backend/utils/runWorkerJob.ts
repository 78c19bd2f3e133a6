import { join } from 'node:path';
import { Worker } from 'node:worker_threads';

/** Runs one job of a worker script in a worker of its own, whose memory is given back with it. */
export function runWorkerJob<Answer>(appRoot: string, script: string, workerData: unknown): Promise<Answer> {
  const { promise, resolve, reject } = Promise.withResolvers<Answer>();

  const worker = new Worker(join(appRoot, script), { workerData });
  worker.once('message', resolve);
  worker.once('error', reject);
  worker.once('exit', () => reject(new Error(`${script} ended without an answer`)));
  return promise;
}

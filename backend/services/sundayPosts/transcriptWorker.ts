/*
 * Runs the one job that `workerData` names, and posts its awaited result to the parent thread.
 */
import { parentPort, workerData } from 'node:worker_threads';
import { transcriptJobs } from './transcriptJobs';

const job = Reflect.get(transcriptJobs, workerData.job);

parentPort?.postMessage(await job(...workerData.args));

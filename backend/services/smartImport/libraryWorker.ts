/*
 * Runs one library read on a worker thread and posts its result.
 */
import { parentPort, workerData } from 'node:worker_threads';
import { readLibrary } from './readLibrary';

const { app, folder } = workerData;

parentPort?.postMessage(await readLibrary(app, folder));

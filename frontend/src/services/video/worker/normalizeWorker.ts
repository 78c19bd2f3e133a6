/*
 * Runs one encode in a worker and turns its reads and writes into messages to the page. Each
 * request carries an id, and its promise waits in a shared map until the answer with that id
 * arrives. Pauses go to a gate that the encode passes before each run, and the end is told by one
 * `done` or `error` message.
 */
import type { MediaRange } from '@shared/bridge/mediaNormalize';
import { errorMessage } from '@shared/utils/errorName';
import type { StreamTargetChunk } from 'mediabunny';
import { encodeNormalizeJob } from './encodeNormalizeJob';
import { PauseGate } from './PauseGate';
import type { NormalizeWorkerIn, NormalizeWorkerOut } from './workerProtocol';

// A worker serves one job. The page terminates it when the job ends, which is also how a job is cancelled.

const PROGRESS_INTERVAL_MS = 500;

const gate = new PauseGate();
const awaitedAnswers = new Map<number, (range: MediaRange | null) => void>();
let nextId = 0;
let lastProgressAt = 0;

function post(message: NormalizeWorkerOut): void {
  self.postMessage(message, { transfer: message.type === 'chunk' ? [message.bytes.buffer] : [] });
}

function ask(question: (id: number) => NormalizeWorkerOut): Promise<MediaRange | null> {
  const id = nextId++;

  post(question(id));
  // Storing the resolver after posting loses no answer, since messages are handled only once the
  // running code has finished.
  return new Promise((resolve) => awaitedAnswers.set(id, resolve));
}

async function read(start: number, end: number): Promise<MediaRange> {
  const range = await ask((id) => ({ type: 'read', id, start, end }));
  if (!range) throw new Error('source-read-failed');

  return range;
}

async function write({ data, position }: StreamTargetChunk): Promise<void> {
  // Posting transfers the buffer and leaves it empty here, so a copy goes out and the toolkit's
  // own data stays intact.
  await ask((id) => ({ type: 'chunk', id, bytes: data.slice(), position }));
}

function onProgress(fraction: number): void {
  // The last fraction may be swallowed here; `done` tells of the end.
  if (Date.now() - lastProgressAt < PROGRESS_INTERVAL_MS) return;

  lastProgressAt = Date.now();
  post({ type: 'progress', fraction });
}

self.onmessage = ({ data: message }: MessageEvent<NormalizeWorkerIn>) => {
  switch (message.type) {
    case 'start':
      encodeNormalizeJob(message.job, { read, write, onProgress, gate }).then(
        () => post({ type: 'done' }),
        (error: unknown) => post({ type: 'error', reason: errorMessage(error) }),
      );
      break;
    case 'ack':
    case 'read-result':
      // For a chunk, null merely means stored; for a read it means failure, and `read` throws.
      awaitedAnswers.get(message.id)?.(message.type === 'ack' ? null : message.range);
      awaitedAnswers.delete(message.id);
      break;
    case 'pause':
      gate.pause();
      break;
    case 'resume':
      gate.resume();
      break;
  }
};

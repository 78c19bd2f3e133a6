import { createHash } from 'node:crypto';
import { DevCloud } from '@devcloud/DevCloud';
import { App } from '../e2e/harness/App';
import { waitFor } from '../e2e/harness/waitFor';
import { signInQuickly } from '../e2e/support/account';
import { report } from './harness/measure';

/** What ten minutes of the microphone come to, sent in bursts that a real one never has. */
const CHUNKS = 7032;
const BURST = 10;
const CHUNK_BYTES = 2730;

const cloud = await DevCloud.start();
const app = new App();

try {
  await app.joinCloud(cloud);
  const page = await signInQuickly(app, cloud);
  await page.evaluate(() => window.aiAPI.startListening());
  const [stream] = cloud.services.listening.streams;
  if (!stream) throw new Error('The relay has no stream');

  await page.evaluate(
    async ({ CHUNKS, CHUNK_BYTES, BURST }) => {
      for (let chunk = 0; chunk < CHUNKS; chunk++) {
        window.aiAPI.sendAudioChunk(new Uint8Array(CHUNK_BYTES).fill(chunk));
        if (chunk % BURST === 0) await new Promise((resolve) => setTimeout(resolve, 20));
      }
    },
    { CHUNKS, CHUNK_BYTES, BURST },
  );
  await waitFor('all of the sound', () => stream.audioChunks === CHUNKS).catch(() => {});
  report('ten minutes of sound, lost', CHUNKS - stream.audioChunks, 'chunks', { atMost: 0 });

  const expected = createHash('sha256');
  for (let chunk = 0; chunk < CHUNKS; chunk++) expected.update(Buffer.alloc(CHUNK_BYTES, chunk % 256));
  const isInOrder = stream.soundHash.digest('hex') === expected.digest('hex');
  report('streams out of order', isInOrder ? 0 : 1, 'streams', { atMost: 0 });
} finally {
  await app.dispose();
  await cloud.close();
}

/*
 * Records a few seconds from a microphone and plays them on a chosen speaker. `recordTest` owns
 * the stream it is given: it puts a level meter on it, runs `record`, then closes the meter and
 * stops the stream. An abort ends either half early without an error, but a signal aborted
 * beforehand makes `recordTest` reject.
 */
import { createRendererLogger } from '@/utils/logger';
import { stopStream } from './audioDevices';
import { createLevelAnalyser } from './microphone';

const MIC_TEST_SECONDS = 5;
const OPUS = 'audio/webm;codecs=opus';

const logger = createRendererLogger('MicrophoneTest');

export interface RecordingProgress {
  level: number;
  secondsLeft: number;
}

/** Records until the time is up or `stop` aborts. The microphone is released whatever happens. */
export async function recordTest(
  stream: MediaStream,
  stop: AbortSignal,
  onProgress: (progress: RecordingProgress) => void,
): Promise<Blob> {
  try {
    // A signal that has already aborted would no longer call the listener in `record`. Checked
    // inside the `try`, so the stream is stopped even then.
    stop.throwIfAborted();
    const meter = createLevelAnalyser(stream);
    return await record(stream, stop, (secondsLeft) =>
      onProgress({ level: meter.readLevel(), secondsLeft }),
    ).finally(meter.close);
  } finally {
    stopStream(stream);
  }
}

async function record(
  stream: MediaStream,
  stop: AbortSignal,
  onFrame: (secondsLeft: number) => void,
): Promise<Blob> {
  const chunks: Blob[] = [];
  const recorder = new MediaRecorder(stream, {
    mimeType: MediaRecorder.isTypeSupported(OPUS) ? OPUS : 'audio/webm',
  });
  // The recorder delivers its last data before it fires `stop`, so `chunks` is complete once this
  // resolves.
  const stopped = new Promise((resolve) => recorder.addEventListener('stop', resolve));
  recorder.addEventListener('dataavailable', ({ data }) => chunks.push(data));
  recorder.start();

  const endsAt = performance.now() + MIC_TEST_SECONDS * 1000;
  const timer = setTimeout(() => recorder.stop(), MIC_TEST_SECONDS * 1000);
  stop.addEventListener('abort', () => recorder.stop());

  function report() {
    // Ends the frame loop after the recorder stops, so no level is read from a closed meter.
    if (recorder.state !== 'recording') return;
    // Rounded up, so it shows 5 at the start and 1 during the last second. A late frame would go
    // below zero and is held at 0.
    onFrame(Math.max(0, Math.ceil((endsAt - performance.now()) / 1000)));
    requestAnimationFrame(report);
  }
  report();

  await stopped;
  // After an early abort the timer is still running and would call `stop` on the recorder again.
  clearTimeout(timer);
  return new Blob(chunks, { type: 'audio/webm' });
}

/** Plays until the recording ends or `stop` aborts. */
export async function playTest(recording: Blob, speakerId: string | null, stop: AbortSignal): Promise<void> {
  const player = new Audio(URL.createObjectURL(recording));

  try {
    if (speakerId)
      await player
        .setSinkId(speakerId)
        .catch(() => logger.warn('Mic test playback stayed on the default speaker'));
    // An abort while the speaker was being set would come too early for the listener below.
    if (stop.aborted) return;

    await new Promise((resolve, reject) => {
      stop.addEventListener('abort', resolve);
      player.addEventListener('ended', resolve);
      player.addEventListener('error', () => reject(player.error));
      // `play` settles when the sound begins, not when it ends, so only its failure matters here.
      player.play().catch(reject);
    });
  } finally {
    // After an abort nothing else silences the player. Revoking the URL then lets the recording be
    // freed.
    player.pause();
    URL.revokeObjectURL(player.src);
  }
}

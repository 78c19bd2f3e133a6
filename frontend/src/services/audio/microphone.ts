/*
 * Opens the chosen microphone and measures how loud it is. `ERROR_KINDS` sorts the browser's
 * errors, which decides both the text for the user and whether `openMicrophoneStream` may turn to
 * the default device. `createLevelAnalyser` makes a meter that its caller reads and closes, and
 * `measurePeakLevel` puts the two together. Whoever calls `openMicrophoneStream` owns the stream
 * and has to stop it.
 */
import { errorName } from '@shared/utils/errorName';
import { sleep } from '@shared/utils/sleep';
import { isDefaultDeviceId, stopStream } from './audioDevices';

const LISTEN_SECONDS = 5;
/**
 * Gives at most about 50 readings in the default 5 seconds.
 */
const LEVEL_SAMPLE_MS = 100;

type MicrophoneErrorKind = 'blocked' | 'missing' | 'busy';

/**
 * `OverconstrainedError` is among the missing ones because an `exact` device id that matches
 * nothing is refused with it.
 */
const ERROR_KINDS: Record<string, MicrophoneErrorKind> = {
  NotAllowedError: 'blocked',
  SecurityError: 'blocked',
  PermissionDeniedError: 'blocked',
  NotFoundError: 'missing',
  OverconstrainedError: 'missing',
  NotReadableError: 'busy',
  AbortError: 'busy',
};

const ERROR_TEXTS: Record<MicrophoneErrorKind, string> = {
  blocked: "Microphone access is blocked. Allow it in your computer's privacy settings, then try again.",
  missing: 'No microphone was found. Make sure your microphone is plugged in, then try again.',
  busy: "The microphone couldn't be started. Another app may be using it. Close other apps and try again.",
};

export function microphoneErrorKind(error: unknown): MicrophoneErrorKind | undefined {
  return ERROR_KINDS[errorName(error)];
}

/**
 * Null for an error outside the table, which leaves the words to the caller.
 */
export function microphoneErrorText(error: unknown): string | null {
  const kind = microphoneErrorKind(error);
  return kind ? ERROR_TEXTS[kind] : null;
}

/** Opens the saved microphone or, when that was unplugged, the default one. */
export async function openMicrophoneStream(savedId: string | null, constraints?: MediaTrackConstraints) {
  const open = (audio: MediaStreamConstraints['audio']) =>
    navigator.mediaDevices.getUserMedia({ audio, video: false });
  const openDefault = () => open(constraints ?? true);
  if (isDefaultDeviceId(savedId)) return { stream: await openDefault(), usedDefaultInstead: false };

  try {
    // `exact` makes the browser refuse when the device is gone. A bare id is only a preference,
    // and another microphone could open unnoticed.
    const stream = await open({ ...constraints, deviceId: { exact: savedId } });
    return { stream, usedDefaultInstead: false };
  } catch (error) {
    // A blocked or busy microphone is reported, since silently taking another would hide the
    // cause.
    if (microphoneErrorKind(error) !== 'missing') throw error;
    return { stream: await openDefault(), usedDefaultInstead: true };
  }
}

/**
 * The root mean square, measured against 128 and not 255: bytes of 64 give 50, and 128 or more
 * gives 100. The divisor 1 keeps an empty array at 0.
 */
function soundLevelPercent(bytes: Uint8Array): number {
  const meanSquare = bytes.reduce((sum, byte) => sum + byte * byte, 0) / (bytes.length || 1);
  return Math.round(Math.min(1, Math.sqrt(meanSquare) / 128) * 100);
}

export function createLevelAnalyser(stream: MediaStream) {
  const context = new AudioContext();
  // Closing a closed context rejects, so the check lets this be called more than once.
  const close = () => void (context.state !== 'closed' && context.close());

  try {
    const analyser = new AnalyserNode(context, { fftSize: 256 });
    // An `fftSize` of 256 yields 128 bins. Each reading overwrites this same array.
    const bytes = new Uint8Array(analyser.frequencyBinCount);
    // Connected no further than the analyser, so the microphone is not heard on the speakers.
    context.createMediaStreamSource(stream).connect(analyser);

    return {
      close,
      /** From 0 to 100. */
      readLevel() {
        analyser.getByteFrequencyData(bytes);
        return soundLevelPercent(bytes);
      },
    };
  } catch (error) {
    // The caller has not received `close` yet, so the context must be closed here.
    close();
    throw error;
  }
}

/** The loudest level, from 0 to 100, that the microphone hears in a few seconds. It is always released again. */
export async function measurePeakLevel(
  savedId: string | null,
  { seconds = LISTEN_SECONDS, signal }: { seconds?: number; signal?: AbortSignal } = {},
) {
  const { stream, usedDefaultInstead } = await openMicrophoneStream(savedId);
  let meter: ReturnType<typeof createLevelAnalyser> | undefined;
  let peakLevel = 0;

  try {
    meter = createLevelAnalyser(stream);

    const endsAt = Date.now() + seconds * 1000;
    // The signal is looked at between samples. A measurement that is called off answers the peak
    // so far instead of rejecting, and 0 if it was aborted from the start.
    while (Date.now() < endsAt && !signal?.aborted) {
      await sleep(LEVEL_SAMPLE_MS);
      peakLevel = Math.max(peakLevel, meter.readLevel());
    }
    return { peakLevel, usedDefaultInstead };
  } finally {
    meter?.close();
    stopStream(stream);
  }
}

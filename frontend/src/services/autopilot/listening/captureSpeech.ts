import { stopStream } from '@/services/audio/audioDevices';
import { openMicrophoneStream } from '@/services/audio/microphone';
import { toSpeechSamples } from '@/utils/autopilot/toSpeechSamples';

const CAPTURE_RATE = 48_000;
const BLOCK_FRAMES = 4096;
const CONSTRAINTS: MediaTrackConstraints = {
  echoCancellation: true,
  noiseSuppression: true,
  autoGainControl: true,
  sampleRate: { ideal: CAPTURE_RATE },
};

interface SpeechListener {
  heard(samples: Uint8Array<ArrayBuffer>): void;
  /** The microphone was unplugged, or taken away by the system. */
  lost(): void;
}

/** Listens to the saved microphone until `stop` is called. */
export async function captureSpeech(savedId: string | null, { heard, lost }: SpeechListener) {
  const { stream, usedDefaultInstead } = await openMicrophoneStream(savedId, CONSTRAINTS);

  try {
    const context = new AudioContext({ sampleRate: CAPTURE_RATE });
    const blocks = context.createScriptProcessor(BLOCK_FRAMES, 1, 1);
    blocks.onaudioprocess = ({ inputBuffer }) => heard(toSpeechSamples(inputBuffer.getChannelData(0)));
    // Blocks only come while the node leads somewhere. What it puts out is silence.
    context.createMediaStreamSource(stream).connect(blocks).connect(context.destination);
    for (const track of stream.getTracks()) track.onended = lost;

    const stop = () => {
      blocks.onaudioprocess = null;
      stopStream(stream);
      void context.close();
    };
    return { stop, usedDefaultInstead };
  } catch (error) {
    stopStream(stream);
    throw error;
  }
}

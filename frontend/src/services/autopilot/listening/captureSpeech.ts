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
/** What the panel sees of the voice: how strong it is in each range. */
const ANALYSER: AnalyserOptions = { fftSize: 1024, smoothingTimeConstant: 0.82 };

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
    const source = context.createMediaStreamSource(stream);
    source.connect(blocks).connect(context.destination);
    const analyser = new AnalyserNode(context, ANALYSER);
    source.connect(analyser);
    for (const track of stream.getTracks()) track.onended = lost;

    const stop = () => {
      blocks.onaudioprocess = null;
      stopStream(stream);
      void context.close();
    };
    return { stop, usedDefaultInstead, analyser };
  } catch (error) {
    stopStream(stream);
    throw error;
  }
}

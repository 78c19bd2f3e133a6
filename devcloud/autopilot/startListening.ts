import { createHash, type Hash } from 'node:crypto';
import type { ClientFrame } from '@cloud/autopilot/clientFrames';
import {
  CLOSE_INACTIVITY_SHUTOFF,
  MAX_AUDIO_CHUNK_BYTES,
  MIC_STREAM_PATH,
  RELAY_HEALTH_PATH,
} from '@cloud/autopilot/protocol';
import type { ServiceFrame } from '../frame/ServiceFrame';
import { DetectionSession, type HearingMode } from './DetectionSession';
import { RelaySocket } from './RelaySocket';
import { type SeatKeys, startPhones } from './startPhones';

/** One connection of a computer's microphone, which is a session. */
interface MicStream {
  computer: RelaySocket;
  audioChunks: number;
  /** Of all the sound so far, in the order in which it came. */
  soundHash: Hash;
  detection: DetectionSession | null;
}

/** The relay that listens to a service. It hears no sound: what a test or a person types stands for it. */
export function startListening(cloud: ServiceFrame, seats: SeatKeys) {
  const streams: MicStream[] = [];
  const findOpen = () => streams.findLast(({ computer, detection }) => computer.isOpen && detection);

  cloud.route(`GET ${RELAY_HEALTH_PATH}`, () => ({ json: { ok: true } }));

  cloud.socket(MIC_STREAM_PATH, (socket, request) => {
    const computer = new RelaySocket(cloud, socket, request, {
      receive: (frame) => receive(stream, frame),
      hearSound: (bytes) => hearSound(stream, bytes),
    });
    const stream: MicStream = { computer, audioChunks: 0, soundHash: createHash('sha256'), detection: null };
    streams.push(stream);
  });

  /** At the seat that was opened last. */
  function say(speech: string, mode?: HearingMode): void {
    const stream = findOpen();
    if (!stream?.detection) throw new Error('Nobody listens');
    stream.detection.hear(speech, mode);
  }

  cloud.props.push({
    name: 'The preacher',
    about: 'Whatever you type is heard by the AutoPilot that listens: a verse, or a line of a song.',
    text: { label: 'Says', lines: 2 },
    status: () => (findOpen() ? 'The relay listens' : 'Nobody listens'),
    actions: (): Record<string, typeof say> => (findOpen() ? { Say: (speech) => say(speech) } : {}),
  });

  return {
    /** All so far. */
    streams,
    say,
    /** Has every session's operator say that AutoPilot is still in use. */
    askIfInUse(graceMs: number): void {
      for (const { computer } of streams)
        if (computer.isOpen) computer.emit('confirm_alive', { promptId: 'in-use', graceMs });
    },
    /** Ends the sessions that nobody uses any more. */
    shutOff(): void {
      for (const { computer } of streams)
        if (computer.isOpen) computer.socket.close(CLOSE_INACTIVITY_SHUTOFF);
    },
    phones: startPhones(cloud, seats),
  };
}

function receive(stream: MicStream, frame: ClientFrame): void {
  const { computer } = stream;
  if (frame.type === 'session_start') {
    const { hashKey = '' } = frame;
    stream.detection = new DetectionSession(
      (type, sent) => computer.emit(type, sent),
      () => hashKey,
    );
    if (frame.caps.follower) computer.emit('follower_context_needed', { reason: 'session_start' });
    if (frame.caps.liveItem) computer.emit('live_item_needed', {});
  }
  if (stream.detection) stream.detection.receive(frame);
  else computer.emit('error', { message: `${frame.type} before session_start` });
}

function hearSound(stream: MicStream, bytes: Buffer): void {
  const { length } = bytes;
  const isSamples = length > 0 && length % 2 === 0 && length <= MAX_AUDIO_CHUNK_BYTES;
  if (!isSamples || !stream.detection) {
    stream.computer.emit('error', { message: 'That is no sound' });
    return;
  }
  stream.audioChunks += 1;
  stream.soundHash.update(bytes);
}

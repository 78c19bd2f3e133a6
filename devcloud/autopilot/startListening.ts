import { type ClientFrame, clientFrameSchema } from '@cloud/autopilot/clientFrames';
import {
  CLOSE_INACTIVITY_SHUTOFF,
  MAX_AUDIO_CHUNK_BYTES,
  MIC_STREAM_PATH,
  RELAY_HEALTH_PATH,
} from '@cloud/autopilot/protocol';
import type { WebSocket } from 'ws';
import { Refusal } from '../frame/answers';
import type { CloudRequest } from '../frame/CloudRequest';
import type { ServiceFrame } from '../frame/ServiceFrame';
import { DetectionSession, type Emit, type HearingMode } from './DetectionSession';

/** One computer's microphone, as the relay has it. */
interface MicStream {
  seatId: string;
  socket: WebSocket;
  /** Everything that the program has sent, but the sound. */
  frames: ClientFrame[];
  audioChunks: number;
  detection: DetectionSession | null;
}

const KEEPALIVE_MS = 10_000;
const SURE: HearingMode = { confidence: 0.95, asksFirst: false };

/** The relay that listens to a service. It hears no sound: what a test or a person types stands for it. */
export function startListening(cloud: ServiceFrame) {
  const streams: MicStream[] = [];
  const open = () => streams.filter(({ socket }) => socket.readyState === socket.OPEN);

  cloud.route(`GET ${RELAY_HEALTH_PATH}`, () => ({ json: { ok: true } }));

  cloud.socket(MIC_STREAM_PATH, (socket, request) => {
    const stream: MicStream = {
      seatId: findSeat(cloud, request),
      socket,
      frames: [],
      audioChunks: 0,
      detection: null,
    };
    streams.push(stream);
    keepAlive(socket);

    socket.on('message', (data: Buffer, isBinary) => {
      if (isBinary) return hearSound(stream, data);

      const frame = readFrame(socket, data);
      if (frame) receive(stream, frame);
    });
  });

  function say(seatId: string, speech: string, mode: Partial<HearingMode> = {}): void {
    const stream = open().findLast((stream) => stream.seatId === seatId && stream.detection);
    if (!stream?.detection) throw new Error(`Nobody listens at ${seatId}`);
    stream.detection.hear(speech, { ...SURE, ...mode });
  }

  cloud.props.push({
    name: 'The preacher',
    about: 'Whatever you type is heard by the AutoPilot that listens: a verse, or a line of a song.',
    text: { label: 'Says', lines: 2 },
    status: () => (open().length > 0 ? 'The relay listens' : 'Nobody listens'),
    actions(): Record<string, (speech: string) => void> {
      const seatId = open().at(-1)?.seatId;
      return seatId ? { Say: (speech) => say(seatId, speech) } : {};
    },
  });

  return {
    /** All connections so far, each of which is a session. */
    streams,
    say,
    /** Ends the sessions that nobody uses any more. */
    shutOff(): void {
      for (const { socket } of open()) socket.close(CLOSE_INACTIVITY_SHUTOFF);
    },
  };
}

function findSeat(cloud: ServiceFrame, request: CloudRequest): string {
  const { searchParams } = request.url;
  const { teamId } = request.member(searchParams.get('team_id') ?? '');
  const seatId = searchParams.get('seat_id') ?? '';
  if (!cloud.state.documents.find(`teams/${teamId}/seats/${seatId}`)) throw new Refusal(404, 'NO_SUCH_SEAT');
  return seatId;
}

function emitTo(socket: WebSocket): Emit {
  return (type, frame) => socket.send(JSON.stringify({ type, ...frame }));
}

function keepAlive(socket: WebSocket): void {
  const timer = setInterval(() => socket.send('{"type":"keepalive"}'), KEEPALIVE_MS);
  socket.on('close', () => clearInterval(timer));
}

function readFrame(socket: WebSocket, data: Buffer): ClientFrame | null {
  const frame = clientFrameSchema.safeParse(JSON.parse(data.toString()));
  if (frame.success) return frame.data;

  emitTo(socket)('status', {
    status: 'error',
    message: `Unknown or malformed frame: ${frame.error.message}`,
  });
  return null;
}

function receive(stream: MicStream, frame: ClientFrame): void {
  const emit = emitTo(stream.socket);
  stream.frames.push(frame);

  if (frame.type === 'session_start') {
    stream.detection = new DetectionSession(emit, frame.hashKey ?? '');
    if (frame.caps.follower) emit('follower_context_needed', { reason: 'session_start' });
    if (frame.caps.liveItem) emit('live_item_needed', {});
  }
  if (stream.detection) stream.detection.receive(frame);
  else emit('error', { message: `${frame.type} before session_start` });
}

function hearSound(stream: MicStream, { length }: Buffer): void {
  const isSamples = length > 0 && length % 2 === 0 && length <= MAX_AUDIO_CHUNK_BYTES;
  if (isSamples && stream.detection) stream.audioChunks += 1;
  else emitTo(stream.socket)('error', { message: 'That is no sound' });
}

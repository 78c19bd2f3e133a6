/*
 * Wraps one WebSocket of the program and ties it to a team and a seat. The constructor settles
 * both from the address, then starts the keepalive and the message handler. Text is checked
 * against the schema, recorded in `frames` and given to the caller's listener, while answers go
 * back through `emit`.
 */
import { type ClientFrame, clientFrameSchema } from '@cloud/autopilot/clientFrames';
import type { ServerFrames, ServerFrameType } from '@cloud/autopilot/serverFrames';
import type { WebSocket } from 'ws';
import { Refusal } from '../frame/answers';
import type { CloudRequest } from '../frame/CloudRequest';
import type { ServiceFrame } from '../frame/ServiceFrame';

const KEEPALIVE_MS = 10_000;

/** One connection of a program, for a seat of whoever has signed in. */
export class RelaySocket {
  readonly teamId: string;
  readonly seatId: string;
  /** Everything that the program has sent, but the sound. */
  readonly frames: ClientFrame[] = [];

  constructor(
    cloud: ServiceFrame,
    readonly socket: WebSocket,
    request: CloudRequest,
    listeners: { receive(frame: ClientFrame): void; hearSound?(bytes: Buffer): void },
  ) {
    const { searchParams } = request.url;
    this.teamId = request.member(searchParams.get('team_id') ?? '').teamId;
    this.seatId = searchParams.get('seat_id') ?? '';
    // The seat must be found before the timer starts and the handlers are attached, so a refused
    // connection leaves no interval running.
    if (!cloud.state.documents.find(`teams/${this.teamId}/seats/${this.seatId}`)) {
      throw new Refusal(404, 'NO_SUCH_SEAT');
    }

    const keepalive = setInterval(() => socket.send('{"type":"keepalive"}'), KEEPALIVE_MS);
    socket.on('close', () => clearInterval(keepalive));
    socket.on('message', (data: Buffer, isBinary) => {
      if (isBinary && listeners.hearSound) return listeners.hearSound(data);

      const frame = this.read(data);
      if (!frame) return;
      // Recorded before the listener runs, so a listener that looks at `frames` finds the current
      // frame last.
      this.frames.push(frame);
      listeners.receive(frame);
    });
  }

  get isOpen(): boolean {
    return this.socket.readyState === this.socket.OPEN;
  }

  /** `envelope` is what the relay adds to a frame that it passes on. */
  emit<Type extends ServerFrameType>(type: Type, frame: ServerFrames[Type], envelope?: object): void {
    // A closed socket drops the frame silently, so callers may emit to old connections. The
    // envelope is spread last and wins over a field of the same name.
    if (this.isOpen) this.socket.send(JSON.stringify({ type, ...frame, ...envelope }));
  }

  private read(data: Buffer): ClientFrame | null {
    const frame = clientFrameSchema.safeParse(JSON.parse(data.toString()));
    if (frame.success) return frame.data;

    this.emit('status', { status: 'error', message: `Unknown or malformed frame: ${frame.error.message}` });
    return null;
  }
}

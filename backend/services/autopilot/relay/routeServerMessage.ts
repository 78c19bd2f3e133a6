import { createLogger } from '@backend/utils/logger';
import {
  type ServerFrames,
  type ServerFrameType,
  serverFrameSchemas,
  UNUSED_SERVER_FRAMES,
} from '@cloud/autopilot/serverFrames';

/** What to do with each kind of frame. A frame that nobody takes is dropped. */
export type FrameSink = { [Type in ServerFrameType]?: (frame: ServerFrames[Type]) => void };

const log = createLogger('RelayFrames');

/** Hands one frame to each sink in turn. One that is unknown or malformed costs only itself. */
export function routeServerMessage(message: Record<string, unknown>, ...sinks: FrameSink[]): void {
  const { type } = message;
  if (isKnown(type)) route(type, message, sinks);
  else if (typeof type !== 'string' || !UNUSED_SERVER_FRAMES.includes(type)) {
    log.once(`unknown:${type}`, 'info', 'Ignoring unknown server message type', { type: String(type) });
  }
}

function route<Type extends ServerFrameType>(type: Type, message: unknown, sinks: FrameSink[]): void {
  const frame = serverFrameSchemas[type].safeParse(message);
  if (!frame.success) {
    const fields = frame.error.issues.map(({ path }) => path.join('.'));
    log.once(`malformed:${type}`, 'warn', 'Dropping malformed server messages', { type, fields });
    return;
  }
  for (const sink of sinks) sink[type]?.(frame.data);
}

function isKnown(type: unknown): type is ServerFrameType {
  return typeof type === 'string' && Object.hasOwn(serverFrameSchemas, type);
}

/*
 * Checks frames that arrive as text and encodes those that leave. Incoming text goes through JSON
 * parsing, the version check and the full schema, in that order. A frame that fails the schema is
 * tried once more as a command of unknown kind, so that the refusal can name the command's id.
 */
import { z } from 'zod';
import { parseJsonRecord } from '../utils/parseJsonRecord';
import {
  actionSchema,
  type ClientFrame,
  type CommandId,
  clientFrameSchema,
  commandIdSchema,
  MAX_SERVER_FRAME_LENGTH,
  PROTOCOL_VERSION,
  type ServerFrame,
  serverFrameSchema,
} from './protocol';

export type FrameRejection =
  | { ok: false; reason: 'malformed' }
  | { ok: false; reason: 'unsupportedVersion'; isNewer: boolean }
  | { ok: false; reason: 'unknownAction'; commandId: CommandId };

/**
 * One option may hold several kinds, such as `clearLayer` and `showLayer`, so their values are
 * flattened.
 */
const ACTION_KINDS = new Set<string>(actionSchema.options.flatMap(({ shape }) => [...shape.kind.values]));

/**
 * A known kind with bad fields, such as `goToSlide` without a number, fails here and so stays
 * `malformed`.
 */
const unknownCommandSchema = z.object({
  type: z.literal('command'),
  id: commandIdSchema,
  action: z.object({ kind: z.string().refine((kind) => !ACTION_KINDS.has(kind)) }),
});

export function parseClientFrame(text: string): { ok: true; frame: ClientFrame } | FrameRejection {
  const record = parseJsonRecord(text);
  if (!record) return { ok: false, reason: 'malformed' };

  // Comes before the schema, which would report another version as merely malformed.
  if (record.v !== PROTOCOL_VERSION) {
    // A version that is missing or not a number counts as not newer.
    const isNewer = typeof record.v === 'number' && record.v > PROTOCOL_VERSION;
    return { ok: false, reason: 'unsupportedVersion', isNewer };
  }

  const frame = clientFrameSchema.safeParse(record).data;
  if (frame) return { ok: true, frame };

  const command = unknownCommandSchema.safeParse(record).data;
  return command
    ? { ok: false, reason: 'unknownAction', commandId: command.id }
    : { ok: false, reason: 'malformed' };
}

/** Throws for a frame that is larger than controllers are told to expect. */
export function encodeServerFrame(frame: ServerFrame): string {
  const text = JSON.stringify(frame);
  if (text.length > MAX_SERVER_FRAME_LENGTH) throw new RangeError('The frame is too large');

  return text;
}

export function checkServerFrame(value: unknown): { ok: true; frame: ServerFrame } | { ok: false } {
  const frame = serverFrameSchema.safeParse(value).data;
  return frame ? { ok: true, frame } : { ok: false };
}

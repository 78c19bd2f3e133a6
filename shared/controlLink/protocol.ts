/*
 * Defines both directions of the control link as Zod schemas and infers the frame types from them,
 * so a change to a schema changes its type too. One helper gives each frame the protocol version
 * and a literal `type`, by which readers tell frames apart. Actions and results are unions of
 * their own, told apart by `kind` and nested in the command and result frames.
 */
import { z } from 'zod';
import { LAYER_TYPES } from '../frames/layerType';
import { OUTPUT_ROLES } from '../frames/outputRole';

// What controllers rely on. A change here is a change to docs/control-link.md.

export const PROTOCOL_VERSION = 1;
export const APP_NAME = 'Orvane';
/**
 * This readonly tuple fits the welcome frame because `features` is readonly in its schema as well.
 */
export const WELCOME_FEATURES = ['goToItemPresent', 'layers'] as const;
export const CLIENT_KINDS = ['streamdeck', 'companion', 'other'] as const;

/** Below the ranges from which operating systems hand out ports of their own. */
export const PORT_CANDIDATES = [21790, 21791, 21792, 21793, 21794] as const;

export const MAX_CLIENT_FRAME_BYTES = 4096;
/**
 * The encoder compares this with the string's length, which counts UTF-16 units, so a frame with
 * non-ASCII text may take more than 262,144 bytes.
 */
export const MAX_SERVER_FRAME_LENGTH = 256 * 1024;

const shortText = z.string().min(1).max(128);
/**
 * Items and slides count from 1, so 0 is refused.
 */
const position = z.int().min(1);

/**
 * The generics keep each literal type name, without which the unions could not be narrowed by
 * `type`. The shape is spread last, so a field called `v` or `type` in it would replace the common
 * one.
 */
const frame = <Type extends string, Shape extends z.ZodRawShape>(type: Type, shape: Shape) =>
  z.object({ v: z.literal(PROTOCOL_VERSION), type: z.literal(type), ...shape });

/**
 * Nothing is converted: an id of 7 stays the number 7 and does not become the text "7".
 */
export const commandIdSchema = z.union([shortText, z.int()]);

/**
 * The codec reads `shape.kind.values` of each option, so an option must be an object with a
 * literal `kind`. Item and slide numbers may be any integer here: 0 passes, 1.5 does not. A
 * malformed `present` turns into false instead of failing the whole action.
 */
export const actionSchema = z.discriminatedUnion('kind', [
  z.object({ kind: z.literal('navigate'), direction: z.enum(['first', 'last', 'next', 'previous']) }),
  z.object({ kind: z.literal('navigateItem'), direction: z.enum(['next', 'previous']) }),
  z.object({ kind: z.literal('jumpToSection'), section: shortText }),
  z.object({ kind: z.literal('goToItem'), number: z.int(), present: z.boolean().optional().catch(false) }),
  z.object({ kind: z.literal('goToSlide'), number: z.int() }),
  z.object({
    kind: z.literal(['clearLayer', 'showLayer']),
    layer: z.enum(LAYER_TYPES),
    screen: z.enum(OUTPUT_ROLES).optional(),
  }),
  z.object({ kind: z.literal(['clearText', 'clearAll', 'showAll']) }),
]);

const clientSchema = z.object({ name: shortText, kind: z.enum(CLIENT_KINDS) });

export const clientFrameSchema = z.discriminatedUnion('type', [
  frame('hello', { client: clientSchema }),
  frame('pair', { code: z.string() }),
  frame('auth', { clientId: shortText, proof: z.string() }),
  frame('command', { id: commandIdSchema, action: actionSchema }),
]);

const resultSchema = z.discriminatedUnion('kind', [
  z.object({ kind: z.literal(['done', 'notReady', 'unknownAction', 'busy', 'failed']) }),
  z.object({
    kind: z.literal('nothingToDo'),
    reason: z.enum([
      'noCurrentItem',
      'itemOutOfRange',
      'slideOutOfRange',
      'sectionNotFound',
      'presentFailed',
    ]),
  }),
]);

const itemKindSchema = z.enum(['song', 'scripture', 'media', 'slide', 'mixed']);

/**
 * Absent values are null, not left out: a frame without the key `pendingItemNumber` fails.
 */
const showSchema = z.object({
  live: z
    .object({
      itemNumber: position,
      itemTitle: z.string(),
      itemKind: itemKindSchema,
      section: z.string().nullable(),
      slideNumber: position,
      slideCount: position,
    })
    .nullable(),
  sections: z.array(z.string()),
  items: z.array(z.object({ number: position, title: z.string(), kind: itemKindSchema })),
  pendingItemNumber: position.nullable(),
  screens: z.array(z.object({ screen: z.enum(OUTPUT_ROLES), hiddenLayers: z.array(z.enum(LAYER_TYPES)) })),
  autopilot: z.enum(['unavailable', 'idle', 'listening']),
});

const authFailureSchema = z.enum([
  'badCode',
  'tooManyTries',
  'deviceLimit',
  'pairingClosed',
  'removed',
  'badProof',
]);

const byeReasonSchema = z.enum(['updateNeeded', 'turnedOff', 'removed', 'appQuitting']);

/**
 * A plain union, since two frames share the type `state`, and a union discriminated by `type`
 * refuses duplicates. Those two differ in `ready`, and only the true one carries the show.
 */
export const serverFrameSchema = z.union([
  frame('state', { ready: z.literal(true), ...showSchema.shape }),
  frame('state', { ready: z.literal(false) }),
  frame('result', { id: commandIdSchema, result: resultSchema }),
  frame('welcome', {
    app: z.object({ name: z.string(), version: z.string() }),
    protocol: z.object({ min: z.int(), max: z.int() }),
    nonce: z.string(),
    paired: z.boolean(),
    features: z.array(z.string()).readonly(),
  }),
  frame('paired', { clientId: z.string(), token: z.string() }),
  frame('authOk', {}),
  frame('authFailed', { reason: authFailureSchema }),
  frame('bye', { reason: byeReasonSchema, side: z.enum(['app', 'client']).optional() }),
]);

export type ControlAction = z.infer<typeof actionSchema>;
export type ControlClient = z.infer<typeof clientSchema>;
export type ControlResult = z.infer<typeof resultSchema>;
export type CommandId = z.infer<typeof commandIdSchema>;
export type ClientFrame = z.infer<typeof clientFrameSchema>;
export type ServerFrame = z.infer<typeof serverFrameSchema>;
/**
 * Holds both `state` forms, so check `ready` before reading the show's fields.
 */
export type StateFrame = Extract<ServerFrame, { type: 'state' }>;
export type ShowState = z.infer<typeof showSchema>;
export type AuthFailure = z.infer<typeof authFailureSchema>;
export type ByeReason = z.infer<typeof byeReasonSchema>;

export const STATE_NOT_READY: StateFrame = { v: PROTOCOL_VERSION, type: 'state', ready: false };

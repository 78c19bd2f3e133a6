import { z } from 'zod';

// What the relay sends, by the `type` of the frame. Reading a frame leaves out whatever the relay added on its way. What
// the program only passes on has no form here.

const passedOn = z.unknown().optional();

const ordinal = z.int().positive();
const verse = {
  book: z.string().min(1),
  chapter: ordinal,
  verseStart: ordinal,
  /** The last verse of a range. */
  verseEnd: z.number().nullish(),
  /** The reference, as it is written. */
  displayText: z.string(),
  /** From 0 to 1, like every confidence. */
  confidence: z.number(),
};
const prompt = { promptId: z.string().min(1) };
/** By the clock of the relay's session, from its first sample on. */
const streamTime = { tMs: z.number() };

const schemas = {
  transcript: z.object({
    text: z.string(),
    isFinal: z.boolean(),
    confidence: z.number(),
    /** Whoever turned the speech into words. */
    provider: z.string(),
    words: passedOn,
  }),
  verse: z.object({
    ...verse,
    completeness: passedOn,
    /** A later detection may replace it, with a higher `revisionId`. */
    provisional: z.boolean().optional(),
    revisionId: z.number().optional(),
  }),
  slide_command: z.object({
    action: z.enum(['go_to', 'advance', 'clear']),
    slideKey: z.string().nullish(),
    confidence: z.number(),
    tier: passedOn,
  }),
  status: z.object({ status: z.string(), message: z.string().optional() }),
  verse_list: z.object({
    verses: z.array(
      z.object({ book: z.string().min(1), chapter: ordinal, verse: ordinal, displayText: z.string() }),
    ),
  }),
  /** The relay looks closer when what it hears makes no sense to it. */
  chaos_event: z.object({
    phase: z.string(),
    verdict: z.string().optional(),
    signal: passedOn,
    verse: z.object({ displayText: z.string() }).nullish(),
    verses: z.array(z.object({ displayText: z.string() })).nullish(),
    reasoning: z.string().nullish(),
  }),
  /** The operator is to say whether this verse was meant. Confirmed, it comes again as a `verse`. */
  verse_confirm: z.object({ ...prompt, ...verse, timeoutMs: z.number() }),
  verse_confirm_resolved: z.object({
    ...prompt,
    decision: z
      .enum(['confirm', 'deny', 'denied'])
      .transform((decision) => (decision === 'denied' ? 'deny' : decision)),
    by: z.string().optional(),
  }),
  /** A book was named, and its verse is awaited. */
  book_pending: z.object({
    pendingId: z.string(),
    book: z.string(),
    chapter: z.number().nullish(),
    timeoutMs: z.number(),
  }),
  book_pending_resolved: z.object({ pendingId: z.string(), reason: z.string() }),
  /** Without an answer within `graceMs`, the session ends. */
  confirm_alive: z.object({ ...prompt, graceMs: z.number() }),
  session_shutoff: z.object({ reason: z.string() }),
  ears_frame: z.object({
    ...streamTime,
    singing: passedOn,
    energyDb: passedOn,
    bpm: passedOn,
    bpmConfidence: passedOn,
  }),
  follower_command: z.object({
    kind: z.enum(['present_item', 'present_slide']),
    songId: z.string().nullish(),
    slideKey: z.string().nullish(),
    itemIdx: z.number().nullish(),
    reason: z.string().optional(),
    confidence: z.number(),
    ...streamTime,
    contextEpoch: z.number(),
  }),
  follower_state: z.object({
    mode: z.enum(['QUIET', 'MUSIC', 'SPEECH']),
    /** Within the uploaded plan. */
    committedItem: z.number().nullable(),
    trackerIdx: z.number().nullish(),
    singing: passedOn,
    /** One entry for each item of the plan, when the state of any has changed. */
    ledger: z
      .object({
        items: z.array(
          z.object({ state: z.enum(['PENDING', 'ACTIVE', 'DONE', 'PARTIAL']), timeInS: z.number() }),
        ),
      })
      .optional(),
    contextEpoch: z.number(),
    manualHold: z.preprocess((value) => value === true, z.boolean()),
  }),
  follower_context_needed: z.object({ reason: z.string().catch('') }),
  live_item_needed: z.object({}),
  /** An error of the relay itself. */
  error: z.object({ message: z.string().optional().catch(undefined) }),
  /** At the seat's events: the last phone has hung up. */
  source_left: z.object({}),
};

export type ServerFrames = { [Type in keyof typeof schemas]: z.output<(typeof schemas)[Type]> };
export type ServerFrameType = keyof ServerFrames;

export const serverFrameSchemas: { [Type in ServerFrameType]: z.ZodType<ServerFrames[Type]> } = schemas;

/** Known, and of no use to the program. */
export const UNUSED_SERVER_FRAMES: readonly string[] = ['keepalive', 'verse_aired', 'llm_usage', 'debug'];

import { z } from 'zod';
import {
  codedHintSchema,
  codedSlideSchema,
  followerContextBodySchema,
  plainHintSchema,
  plainSlideSchema,
} from './context';

// What the program sends. Frames of the song follower and of the live item wait until the relay has asked for them on
// that socket: an older relay takes a frame that it does not know for a failure of the microphone.

const promptId = z.string().min(1);
const answeredHere = z.literal('desktop');

const context = {
  slides: z.array(z.union([codedSlideSchema, plainSlideSchema])),
  hints: z.array(z.union([codedHintSchema, plainHintSchema])),
};

export const followerManualSchema = z.object({
  itemIdx: z.int().nullable(),
  songId: z.string().nullable(),
  /** Within the song's deck. */
  slideIdx: z.int().nullable(),
  /** By the page's clock. */
  tMs: z.number(),
});
export type FollowerManual = z.infer<typeof followerManualSchema>;

export const liveItemKindSchema = z.enum(['song', 'other']);
export type LiveItemKind = z.infer<typeof liveItemKindSchema>;

export const clientFrameSchema = z.discriminatedUnion('type', [
  /** The first frame of every connection, each of which is a new session for the relay. */
  z.object({
    type: z.literal('session_start'),
    hashKey: z.string().optional(),
    hashKeyId: z.string().optional(),
    hashFormatVersion: z.number().optional(),
    ...context,
    caps: z.object({ shutoffClose: z.boolean(), follower: z.boolean(), liveItem: z.boolean() }),
    /** How long the microphone had been on before, since the operator last said that it should be. */
    onTimeElapsedMs: z.number(),
  }),
  z.object({
    type: z.literal('update_context'),
    hashKeyId: z.string().optional(),
    hashFormatVersion: z.number().optional(),
    ...context,
  }),
  z.object({ type: z.literal('session_end') }),
  z.object({ type: z.literal('keepalive'), ts: z.number().optional() }),
  /** The operator opened a chapter or a verse, from which "the next verse" then counts. */
  z.object({
    type: z.literal('nav'),
    book: z.string(),
    chapter: z.number(),
    verse: z.int().optional(),
  }),
  z.object({ type: z.literal('session_alive_ack'), promptId, by: answeredHere }),
  z.object({
    type: z.literal('verse_confirm_resolve'),
    promptId,
    decision: z.enum(['confirm', 'deny']),
    by: answeredHere,
  }),
  followerContextBodySchema.extend({
    type: z.literal('follower_context'),
    followerFormatVersion: z.number(),
  }),
  followerManualSchema.extend({ type: z.literal('follower_manual') }),
  z.object({ type: z.literal('follower_stop') }),
  /** During a song, the relay records silence. */
  z.object({ type: z.literal('live_item'), kind: liveItemKindSchema }),
  /** Only at `SEAT_EVENTS_PATH`, as is the next. */
  z.object({ type: z.literal('auth_refresh'), token: z.string().min(1) }),
  /** Turns the phone's microphone off. */
  z.object({ type: z.literal('mic_stop'), by: answeredHere }),
]);

export type ClientFrame = z.infer<typeof clientFrameSchema>;

import { z } from 'zod';

const text = z.string().min(1);
const count = z.int().nonnegative();

/**
 * What the song follower did, kept to find out later why it did. Every key is named here and any other refuses the
 * event, so no lyric can reach the file.
 */
export const followerEventSchema = z.discriminatedUnion('type', [
  z.object({
    type: z.literal('item_commit'),
    payload: z.strictObject({ itemIndex: z.int().nullable(), itemId: text.nullable(), mode: text }),
  }),
  z.object({
    type: z.literal('slide_present'),
    payload: z.strictObject({
      slideId: text,
      navigationKey: text,
      reason: text,
      trigger: text.optional(),
    }),
  }),
  z.object({
    type: z.literal('item_present'),
    payload: z.strictObject({ itemId: text, navigationKey: text, reason: text }),
  }),
  z.object({ type: z.literal('manual'), payload: z.strictObject({ navigationKey: text }) }),
  z.object({ type: z.literal('mode'), payload: z.strictObject({ mode: text }) }),
  z.object({
    type: z.literal('signal'),
    payload: z.strictObject({
      singing: z.boolean(),
      /** How long the stretch that just ended lasted. */
      sinceMs: z.number().nonnegative(),
      ticks: count,
      /** The ticks of that stretch that placed a word on a slide. */
      obsTicks: count,
      trackerIdx: count,
      /** How far the recognised words trail the sound. */
      lagS: z.number(),
    }),
  }),
]);

export type FollowerEvent = z.infer<typeof followerEventSchema>;

export type FollowerEventRow = FollowerEvent & { id: number; wallMs: number };

import { z } from 'zod';

// What the relay knows of a service, so that it can tell which slide or song is being spoken or sung. Words leave the
// computer only as keyed codes: the relay codes what it hears with the same key, and compares.

const codes = z.array(z.string());

const slidePlace = {
  /** By which a `slide_command` names the slide. */
  key: z.string(),
  slideId: z.string(),
  kind: z.string(),
  position: z.number(),
  /** The Bible passage that the slide shows. Never coded. */
  verseRef: z.string().nullable(),
};

export const codedSlideSchema = z.strictObject({
  ...slidePlace,
  wordCodes: codes,
  keywordCodes: codes,
  anchorCodes: codes.nullable(),
  wordCount: z.int(),
});
export const codedHintSchema = z.strictObject({ ref: z.string(), fingerprintCode: z.string().nullable() });

export const plainSlideSchema = z.object({ ...slidePlace, text: z.string() });
/** A verse that is likely to be read. */
export const plainHintSchema = z.object({ ref: z.string(), text: z.string().min(10) });

export type PlainSlide = z.infer<typeof plainSlideSchema>;
export type PlainHint = z.infer<typeof plainHintSchema>;
export type CodedSlide = z.infer<typeof codedSlideSchema>;
export type CodedHint = z.infer<typeof codedHintSchema>;

/** A song, or a passage or speech, in the order of the service. */
const followerItem = {
  idx: z.int().nonnegative(),
  kind: z.enum(['song', 'speech']),
  songId: z.string().nullable(),
  /** How many seconds it should take. */
  expectedS: z.number().nonnegative(),
};
const deckSlide = {
  slideKey: z.string(),
  /** Slides that repeat each other have blocks of their own. */
  blockId: z.int().nonnegative(),
};

export const plainFollowerContextSchema = z.object({
  /** `trigrams` are all runs of three words of a song, joined by blanks. */
  items: z.array(z.object({ ...followerItem, trigrams: z.array(z.string()).optional() })),
  decks: z.array(
    z.object({ songId: z.string(), slides: z.array(z.object({ ...deckSlide, text: z.string() })) }),
  ),
});

const codedFollowerContextSchema = z.object({
  hashKeyId: z.string().min(1),
  hashFormatVersion: z.number(),
  items: z.array(z.strictObject({ ...followerItem, trigramCodes: codes.optional() })),
  decks: z.array(
    z.strictObject({
      songId: z.string(),
      slides: z.array(z.strictObject({ ...deckSlide, wordCodes: codes })),
    }),
  ),
  /** The codes of the words that are too common to tell one line from another. */
  stopCodes: codes,
});

export const followerContextBodySchema = codedFollowerContextSchema.extend({
  /** How far each item has come, in the order of `items`. */
  snapshot: z.object({ states: z.array(z.enum(['PENDING', 'ACTIVE', 'DONE', 'PARTIAL'])) }),
  /** The song slide that is on the screens, where the follower takes its place. */
  seat: z.object({ itemIdx: z.int(), slideIdx: z.int().nullable() }).nullable(),
  /** Raised with each upload. The follower's frames say which one they go by. */
  contextEpoch: z.int(),
});

export type PlainFollowerContext = z.infer<typeof plainFollowerContextSchema>;
export type CodedFollowerContext = z.infer<typeof codedFollowerContextSchema>;
export type FollowerContextBody = z.infer<typeof followerContextBodySchema>;

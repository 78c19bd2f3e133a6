import { z } from 'zod';

// The smart-features service cuts songs into slides without ever seeing a word of them: it is told of each line how long
// it is, how it ends and which lines it repeats.

const count = z.int().nonnegative();

/** A stanza of any other kind is sent without one. */
export const WIRE_SECTION_TYPES = [
  'verse',
  'chorus',
  'pre-chorus',
  'bridge',
  'intro',
  'tag',
  'ending',
] as const;

const section = { section: z.enum(WIRE_SECTION_TYPES).optional(), sectionNumber: count.optional() };

const lineFeaturesSchema = z.object({
  syllables: count,
  chars: count,
  words: count,
  endsSentence: z.boolean(),
  /** On a comma or the like. */
  endsSoft: z.boolean(),
  /** On a word such as "the", which needs the next line. */
  endsOnFunctionWord: z.boolean(),
  startsContinuation: z.boolean(),
  /** With "and", "but" or the like. */
  startsCoordination: z.boolean(),
  /** Lines that read the same share one. */
  classId: count,
});

/** A blank slide is a stanza without lines. */
const stanzaFeaturesSchema = z
  .object({
    lines: z.array(lineFeaturesSchema),
    /** How well each line rhymes with the next, from 0 to 1. */
    rhymeWithNext: z.array(z.number().min(0).max(1)),
    /** How many words each line and the next begin with alike. */
    sharedLeadingWords: z.array(count),
    ...section,
  })
  .refine(
    ({ lines, rhymeWithNext, sharedLeadingWords }) =>
      [rhymeWithNext, sharedLeadingWords].every(({ length }) => length === Math.max(0, lines.length - 1)),
    'One entry for each pair of neighbouring lines',
  );

const splitFeaturesSchema = z.object({
  stanzas: z.array(stanzaFeaturesSchema),
  maxLinesPerSlide: z.int().positive(),
});

/** `POST /split-from-features` */
export const splitRequestSchema = z.object({ features: splitFeaturesSchema });

/** A slide shows a stanza's lines from `lineStart` up to `lineEnd`. */
const slidePositionSchema = z.object({
  stanza: count,
  lineStart: count,
  lineEnd: count,
  blank: z.boolean().optional(),
  ...section,
  /** Tells the parts of one stanza apart that belong to different sections. */
  mapSection: z.union([z.string(), z.number()]).optional(),
});
export const splitReplySchema = z.object({ slides: z.array(slidePositionSchema) });

export type StanzaFeatures = z.infer<typeof stanzaFeaturesSchema>;
export type SplitFeatures = z.infer<typeof splitFeaturesSchema>;
export type SlidePosition = z.infer<typeof slidePositionSchema>;

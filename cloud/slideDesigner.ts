import { z } from 'zod';

// The smart-features service makes slides of a preacher's notes. Verses come as references, to be filled from the Bible.

export const MAX_SERMON_NOTES = 100_000;

/** What a piece of text on a deck's slide can be. */
export const TEXT_ELEMENT_TYPES = [
  'title',
  'subtitle',
  'scripture',
  'main_point',
  'sub_point',
  'sub_sub_point',
  'story',
  'lesson',
  'definition',
  'takeaway',
  'quote',
  'target',
  'body',
] as const;

/** `POST /design-slides` */
export const designRequestSchema = z.object({
  sermonNotes: z.string().max(MAX_SERMON_NOTES),
  /** The model that the publisher prefers. */
  requestedModel: z.string().optional(),
  /** The caller can keep a slide that is not meant for the screen. */
  supportsMutedSlides: z.literal(true).optional(),
});

const elementSchema = z.object({
  type: z.enum(TEXT_ELEMENT_TYPES),
  text: z.string(),
  reference: z.string().optional(),
  author: z.string().optional(),
  point_number: z.number().optional(),
  term: z.string().optional(),
  /** The verse's words are left for the program to look up. */
  needs_lookup: z.boolean().optional(),
  preferred_translation: z.string().optional(),
});

const slideSchema = z.object({
  elements: z.array(elementSchema),
  word_count: z.number().optional(),
  suggested_duration: z.number().optional(),
  primary_type: z.string().optional(),
  section_title: z.string().optional(),
  muted: z.boolean().optional(),
  muted_reason: z.string().optional(),
});

export const designReplySchema = z.union([
  z.object({
    success: z.literal(true),
    /** A warning. */
    error: z.string().optional(),
    group_title: z.string().optional(),
    slides: z.array(slideSchema),
  }),
  z.object({ success: z.literal(false), error: z.string().optional() }),
]);

export type DesignRequest = z.infer<typeof designRequestSchema>;
export type DesignedElement = z.infer<typeof elementSchema>;
export type DesignedSlide = z.infer<typeof slideSchema>;
export type DesignReply = z.infer<typeof designReplySchema>;

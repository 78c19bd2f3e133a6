import { z } from 'zod';

export const noPostsNoticeSchema = z.object({
  recordId: z.string(),
  serviceId: z.string(),
  /** The church's day, or empty. */
  dayKey: z.string(),
  reason: z.string(),
  sentence: z.string(),
  /** The posts can be made by hand from the list of earlier services. */
  canMakeNow: z.boolean(),
  expiresAt: z.number(),
  /** Whether the operator has heard of it. */
  told: z.boolean(),
});

/** Why a service that is over got no posts. */
export type NoPostsNotice = z.infer<typeof noPostsNoticeSchema>;

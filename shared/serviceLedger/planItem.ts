import { z } from 'zod';

const STATES = ['PENDING', 'ACTIVE', 'DONE', 'PARTIAL'] as const;
const SETTERS = ['user', 'follower', 'auto'] as const;

const wallTime = z.number().nullable();

/** How far one song or Bible passage of the service has come. */
export const planItemRowSchema = z.object({
  /** The group, or the slide that stands by itself. */
  itemId: z.string().min(1),
  groupId: z.string().nullable(),
  /** The section that a song begins in. */
  sectionScope: z.string().nullable(),
  state: z.enum(STATES),
  /** Whoever set the state: the operator, the song follower, or the page by what was shown. */
  setBy: z.enum(SETTERS).optional(),
  firstActiveWallMs: wallTime,
  lastActiveWallMs: wallTime,
  /** How much of it was heard, from 0 to 1. */
  coverage: z.number().min(0).max(1).nullable(),
  /** The slides that have been on the screens, in the order in which they first were. */
  airedChildIds: z.array(z.string().min(1)).optional(),
});

export type PlanItemRow = z.infer<typeof planItemRowSchema>;
export type PlanItemState = PlanItemRow['state'];

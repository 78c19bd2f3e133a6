import { z } from 'zod';

/** `POST` by a member of the church. */
export const ACTIVITY_PATH = '/api/activity/events';

const activityEventSchema = z.object({
  event_type: z.string(),
  /** "mobile" for what a phone's microphone heard. */
  source: z.enum(['desktop', 'mobile']),
  metadata: z.record(z.string(), z.unknown()),
  client_timestamp: z.iso.datetime(),
});
export type ActivityEvent = z.infer<typeof activityEventSchema>;

export const activityBatchSchema = z.object({
  team_id: z.string().min(1),
  events: z.array(activityEventSchema).min(1).max(50),
});

import { z } from 'zod';

/** `PATCH /api/teams/{teamId}/recording`: whether the sound of the church's services may be kept. */
export const teamRecordingSchema = z.strictObject({ keep: z.boolean() });

/** `POST /api/teams/{teamId}/consents/recording`: what somebody answered, and to which wording. */
export const recordingConsentSchema = z.strictObject({
  choice: z.enum(['keep', 'dont_keep']),
  promptVersion: z.string().min(1),
  appVersion: z.string().nullable(),
  platform: z.literal('desktop'),
});

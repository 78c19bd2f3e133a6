import { z } from 'zod';

/** `POST`, by anyone and with no sign-in. */
export const TELEMETRY_PATH = '/api/v1/telemetry/events';

const text = z.string();

const telemetryEventSchema = z.strictObject({
  event_id: text.min(1),
  event_name: text,
  /** ISO 8601. */
  timestamp: text,
  /** These three are missing from the news that somebody opted out. */
  session_id: text.nullable(),
  install_id: text.nullable(),
  team_id: text.nullable(),
  user_id: z.null(),
  properties: z.record(text, z.unknown()),
  system: z.strictObject({ app_version: text, os: text, os_version: text, arch: text, locale: text }),
});
export type TelemetryEvent = z.infer<typeof telemetryEventSchema>;

export const telemetryBatchSchema = z.strictObject({ events: z.array(telemetryEventSchema).min(1).max(25) });

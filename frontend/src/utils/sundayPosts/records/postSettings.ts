import { z } from 'zod';
import { createRendererLogger } from '@/utils/logger';
import { parseSundayPostsOptions, type SundayPostsOptions } from './postOptions';
import { malformedReply } from './SundayPostsApiError';

const logger = createRendererLogger('SundayPostsSettings');

const optionalText = z.string().nullable().default(null);

const pastServicesSchema = z.object({
  allowed: z.boolean(),
  allowedAt: optionalText,
  promptVersion: optionalText,
});

const settingsSchema = z.object({
  enabled: z.boolean(),
  /** Those who speak at the services allow it to share their words. */
  speakerConfirmed: z.boolean(),
  enabledAt: optionalText,
  /** All days and times are reckoned in it. */
  timeZone: optionalText,
  updatedAt: optionalText,
  options: z.unknown().optional(),
  pastServices: z.unknown().optional(),
  // Absent is not null here: an older web API sends neither.
  promptVersion: z.string().nullable().optional(),
  pausedAt: z.string().nullable().optional(),
});

/** Whether posts may be made of services that were held before posts were switched on. */
type PastServicesSetting = z.infer<typeof pastServicesSchema>;

export type SundayPostsSettings = Omit<z.infer<typeof settingsSchema>, 'options' | 'pastServices'> & {
  options: SundayPostsOptions;
  pastServices: PastServicesSetting | null;
};

/** Throws at a reply that holds no settings. */
export function parseSundayPostsSettings(reply: unknown): SundayPostsSettings {
  const read = settingsSchema.safeParse(reply);
  if (!read.success) throw malformedReply();

  return {
    ...read.data,
    options: parseSundayPostsOptions(read.data.options),
    pastServices: parsePastServicesSetting(read.data.pastServices),
  };
}

/** An unreadable consent is none. */
function parsePastServicesSetting(value: unknown): PastServicesSetting | null {
  if (value === null || value === undefined) return null;

  const read = pastServicesSchema.safeParse(value);
  if (read.success) return read.data;

  logger.once('past-services-unreadable', 'warn', 'The setting for earlier services is unreadable');
  return null;
}

import { z } from 'zod';

/** The documents whose acceptance an account keeps. */
export const LEGAL_DOCUMENTS = [
  'tos',
  'privacy',
  'mic-disclosure',
  'eula',
  'dpa',
  'cookies',
  'auto-renewal',
] as const;

/** `POST /api/legal/acceptance` */
export const legalAcceptanceRequestSchema = z.strictObject({
  doc: z.enum(LEGAL_DOCUMENTS),
  version: z.string().min(1),
  app_version: z.string().nullable(),
  accepted_at: z.iso.datetime(),
});

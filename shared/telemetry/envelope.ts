import { z } from 'zod';
import type { Diagnostics } from '../bridge/support';

export const CONSENT_STATES = ['pending', 'opted-in', 'opted-out'] as const;
/** Whether usage data and crash reports may leave this computer. */
export type TelemetryConsent = (typeof CONSENT_STATES)[number];

const text = z.string();

/** One event on its way to the publisher. The news that somebody opted out is all that travels without an origin. */
export const telemetryEnvelopeSchema = z.object({
  eventId: text.min(1),
  /** An area and an action joined by dots, such as "slide.added". */
  kind: text,
  v: z.number(),
  timestamp: text,
  installId: text.optional(),
  /** Of one run of the process that sends it. */
  sessionId: text.optional(),
  teamId: text.nullish(),
  app: z.object({ version: text, channel: text }).optional(),
  device: z.object({ os: text, osVersion: text, arch: text, locale: text }).optional(),
  props: z.record(text, z.unknown()),
});
export type TelemetryEnvelope = z.infer<typeof telemetryEnvelopeSchema>;

export function makeTelemetrySessionId(): string {
  return `${Math.floor(Date.now() / 1000)}-${Math.floor(Math.random() * 1e8)}`;
}

export function describeOrigin(
  diagnostics: Pick<Diagnostics, 'appVersion' | 'platform' | 'osVersion' | 'arch' | 'locale'>,
) {
  const { appVersion, platform, osVersion, arch, locale } = diagnostics;
  return {
    app: { version: appVersion, channel: 'stable' },
    device: { os: platform, osVersion, arch, locale },
  };
}

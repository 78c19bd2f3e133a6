import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { getAppPaths } from '@backend/utils/appPaths';
import { readJsonFileSync } from '@backend/utils/files/readJsonFile';
import { createLogger } from '@backend/utils/logger';
import { CONSENT_STATES, type TelemetryConsent } from '@shared/telemetry/envelope';
import { errorCode } from '@shared/utils/errorName';
import { z } from 'zod';

const recordSchema = z.object({ state: z.enum(CONSENT_STATES) });

const log = createLogger('telemetryConsent');

let current: TelemetryConsent | null | undefined;

const recordPath = () => join(getAppPaths().userData, 'telemetry-consent.json');

/** What the page has said, in this run or an earlier one; null when it never has. */
export function getTelemetryConsent(): TelemetryConsent | null {
  current ??= readJsonFileSync(recordPath(), recordSchema)?.state ?? null;
  return current;
}

/** The page's setting is what counts. This is a copy for the next launch, which begins before there is a page. */
export function setTelemetryConsent(state: TelemetryConsent): void {
  if (getTelemetryConsent() === state) return;
  current = state;

  try {
    writeFileSync(recordPath(), JSON.stringify({ state }));
  } catch (error) {
    log.warn('Consent could not be remembered for the next launch', { errorCode: errorCode(error) });
  }
}

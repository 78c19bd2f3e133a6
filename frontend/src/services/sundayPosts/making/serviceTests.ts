import { PAST_SERVICES_TERMS_VERSION } from '@cloud/sundayPosts';
import type { ServiceRecord } from '@shared/serviceRecord/serviceRecord';
import { SERVICE_MIN_ACTIVE_MS } from '@/services/serviceRecord/createServiceTracker';
import type { SundayPostsSettings } from '@/utils/sundayPosts/records/postSettings';

/** A crash has left nobody to say; then the length does. */
export function isService({ countsAsService, startedAt, endedAt }: ServiceRecord): boolean {
  return countsAsService ?? (endedAt ?? startedAt) - startedAt >= SERVICE_MIN_ACTIVE_MS;
}

/**
 * Posts are made of what is held after the church has turned them on. Of an earlier service they are made when somebody
 * picks it, and the church has agreed to that.
 */
export function isSwitchedOnFor(
  { enabled, enabledAt, speakerConfirmed, pastServices }: SundayPostsSettings,
  startedAtMs: number,
  chosen: { startIsKnown: boolean } | null,
): boolean {
  if (!enabled || !speakerConfirmed) return false;

  const isSince = enabledAt === null || startedAtMs >= Date.parse(enabledAt);
  if (isSince && (chosen?.startIsKnown ?? true)) return true;
  return (
    chosen !== null &&
    pastServices?.allowed === true &&
    (pastServices.promptVersion ?? '') >= PAST_SERVICES_TERMS_VERSION
  );
}

import { PAST_SERVICES_TERMS_VERSION } from '@cloud/sundayPosts';
import type { ServiceRecord } from '@shared/serviceRecord/serviceRecord';
import { SERVICE_MIN_ACTIVE_MS } from '@/services/serviceRecord/createServiceTracker';
import type { SundayPostsSettings } from '@/utils/sundayPosts/records/postSettings';
import { type ServiceTime, serviceTimeAt } from '@/utils/sundayPosts/times/serviceTimes';

/** After a crash or a restart, the verdict is only on the part that followed. The length of all of it counts. */
export function isService({ countsAsService, sittings }: ServiceRecord): boolean {
  const heldMs = sittings.reduce((sum, { startedAt, endedAt }) => sum + endedAt - startedAt, 0);
  return countsAsService === true || heldMs >= SERVICE_MIN_ACTIVE_MS;
}

/** The screens are often tried out long before the service, so any part of the record may fall on a service time. */
export function momentsOf({ startedAt, endedAt, aired }: ServiceRecord): number[] {
  return [startedAt, endedAt ?? startedAt, ...aired.map(({ at }) => at)];
}

export function isAtServiceTime(
  record: ServiceRecord,
  times: readonly ServiceTime[],
  timeZone: string | null,
): boolean {
  return momentsOf(record).some((moment) => serviceTimeAt(moment, times, timeZone) !== null);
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

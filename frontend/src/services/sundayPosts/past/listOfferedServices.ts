import { isOnServiceTimes, serviceTimesInUse } from '@/utils/sundayPosts/times/serviceTimes';
import { oldestHistoryDay } from '@/utils/sundayPosts/weeks/postWeeks';
import type { PastServiceDependencies } from './PastServiceDependencies';
import type { PastService } from './pastServiceRows';
import { readPastServices } from './readPastServices';

/** An earlier service as the screens show it. */
export type PastServiceRow = Omit<PastService, 'from'>;

export interface PastServicesListing {
  rows: PastServiceRow[];
  timelinesUnavailable: boolean;
}

export interface ListingOptions {
  /** Hears of each service as soon as it is known to be worth showing. */
  onProgress?(listing: PastServicesListing & { checking: true }): void;
  signal?: AbortSignal;
}

/** The earlier services that have posts, or that posts can be made of: each of those is looked into first. */
export async function listOfferedServices(
  past: PastServiceDependencies,
  hasPostSources: (row: PastService) => Promise<boolean | null>,
  { onProgress, signal }: ListingOptions = {},
): Promise<PastServicesListing> {
  const teamId = past.teamId();
  const [{ rows, timeZone, timelinesUnavailable }, times] = await Promise.all([
    readPastServices(past),
    teamId ? past.servicesInForce(teamId) : null,
  ]);

  const services = serviceTimesInUse(times);
  const oldest = oldestHistoryDay(past.now(), timeZone);
  const kept = rows.filter(
    (row) => row.day >= oldest && (row.postsMade || isOnServiceTimes(row, services, timeZone)),
  );

  const shown = new Set(kept.filter(({ postsMade }) => postsMade));
  const listing = (): PastServicesListing => ({
    rows: kept.filter((row) => shown.has(row)).map(({ from: _from, ...row }) => row),
    timelinesUnavailable,
  });
  const report = () => onProgress?.({ ...listing(), checking: true });

  report();
  for (const row of kept) {
    if (shown.has(row)) continue;
    if (signal?.aborted) break;
    if (!(await hasPostSources(row))) continue;
    shown.add(row);
    report();
  }
  return listing();
}

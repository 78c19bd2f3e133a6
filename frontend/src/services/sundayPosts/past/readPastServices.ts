import type { PastServiceDependencies } from './PastServiceDependencies';
import { type PastService, pastServiceRows } from './pastServiceRows';

interface PastServices {
  rows: PastService[];
  timeZone: string | null;
  /** The services that the church's cloud keeps could not be listed. */
  timelinesUnavailable: boolean;
}

/** All that this computer knows of the church's earlier services. */
export async function readPastServices(past: PastServiceDependencies): Promise<PastServices> {
  const teamId = past.teamId();
  if (!teamId) return { rows: [], timeZone: null, timelinesUnavailable: false };

  const [sources, timeZone, records, madeDays] = await Promise.all([
    past.sources(),
    past.timeZone(teamId),
    past.listRecords(),
    past.madeDays(teamId),
  ]);
  if (!sources.ok) throw new Error('Past services could not be read');

  const { sessions, timelines, timelinesUnavailable = false } = sources;
  const now = past.now();
  const rows = pastServiceRows({ sessions, timelines, records, teamId, timeZone, madeDays, now });
  return { rows, timeZone, timelinesUnavailable };
}

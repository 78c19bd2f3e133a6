import { readStored, writeStored } from '../storedJson';

const KEY = 'sundayPosts.begunWeeks';
const MOST = 20;

const entryOf = (teamId: string, serviceId: string) => `${teamId} ${serviceId}`;

function readEntries(): unknown[] {
  const stored = readStored(KEY, 'begun-weeks-read-failed', 'The unfinished posts could not be read');
  return Array.isArray(stored) ? stored : [];
}

/** Whether this computer began to create the posts of a service and was stopped before the last. */
export function isWeekBegun(teamId: string, serviceId: string): boolean {
  return readEntries().includes(entryOf(teamId, serviceId));
}

export function noteWeekBegun(teamId: string, serviceId: string, isBegun: boolean): void {
  const entry = entryOf(teamId, serviceId);
  const entries = readEntries();
  if (entries.includes(entry) === isBegun) return;

  const others = entries.filter((other) => other !== entry);
  const kept = isBegun ? [...others, entry].slice(-MOST) : others;
  writeStored(KEY, kept, 'begun-weeks-write-failed', 'The unfinished posts could not be noted');
}

import { cpus, totalmem, uptime } from 'node:os';
import type { BootTimingRecord } from '@shared/types/bootTiming';

type BootMark =
  | 'scriptStart'
  | 'appReady'
  | 'splashVisible'
  | 'appLoaded'
  | 'updaterStarted'
  | 'protocolsReady'
  | 'databasesReady'
  | 'ipcReady'
  | 'startupDone'
  | 'windowLoaded'
  | 'rendererReady'
  | 'revealed';

/** Each duration runs to its first mark, from its second or else from the start of the process. */
const DURATIONS = {
  preScriptMs: ['scriptStart'],
  totalMs: ['revealed'],
  scriptToReadyMs: ['appReady', 'scriptStart'],
  appLoadMs: ['appLoaded', 'appReady'],
  updaterMs: ['updaterStarted', 'appLoaded'],
  protocolsMs: ['protocolsReady', 'updaterStarted'],
  databasesMs: ['databasesReady', 'protocolsReady'],
  ipcMs: ['ipcReady', 'databasesReady'],
  windowStartMs: ['startupDone', 'ipcReady'],
  splashVisibleAtMs: ['splashVisible', 'appReady'],
  windowLoadedAtMs: ['windowLoaded', 'appReady'],
  rendererReadyAtMs: ['rendererReady', 'appReady'],
  revealedAtMs: ['revealed', 'appReady'],
} satisfies Partial<Record<keyof BootTimingRecord, [to: BootMark, from?: BootMark]>>;

export const BYTES_PER_GB = 1024 ** 3;
const FRESH_OS_BOOT_SEC = 300;

const marks = new Map<BootMark, number>();
const published = Promise.withResolvers<BootTimingRecord>();
let isTaken = false;

/** A mark keeps its first time, so that a reload of the page never moves it. */
export function markBoot(name: BootMark): void {
  if (!marks.has(name)) marks.set(name, performance.now());
}

export function publishBootTiming(
  revealedBy: BootTimingRecord['revealedBy'],
  version: string,
): BootTimingRecord {
  markBoot('revealed');

  const record = {
    revealedBy,
    version,
    cpuCount: cpus().length,
    ramGb: Math.round(totalmem() / BYTES_PER_GB),
    freshOsBoot: uptime() < FRESH_OS_BOOT_SEC,
    ...measureDurations(),
  };
  published.resolve(record);
  return record;
}

/** The record for the first caller, once it is published; null for the rest, so a launch is reported once. */
export async function takeBootTiming(): Promise<BootTimingRecord | null> {
  if (isTaken) return null;

  isTaken = true;
  return published.promise;
}

function measureDurations(): Record<string, number> {
  const durations: Record<string, number> = {};

  for (const [field, [to, from]] of Object.entries(DURATIONS)) {
    const end = marks.get(to);
    const start = from ? marks.get(from) : 0;
    if (end !== undefined && start !== undefined) durations[field] = Math.round(end - start);
  }
  return durations;
}

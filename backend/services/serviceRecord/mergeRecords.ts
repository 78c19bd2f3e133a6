import {
  type AiredEntry,
  MAX_CHECK_RUN_KEYS,
  MAX_SNAPSHOT_ITEMS,
  type ServiceRecord,
  type Sitting,
  type TimelineSnapshot,
} from '@shared/serviceRecord/serviceRecord';

// A service that was interrupted, by a restart or a long silence, is recorded in several sittings. These rules
// tell which records are one service, and make one record of them.

/**
 * One church, one day, the same songs and sermons. Their groups are compared rather than their words, so that a
 * typo mended between two sittings keeps them together. Without any, nothing tells two gatherings apart.
 */
export function isSameService(a: ServiceRecord, b: ServiceRecord): boolean {
  const identity = serviceIdentityKey(a.snapshot);
  return (
    identity !== null &&
    identity === serviceIdentityKey(b.snapshot) &&
    a.localDate === b.localDate &&
    (a.teamId ?? null) === (b.teamId ?? null)
  );
}

function serviceIdentityKey(snapshot: TimelineSnapshot | null): string | null {
  const ids = snapshot?.items.filter(({ kind }) => kind === 'song' || kind === 'sermon').map(({ id }) => id);
  return ids?.length ? ids.sort().join('|') : null;
}

/** Only ever adds: the timeline is often emptied soon after a service, and its titles are needed later. */
export function mergeSnapshots(
  older: TimelineSnapshot | null,
  newer: TimelineSnapshot | null,
): TimelineSnapshot | null {
  if (!older || !newer) return older ?? newer;

  const present = new Set(newer.items.map(({ id }) => id));
  const gone = older.items.filter(({ id }) => !present.has(id));
  return {
    takenAt: Math.max(older.takenAt, newer.takenAt),
    items: [...newer.items, ...gone].slice(0, MAX_SNAPSHOT_ITEMS),
  };
}

/** Two absent lists stay absent: "nothing was captured" is not "there were no words". */
export function unionCheckRunKeys(
  existing: readonly string[] | undefined,
  incoming: readonly string[] | undefined,
): { keys: string[] | undefined; refused: number } {
  if (!existing && !incoming) return { keys: undefined, refused: 0 };

  const all = [...new Set([...(existing ?? []), ...(incoming ?? [])])];
  const keys = all.slice(0, MAX_CHECK_RUN_KEYS);
  return { keys, refused: all.length - keys.length };
}

/** Merging a pair again changes nothing but the count of unchecked airings, which may only be too high. */
export function mergeServiceRecords(a: ServiceRecord, b: ServiceRecord): ServiceRecord {
  const [earlier, later] = b.startedAt < a.startedAt ? [b, a] : [a, b];
  const earlierEnd = earlier.endedAt ?? 0;
  const laterEnd = later.endedAt ?? 0;
  const { keys: checkRunKeys } = unionCheckRunKeys(earlier.checkRunKeys, later.checkRunKeys);
  const uncheckedAirings = mergeUncheckedAirings(earlier, later);

  return {
    ...earlier,
    endedAt: Math.max(earlierEnd, laterEnd),
    endReason: (laterEnd >= earlierEnd ? later : earlier).endReason,
    countsAsService: mergeVerdicts(earlier.countsAsService, later.countsAsService),
    sittings: uniqueSittings([...earlier.sittings, ...later.sittings]),
    aired: uniqueAired([...earlier.aired, ...later.aired]),
    snapshot: mergeSnapshots(earlier.snapshot, later.snapshot),
    ...(checkRunKeys && { checkRunKeys }),
    ...(uncheckedAirings !== undefined && { uncheckedAirings }),
  };
}

function mergeVerdicts(a: boolean | null, b: boolean | null): boolean | null {
  if (a || b) return true;
  return a === false && b === false ? false : null;
}

/** Sittings never overlap, so one that lies inside another is the same stretch seen twice. */
function uniqueSittings(sittings: readonly Sitting[]): Sitting[] {
  const kept: Sitting[] = [];
  for (const sitting of sittings.toSorted((a, b) => a.startedAt - b.startedAt || b.endedAt - a.endedAt)) {
    if (!kept.some((longer) => longer.startedAt <= sitting.startedAt && longer.endedAt >= sitting.endedAt)) {
      kept.push(sitting);
    }
  }
  return kept;
}

function uniqueAired(aired: readonly AiredEntry[]): AiredEntry[] {
  const airings = new Map<string, AiredEntry>();
  for (const entry of aired.toSorted((a, b) => a.at - b.at)) {
    const airing = `${entry.at} ${entry.slideId}`;
    if (!airings.has(airing)) airings.set(airing, entry);
  }
  return [...airings.values()];
}

function mergeUncheckedAirings(a: ServiceRecord, b: ServiceRecord): number | undefined {
  if (a.uncheckedAirings === undefined && b.uncheckedAirings === undefined) return undefined;
  return uncheckedIn(a) + uncheckedIn(b);
}

/** A record without the count is complete only if it holds any keys at all. */
function uncheckedIn({ uncheckedAirings, checkRunKeys, aired }: ServiceRecord): number {
  return uncheckedAirings ?? (checkRunKeys?.length ? 0 : aired.length);
}

/** Fingerprints by display id. Like screens share a fingerprint, so it cannot be the key. */
export type Fingerprints = ReadonlyMap<number, string>;

/**
 * The ids of the displays that have gone. An id that is still there has only changed its mode, and a
 * fingerprint that turns up under a new id is one screen moved to another port.
 */
export function findVanishedDisplays(lastKnown: Fingerprints, current: Fingerprints): number[] {
  const arrivals = [...current].filter(([id]) => !lastKnown.has(id)).map(([, fingerprint]) => fingerprint);
  const vanished: number[] = [];

  for (const [id, fingerprint] of lastKnown) {
    if (current.has(id)) continue;

    const replug = arrivals.indexOf(fingerprint);
    if (replug === -1) vanished.push(id);
    else arrivals.splice(replug, 1);
  }
  return vanished;
}

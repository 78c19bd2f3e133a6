import type { DisplaysState } from '../displaysState';
import type { DisplayRecord } from '../outputRecords';
import { hasHardwareConflict, type OutputBinding } from './bindOutputs';

type ScreenIdentity = Pick<DisplayRecord, 'id' | 'hardwareId'>;

/** A display that keeps its id through a change of mode is the same screen; a reused id is not. */
export function isSameScreen(before: ScreenIdentity, now: ScreenIdentity): boolean {
  return before.id === now.id && !hasHardwareConflict(before, now);
}

/** Answers `previous` itself when it holds the same members, so that nobody is told of a change. */
function asSet(previous: readonly string[], members: readonly string[]): readonly string[] {
  const next = new Set(members);
  return next.size === previous.length && previous.every((member) => next.has(member)) ? previous : [...next];
}

/** Notes which screens are new. The first list of a page load announces only those never seen before. */
export function createNewDisplayTracker() {
  const newAtFirstRun = new Set<string>();
  let isFirstList = true;

  function isMarkedOnArrival(display: DisplayRecord, before: DisplaysState): boolean {
    const { fingerprint, hardwareId } = display;
    if (before.displays.some((previous) => previous.fingerprint === fingerprint)) return false;

    const inOldMode = before.displays.find((previous) => isSameScreen(previous, display));
    if (inOldMode) return before.newDisplayFingerprints.includes(inOldMode.fingerprint);

    if (!isFirstList) {
      newAtFirstRun.delete(fingerprint);
      return true;
    }

    const isKnown =
      before.knownDisplayFingerprints.includes(fingerprint) ||
      (hardwareId !== null && before.knownDisplayHardwareIds.includes(hardwareId));
    if (!isKnown) newAtFirstRun.add(fingerprint);
    return !isKnown;
  }

  return (before: DisplaysState, displays: readonly DisplayRecord[], bindings: readonly OutputBinding[]) => {
    const screens = displays.filter(({ isPrimary }) => !isPrimary);
    const fingerprints = screens.map(({ fingerprint }) => fingerprint);
    const hardwareIds = screens.flatMap(({ hardwareId }) => hardwareId ?? []);

    const arrivals = screens.filter((screen) => isMarkedOnArrival(screen, before));
    const marked = new Set([
      ...before.newDisplayFingerprints,
      ...arrivals.map(({ fingerprint }) => fingerprint),
    ]);
    isFirstList = false;

    // Hardware ids can come late, and show that a "new" screen is a known one in another mode.
    for (const { display, matchedBy } of bindings) {
      if (display && matchedBy === 'hardware' && newAtFirstRun.delete(display.fingerprint)) {
        marked.delete(display.fingerprint);
      }
    }

    const { knownDisplayFingerprints: knownModes, knownDisplayHardwareIds: knownHardware } = before;
    return {
      knownDisplayFingerprints: asSet(knownModes, [...knownModes, ...fingerprints]),
      knownDisplayHardwareIds: asSet(knownHardware, [...knownHardware, ...hardwareIds]),
      newDisplayFingerprints: asSet(
        before.newDisplayFingerprints,
        fingerprints.filter((fingerprint) => marked.has(fingerprint)),
      ),
    };
  };
}

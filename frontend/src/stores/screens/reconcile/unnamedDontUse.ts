import { isSameBounds } from '@shared/screens/arrangement';
import type { DisplayRecord, UnnamedDontUseScreen } from '../outputRecords';
import { isSameScreen } from './newDisplayTracker';

/** By id, or by its place after a restart that numbered the screens anew. */
export function matchesUnnamedDontUse(
  entry: UnnamedDontUseScreen,
  display: DisplayRecord,
  displays: readonly DisplayRecord[],
): boolean {
  if (entry.fingerprint !== display.fingerprint) return false;

  return displays.some(({ id }) => id === entry.id)
    ? isSameScreen(entry, display)
    : isSameBounds(entry.bounds, display.bounds);
}

/** A screen that was known by its place is known by its id from then on, which the next arrival may not inherit. */
export function followUnnamedDontUse(
  entries: readonly UnnamedDontUseScreen[],
  displays: readonly DisplayRecord[],
): UnnamedDontUseScreen[] {
  return entries.map((entry) => {
    const display = displays.find((candidate) => matchesUnnamedDontUse(entry, candidate, displays));
    return display ? { ...entry, id: display.id } : entry;
  });
}

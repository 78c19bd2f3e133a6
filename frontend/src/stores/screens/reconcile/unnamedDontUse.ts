import { isSameBounds } from '@shared/screens/arrangement';
import type { DisplayRecord, DisplaysAndOutputs, UnnamedDontUseScreen } from '../outputRecords';
import { isSameScreen } from './newDisplayTracker';

/** By id, or by its place after a restart that numbered the screens anew. */
export function matchesUnnamedDontUse(
  entry: UnnamedDontUseScreen,
  display: DisplayRecord,
  { displays, outputs }: DisplaysAndOutputs,
): boolean {
  if (entry.fingerprint !== display.fingerprint) return false;
  if (displays.some(({ id }) => id === entry.id)) return isSameScreen(entry, display);

  // A like screen that is in use moves up to the place of one that is unplugged.
  const isInUse = outputs.some(({ displayId, lastDisplayId }) => display.id === (displayId ?? lastDisplayId));
  return !isInUse && isSameBounds(entry.bounds, display.bounds);
}

/** A screen that was known by its place is known by its id from then on, which the next arrival may not inherit. */
export function followUnnamedDontUse(
  entries: readonly UnnamedDontUseScreen[],
  known: DisplaysAndOutputs,
): UnnamedDontUseScreen[] {
  return entries.map((entry) => {
    const display = known.displays.find((candidate) => matchesUnnamedDontUse(entry, candidate, known));
    return display ? { ...entry, id: display.id } : entry;
  });
}

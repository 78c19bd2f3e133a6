import type { DisplayRecord, OutputConfig } from '../outputRecords';

export interface OutputBinding {
  output: OutputConfig;
  display: DisplayRecord | null;
  matchedBy: 'id' | 'hardware' | 'bounds' | 'order' | null;
  /** A guess between like screens. */
  ambiguous: boolean;
}

type DisplayTest = (display: DisplayRecord) => boolean;

/** What is known of the displays beyond their records. */
export interface DisplayHistory {
  /** The operator has turned it down. */
  isSetAside: DisplayTest;
  /** Its record in the list before this one, if it was connected then. */
  previousRecordOf(display: DisplayRecord): DisplayRecord | undefined;
}

type HasHardwareId = Pick<DisplayRecord, 'hardwareId'>;

export function hasHardwareConflict(a: HasHardwareId, b: HasHardwareId): boolean {
  return Boolean(a.hardwareId && b.hardwareId) && a.hardwareId !== b.hardwareId;
}

/**
 * Finds each output's screen, by the surest evidence first. An id can be reused, a fingerprint is shared by
 * twins and lost in a change of mode, and a hardware id may be missing: none is enough alone.
 */
export function bindOutputsToDisplays(
  outputs: readonly OutputConfig[],
  displays: readonly DisplayRecord[],
  { isSetAside, previousRecordOf }: DisplayHistory,
): { bindings: OutputBinding[]; unmatched: DisplayRecord[] } {
  const free = new Set(displays);
  const bindings = outputs.map(
    (output): OutputBinding => ({ output, display: null, matchedBy: null, ambiguous: false }),
  );

  function pass(matchedBy: OutputBinding['matchedBy'], fits: (output: OutputConfig) => DisplayTest): void {
    for (const binding of bindings) {
      const display = binding.display ? undefined : [...free].find(fits(binding.output));
      if (!display) continue;

      const hasTwin = displays.some(
        (other) => other !== display && other.fingerprint === display.fingerprint,
      );
      Object.assign(binding, { display, matchedBy, ambiguous: matchedBy === 'order' && hasTwin });
      free.delete(display);
    }
  }

  const isUniqueAmong = (records: readonly HasHardwareId[], { hardwareId }: HasHardwareId) =>
    Boolean(hardwareId) && records.filter((record) => record.hardwareId === hardwareId).length === 1;

  // A guess must never put slides on the operator's own screen, on one they have turned down, or on one known to be another.
  const mayGuess = (output: OutputConfig, display: DisplayRecord) =>
    display.fingerprint === output.fingerprint &&
    !hasHardwareConflict(output, display) &&
    !display.isPrimary &&
    !isSetAside(display);

  // A display that has stayed connected is the same screen in whatever mode.
  const isInKnownMode = (output: OutputConfig, display: DisplayRecord) =>
    [display, previousRecordOf(display)].some((record) => record?.fingerprint === output.fingerprint);

  const isInItsPlace = ({ lastKnownBounds }: OutputConfig, { bounds }: DisplayRecord) =>
    bounds.x === lastKnownBounds?.x && bounds.y === lastKnownBounds.y;

  // A restart can hand the projector's id to the operator's own screen, or to one that is not in use.
  const mayTrustId = (output: OutputConfig, display: DisplayRecord) =>
    !(display.isPrimary || isSetAside(display)) ||
    previousRecordOf(display) !== undefined ||
    isInItsPlace(output, display);

  // Twins without serials share a hardware id, which looks unique as soon as one of them is unplugged.
  const mayTrustHardware = (output: OutputConfig, display: DisplayRecord) =>
    display.id === output.displayId
      ? mayTrustId(output, display)
      : !(display.isPrimary || isSetAside(display)) &&
        previousRecordOf(display)?.hardwareId !== display.hardwareId;

  pass(
    'id',
    (output) => (display) =>
      display.id === output.displayId &&
      isInKnownMode(output, display) &&
      !hasHardwareConflict(output, display) &&
      mayTrustId(output, display),
  );
  pass(
    'hardware',
    (output) => (display) =>
      display.hardwareId === output.hardwareId &&
      isUniqueAmong(outputs, output) &&
      isUniqueAmong(displays, display) &&
      mayTrustHardware(output, display),
  );
  // Before the places: the system moves the first of two screens to come back to the place of the other.
  pass('id', (output) => (display) => mayGuess(output, display) && display.id === output.lastDisplayId);
  pass('bounds', (output) => (display) => mayGuess(output, display) && isInItsPlace(output, display));
  pass('order', (output) => (display) => mayGuess(output, display));

  return { bindings, unmatched: [...free] };
}

import { useAccountStore } from '@/stores/account/accountStore';
import { useBibleStore } from '@/stores/bible/bibleStore';
import { useTransitionsStore } from '@/stores/live/transitionsStore';
import { usePresetStore } from '@/stores/presets/presetStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import {
  isSameSetting,
  isUsableHere,
  localSeatSettings,
  SEAT_SETTING_KEYS,
  type SeatSettingKey,
  type SeatSettings,
  writeSeatSettings,
} from './seatSettings';

let isTaking = false;

/** Writes what comes from the seat. It counts as nobody's edit. */
export function takeSeatSettings(values: SeatSettings): void {
  isTaking = true;
  try {
    writeSeatSettings(values);
  } finally {
    isTaking = false;
  }
}

/**
 * Whether the value had gone from this computer, a translation or a design. Then another was put in its place for the
 * operator, not by them. A translation that may only be out of reach is never replaced so.
 */
function hadGone(key: SeatSettingKey, before: SeatSettings): boolean {
  if (before[key] === undefined || isUsableHere(key, before)) return false;
  return key !== 'bibleTranslation' || useBibleStore.getState().onlineStatus === 'ready';
}

/**
 * Notes which settings the operator changes, until the seat has them too. Without a cloud in reach the notes are for
 * the seat that this computer will ask for again. Answers its clean-up.
 */
export function noteSeatSettingEdits(): () => void {
  let then = localSeatSettings();

  function note(): void {
    const before = then;
    const now = localSeatSettings();
    then = now;
    const { selectedSeat, lastSeatId } = useAccountStore.getState();
    const seatId = selectedSeat?.id ?? lastSeatId;
    if (isTaking || seatId === null) return;

    const edited = SEAT_SETTING_KEYS.filter(
      (key) => !isSameSetting(key, now, before) && !hadGone(key, before),
    );
    if (edited.length > 0) useUnifiedStore.getState().settings.markSeatSettingsDirty(seatId, edited);
  }

  const stopNoting = [
    useUnifiedStore.subscribe(({ settings, bible }, before) => {
      if (settings !== before.settings || bible !== before.bible) note();
    }),
    usePresetStore.subscribe(({ catalog }, before) => {
      // A default that comes or goes with the designs is nobody's choice.
      if (catalog === before.catalog) note();
      else then = localSeatSettings();
    }),
    useTransitionsStore.subscribe(note),
  ];
  return () => {
    for (const stop of stopNoting) stop();
  };
}

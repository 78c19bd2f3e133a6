import { useAccountStore } from '@/stores/account/accountStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import {
  isUsableHere,
  localSeatSettings,
  SEAT_SETTING_KEYS,
  type SeatSettings,
  writeSeatSettings,
} from './seatSettings';

let isTaking = false;

/** Writes what comes from the seat. It counts as nobody's edit. */
export function takeSeatSettings(values: SeatSettings): void {
  isTaking = true;
  try {
    writeSeatSettings(useUnifiedStore.getState(), values);
  } finally {
    isTaking = false;
  }
}

/**
 * Notes which settings the operator changes, until the seat has them too. Without a cloud in reach the notes are for
 * the seat that this computer will ask for again. Answers its clean-up.
 */
export function noteSeatSettingEdits(): () => void {
  return useUnifiedStore.subscribe((state, before) => {
    const { settings, theme, bible } = state;
    if (settings === before.settings && theme === before.theme && bible === before.bible) return;
    const { selectedSeat, lastSeatId } = useAccountStore.getState();
    const seatId = selectedSeat?.id ?? lastSeatId;
    if (isTaking || seatId === null) return;

    const now = localSeatSettings(state);
    const then = localSeatSettings(before);
    // A translation that has gone from this computer was replaced for the operator, not by them.
    const edited = SEAT_SETTING_KEYS.filter(
      (key) => !Object.is(now[key], then[key]) && isUsableHere(key, then),
    );
    if (edited.length > 0) settings.markSeatSettingsDirty(seatId, edited);
  });
}

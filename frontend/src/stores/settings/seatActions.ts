/*
 * Keeps the list of setting keys that wait to be pushed, for one seat at a time. Marking adds keys
 * and clearing takes them off; both answer `null` to `patch` when nothing would change.
 */
import type { PatchSlice } from '../slicePatcher';
import type { Settings } from './settings';

export function createSeatActions(patch: PatchSlice<Settings>) {
  return {
    markSeatSettingsDirty: (seatId: string, keys: readonly string[]) =>
      patch(({ seatSettingsDirty: dirty }) => {
        // Keys of another seat are dropped here, not merged.
        if (dirty?.seatId !== seatId) return { seatSettingsDirty: { seatId, keys: [...keys] } };

        const merged = [...new Set([...dirty.keys, ...keys])];
        return merged.length === dirty.keys.length ? null : { seatSettingsDirty: { seatId, keys: merged } };
      }),

    clearSeatSettingsDirty: (seatId: string, keys: readonly string[]) =>
      patch(({ seatSettingsDirty: dirty }) => {
        if (dirty?.seatId !== seatId) return null;

        const left = dirty.keys.filter((key) => !keys.includes(key));
        if (left.length === dirty.keys.length) return null;
        // A `null` inside the object empties the record, whereas a bare `null` means no change.
        return { seatSettingsDirty: left.length > 0 ? { seatId, keys: left } : null };
      }),
  };
}

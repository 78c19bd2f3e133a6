import type { SetState, UnifiedState } from './unifiedState';

type SliceName = {
  [Name in keyof UnifiedState]: UnifiedState[Name] extends object ? Name : never;
}[keyof UnifiedState];

/** Merges fields into one slice. An updater that answers `null` leaves the state as it is. */
export type PatchSlice<Slice> = (change: Partial<Slice> | ((slice: Slice) => Partial<Slice> | null)) => void;

export function slicePatcher<Name extends SliceName>(
  set: SetState,
  name: Name,
): PatchSlice<UnifiedState[Name]> {
  return (change) =>
    set((state) => {
      const fields = typeof change === 'function' ? change(state[name]) : change;
      return fields ? { [name]: Object.assign({}, state[name], fields) } : state;
    });
}

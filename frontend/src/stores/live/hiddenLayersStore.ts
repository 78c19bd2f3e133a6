import { LAYER_TYPES, type LayerType } from '@shared/frames/layerType';
import { OUTPUT_ROLES, type OutputRole } from '@shared/frames/outputRole';
import { useState } from 'react';
import { create } from 'zustand';

interface ScreenLayers {
  hiddenTypes: ReadonlySet<LayerType>;
  /** Those of them that MIDI has cleared, and nobody else has touched since. */
  clearedByMidi: ReadonlySet<LayerType>;
}

type Screens = Partial<Record<OutputRole, ScreenLayers>>;

interface HiddenLayersState {
  /** What is cleared stays cleared from slide to slide. An entry is replaced whenever it changes. */
  screens: Screens;
  hideType(screen: OutputRole, type: LayerType, isMidi?: boolean): void;
  showType(screen: OutputRole, type: LayerType): void;
  toggleType(screen: OutputRole, type: LayerType): void;
  hideAll(screen: OutputRole, isMidi?: boolean): void;
  showAll(screen: OutputRole): void;
  /** Leaves every screen alone on which anything was cleared or shown since `before`. */
  showClearedByMidi(before: Screens): void;
  isTypeHidden(screen: OutputRole, type: LayerType): boolean;
  hasHiddenTypes(screen: OutputRole): boolean;
}

const NOTHING_CLEARED: ScreenLayers = { hiddenTypes: new Set(), clearedByMidi: new Set() };

export function hiddenTypesOf({ screens }: HiddenLayersState, screen: OutputRole): ReadonlySet<LayerType> {
  return (screens[screen] ?? NOTHING_CLEARED).hiddenTypes;
}

export function hidesEverything(hiddenTypes: ReadonlySet<LayerType>): boolean {
  return hiddenTypes.size === LAYER_TYPES.length;
}

export function selectIsAllCleared(state: HiddenLayersState): boolean {
  return OUTPUT_ROLES.every((screen) => hidesEverything(hiddenTypesOf(state, screen)));
}

export const useHiddenLayersStore = create<HiddenLayersState>()((set, get) => {
  function setHidden(screen: OutputRole, types: readonly LayerType[], hidden: boolean, isMidi = false) {
    const before = get().screens[screen] ?? NOTHING_CLEARED;
    const hiddenTypes = new Set(
      LAYER_TYPES.filter((type) => (types.includes(type) ? hidden : before.hiddenTypes.has(type))),
    );
    const clearedByMidi = isMidi
      ? before.clearedByMidi.union(hiddenTypes.difference(before.hiddenTypes))
      : before.clearedByMidi.difference(new Set(types));

    const isSame =
      hiddenTypes.size === before.hiddenTypes.size && clearedByMidi.size === before.clearedByMidi.size;
    // What MIDI clears once more counts too: a slide that is on its way must not bring it back.
    if (isMidi || !isSame) set({ screens: { ...get().screens, [screen]: { hiddenTypes, clearedByMidi } } });
  }

  return {
    screens: {},
    hideType: (screen, type, isMidi) => setHidden(screen, [type], true, isMidi),
    showType: (screen, type) => setHidden(screen, [type], false),
    toggleType: (screen, type) => setHidden(screen, [type], !get().isTypeHidden(screen, type)),
    hideAll: (screen, isMidi) => setHidden(screen, LAYER_TYPES, true, isMidi),
    showAll: (screen) => setHidden(screen, LAYER_TYPES, false),
    showClearedByMidi(before) {
      for (const screen of OUTPUT_ROLES) {
        const layers = get().screens[screen];
        if (layers && layers === before[screen]) setHidden(screen, [...layers.clearedByMidi], false);
      }
    },
    isTypeHidden: (screen, type) => hiddenTypesOf(get(), screen).has(type),
    hasHiddenTypes: (screen) => hiddenTypesOf(get(), screen).size > 0,
  };
});

export function useHiddenTypes(screen: OutputRole): ReadonlySet<LayerType> {
  return useHiddenLayersStore((state) => hiddenTypesOf(state, screen));
}

/**
 * What to leave out of one frame. Only the visible frame gets layers back: the one before it may still be fading out, and
 * would flash up.
 */
export function useHiddenTypesOfFrame(screen: OutputRole, isVisible: boolean): ReadonlySet<LayerType> {
  const current = useHiddenTypes(screen);
  const [held, setHeld] = useState(current);
  const kept = current.isSubsetOf(held) ? held : held.union(current);
  const hiddenTypes = isVisible ? current : kept;

  if (hiddenTypes !== held) setHeld(hiddenTypes);
  return hiddenTypes;
}

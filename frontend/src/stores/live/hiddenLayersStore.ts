import { LAYER_TYPES, type LayerType } from '@shared/frames/layerType';
import { OUTPUT_ROLES, type OutputRole } from '@shared/frames/outputRole';
import { create } from 'zustand';

interface ScreenLayers {
  hiddenTypes: ReadonlySet<LayerType>;
}

interface HiddenLayersState {
  /** What is cleared stays cleared from slide to slide. An entry is replaced whenever it changes. */
  screens: Partial<Record<OutputRole, ScreenLayers>>;
  hideType(screen: OutputRole, type: LayerType): void;
  showType(screen: OutputRole, type: LayerType): void;
  toggleType(screen: OutputRole, type: LayerType): void;
  hideAll(screen: OutputRole): void;
  showAll(screen: OutputRole): void;
  isTypeHidden(screen: OutputRole, type: LayerType): boolean;
  hasHiddenTypes(screen: OutputRole): boolean;
}

const NOTHING_HIDDEN: ReadonlySet<LayerType> = new Set();

export function hiddenTypesOf({ screens }: HiddenLayersState, screen: OutputRole): ReadonlySet<LayerType> {
  return screens[screen]?.hiddenTypes ?? NOTHING_HIDDEN;
}

export function hidesEverything(hiddenTypes: ReadonlySet<LayerType>): boolean {
  return hiddenTypes.size === LAYER_TYPES.length;
}

export function selectIsAllCleared(state: HiddenLayersState): boolean {
  return OUTPUT_ROLES.every((screen) => hidesEverything(hiddenTypesOf(state, screen)));
}

export const useHiddenLayersStore = create<HiddenLayersState>()((set, get) => {
  function setHidden(screen: OutputRole, types: readonly LayerType[], hidden: boolean) {
    const before = hiddenTypesOf(get(), screen);
    const hiddenTypes = new Set(
      LAYER_TYPES.filter((type) => (types.includes(type) ? hidden : before.has(type))),
    );

    if (hiddenTypes.size !== before.size) set({ screens: { ...get().screens, [screen]: { hiddenTypes } } });
  }

  return {
    screens: {},
    hideType: (screen, type) => setHidden(screen, [type], true),
    showType: (screen, type) => setHidden(screen, [type], false),
    toggleType: (screen, type) => setHidden(screen, [type], !get().isTypeHidden(screen, type)),
    hideAll: (screen) => setHidden(screen, LAYER_TYPES, true),
    showAll: (screen) => setHidden(screen, LAYER_TYPES, false),
    isTypeHidden: (screen, type) => hiddenTypesOf(get(), screen).has(type),
    hasHiddenTypes: (screen) => hiddenTypesOf(get(), screen).size > 0,
  };
});

export function useHiddenTypes(screen: OutputRole): ReadonlySet<LayerType> {
  return useHiddenLayersStore((state) => hiddenTypesOf(state, screen));
}

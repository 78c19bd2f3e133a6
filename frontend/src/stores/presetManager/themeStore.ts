import { create } from 'zustand';
import { persist } from 'zustand/middleware';
import {
  type DeckSlide,
  type LayoutMatch,
  type PresetTheme,
  pickThemeLayout,
  type ThemeFolder,
  type ThemeLayout,
  themeFromFolder,
  themeLayoutsOf,
} from '@/utils/presetManager/themeLayouts';

interface ThemeAssignment {
  themeId: string;
  themeName: string;
  /** The layouts chosen by hand, by slide id. */
  slideOverrides: Record<string, string>;
}

interface ThemeStore {
  themes: PresetTheme[];
  layoutsByTheme: ReadonlyMap<string, ThemeLayout[]>;
  currentAssignment: ThemeAssignment | null;
  /** The last deck's matches, by slide id. */
  matchCache: ReadonlyMap<string, LayoutMatch>;
  initializeThemes(
    folders: readonly ThemeFolder[],
    layoutsByFolder: ReadonlyMap<string, ThemeLayout[]>,
  ): void;
  addTheme(theme: PresetTheme): void;
  updateTheme(id: string, changes: Partial<PresetTheme>): void;
  removeTheme(id: string): void;
  /** Null clears it. */
  setThemeAssignment(assignment: ThemeAssignment | null): void;
  matchDeckToLayouts(themeId: string, slides: readonly DeckSlide[]): ReadonlyMap<string, LayoutMatch>;
  setSlideOverride(slideId: string, layoutId: string | null): void;
  resetAllOverrides(): void;
}

/** The preset folders that are themes, and the one applied to the current deck, which outlives the page. */
export const useThemeStore = create<ThemeStore>()(
  persist(
    (set, get) => {
      function setOverrides(slideOverrides: Record<string, string>) {
        const { currentAssignment } = get();
        if (currentAssignment) set({ currentAssignment: { ...currentAssignment, slideOverrides } });
      }

      return {
        themes: [],
        layoutsByTheme: new Map(),
        currentAssignment: null,
        matchCache: new Map(),

        initializeThemes(folders, layoutsByFolder) {
          const themes = folders
            .flatMap((folder) => themeFromFolder(folder, layoutsByFolder.get(folder.id) ?? []) ?? [])
            .sort((a, b) => a.name.localeCompare(b.name));
          set({
            themes,
            layoutsByTheme: new Map(themes.map(({ id }) => [id, themeLayoutsOf(id, layoutsByFolder)])),
          });
        },

        addTheme: (theme) => set({ themes: [...get().themes, theme] }),

        updateTheme(id, changes) {
          const updatedAt = new Date().toISOString();
          set({
            themes: get().themes.map((theme) =>
              theme.id === id ? { ...theme, ...changes, updatedAt } : theme,
            ),
          });
        },

        removeTheme: (id) =>
          set(({ themes, currentAssignment }) => ({
            themes: themes.filter((theme) => theme.id !== id),
            currentAssignment: currentAssignment?.themeId === id ? null : currentAssignment,
          })),

        setThemeAssignment: (currentAssignment) => set({ currentAssignment, matchCache: new Map() }),

        matchDeckToLayouts(themeId, slides) {
          const layouts = get().layoutsByTheme.get(themeId);
          if (!layouts?.length) return new Map();

          const defaultId = get().themes.find(({ id }) => id === themeId)?.defaultLayoutId;
          set({
            matchCache: new Map(
              slides.map((slide) => [slide.id, pickThemeLayout(slide, layouts, defaultId)]),
            ),
          });
          return get().matchCache;
        },

        setSlideOverride(slideId, layoutId) {
          const { [slideId]: _replaced, ...others } = get().currentAssignment?.slideOverrides ?? {};
          setOverrides(layoutId ? { ...others, [slideId]: layoutId } : others);
        },

        resetAllOverrides: () => setOverrides({}),
      };
    },
    { name: 'theme-store', version: 1, partialize: ({ currentAssignment }) => ({ currentAssignment }) },
  ),
);

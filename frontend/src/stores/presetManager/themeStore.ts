/*
 * Holds the themes made from preset folders, the layouts of each, and the theme assigned to the
 * deck with its choices by hand. initializeThemes fills the themes and layouts together;
 * matchDeckToLayouts then picks a layout for each slide from them and keeps the result in
 * matchCache. Choices by hand live in the assignment alone and are not merged into the matches, so
 * a reader has to combine the two. Only the assignment is persisted, so themes and layouts must be
 * loaded again after a launch.
 */
import { create } from 'zustand';
import { persist } from 'zustand/middleware';
import { createRendererLogger } from '@/utils/logger';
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

const INITIALIZE_FAILURE = 'Failed to initialize themes';

const log = createRendererLogger('ThemeStore');

interface ThemeAssignment {
  themeId: string;
  themeName: string;
  /** The layouts chosen by hand, by slide id. */
  slideOverrides: Record<string, string>;
}

interface ThemeStore {
  themes: PresetTheme[];
  /**
   * Filled by initializeThemes alone; addTheme and updateTheme change only the list of themes.
   */
  layoutsByTheme: ReadonlyMap<string, ThemeLayout[]>;
  currentAssignment: ThemeAssignment | null;
  /** The last deck's matches, by slide id. */
  matchCache: ReadonlyMap<string, LayoutMatch>;
  isLoading: boolean;
  error: string | null;
  /** Never throws. */
  initializeThemes(
    folders: readonly ThemeFolder[],
    layoutsByFolder: ReadonlyMap<string, ThemeLayout[]>,
  ): void;
  addTheme(theme: PresetTheme): void;
  updateTheme(id: string, changes: Partial<PresetTheme>): void;
  removeTheme(id: string): void;
  setThemeAssignment(assignment: ThemeAssignment): void;
  clearAssignment(): void;
  matchDeckToLayouts(themeId: string, slides: readonly DeckSlide[]): ReadonlyMap<string, LayoutMatch>;
  setSlideOverride(slideId: string, layoutId: string | null): void;
  resetAllOverrides(): void;
  setLoading(isLoading: boolean): void;
  setError(error: string | null): void;
}

/** The preset folders that are themes, and the one applied to the current deck, which outlives the page. */
export const useThemeStore = create<ThemeStore>()(
  persist(
    (set, get) => ({
      themes: [],
      layoutsByTheme: new Map(),
      currentAssignment: null,
      matchCache: new Map(),
      isLoading: false,
      error: null,

      initializeThemes(folders, layoutsByFolder) {
        log.info('Initializing themes from folders', { folderCount: folders.length });

        try {
          // A folder that is no theme yields an empty list here and so drops out. The sort works
          // on the new array and leaves the caller's folders in their order.
          const themes = folders
            .flatMap((folder) => themeFromFolder(folder, layoutsByFolder.get(folder.id) ?? []) ?? [])
            .sort((a, b) => a.name.localeCompare(b.name));
          const layoutsByTheme = new Map(themes.map(({ id }) => [id, themeLayoutsOf(id, layoutsByFolder)]));

          // Both values are complete before this single set, so a throw above leaves the former
          // themes in use and only the error changes.
          set({ themes, layoutsByTheme, error: null });
          log.info('Themes initialized', { themeCount: themes.length });
        } catch (error) {
          log.error(INITIALIZE_FAILURE, error);
          set({ error: INITIALIZE_FAILURE });
        }
      },

      addTheme(theme) {
        set({ themes: [...get().themes, theme] });
        log.info('Theme added', { id: theme.id, name: theme.name });
      },

      updateTheme(id, changes) {
        const updatedAt = new Date().toISOString();

        // updatedAt comes last and wins over one in changes. The list is not sorted again, so a
        // renamed theme keeps its place.
        set({
          themes: get().themes.map((theme) =>
            theme.id === id ? { ...theme, ...changes, updatedAt } : theme,
          ),
        });
        log.info('Theme updated', { id });
      },

      removeTheme(id) {
        // An assignment to another theme survives; one to this theme goes, and its choices by hand
        // with it.
        set(({ themes, currentAssignment }) => ({
          themes: themes.filter((theme) => theme.id !== id),
          currentAssignment: currentAssignment?.themeId === id ? null : currentAssignment,
        }));
        log.info('Theme removed', { id });
      },

      setThemeAssignment(assignment) {
        // Earlier matches may point at another theme's layouts, so they do not outlive the change.
        set({ currentAssignment: assignment, matchCache: new Map() });
        log.info('Theme assigned', { themeId: assignment.themeId, themeName: assignment.themeName });
      },

      clearAssignment() {
        set({ currentAssignment: null, matchCache: new Map() });
        log.info('Theme assignment cleared');
      },

      matchDeckToLayouts(themeId, slides) {
        const layouts = get().layoutsByTheme.get(themeId);
        if (!layouts?.length) {
          log.warn('No layouts found for theme', { themeId });
          return new Map();
        }

        const defaultId = get().themes.find(({ id }) => id === themeId)?.defaultLayoutId;
        // If two slides share an id, the later one's match wins, and the logged count is of
        // distinct ids.
        const matchCache = new Map(
          slides.map((slide) => [slide.id, pickThemeLayout(slide, layouts, defaultId)]),
        );

        set({ matchCache });
        log.info('Deck matched', { themeId, matchCount: matchCache.size });
        return matchCache;
      },

      setSlideOverride(slideId, layoutId) {
        const assignment = get().currentAssignment;
        if (!assignment) {
          log.warn('Cannot set override: no theme assigned');
          return;
        }

        // Taking the slide out first serves both cases: from { a: 'x', b: 'y' }, null for a gives
        // { b: 'y' }, and 'z' gives { b: 'y', a: 'z' }. The old object is not changed.
        const { [slideId]: _replaced, ...others } = assignment.slideOverrides;
        const slideOverrides = layoutId ? { ...others, [slideId]: layoutId } : others;

        set({ currentAssignment: { ...assignment, slideOverrides } });
        log.info(layoutId ? 'Slide override set' : 'Slide override removed', { slideId, layoutId });
      },

      resetAllOverrides() {
        const assignment = get().currentAssignment;
        if (!assignment) return;

        set({ currentAssignment: { ...assignment, slideOverrides: {} } });
        // Counts the choices in the old assignment, which the set above replaced without changing
        // it.
        log.info('All overrides reset', { count: Object.keys(assignment.slideOverrides).length });
      },

      setLoading: (isLoading) => set({ isLoading }),

      setError(error) {
        set({ error });
        if (error) log.error('Theme store error', error);
      },
    }),
    { name: 'theme-store', version: 1, partialize: ({ currentAssignment }) => ({ currentAssignment }) },
  ),
);

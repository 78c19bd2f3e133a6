/*
 * Holds whether the library panel is expanded, how its cards are arranged and how wide it is.
 * Expanding and collapsing choose a view mode, and a drag derives one from the width. Only the
 * expanded flag and the mode are persisted; the width starts again at its collapsed value.
 */
import { create } from 'zustand';
import { persist } from 'zustand/middleware';
import { createRendererLogger } from '@/utils/logger';

export type PanelViewMode = 'compact' | 'list' | 'grid';

export const COLLAPSED_PANEL_WIDTH = 344;
export const EXPANDED_PANEL_MIN_WIDTH = 560;
const NARROW_PANEL_WIDTH = 500;
/** From this share of its greatest width the panel has room for two columns. */
const GRID_WIDTH_SHARE = 0.8;

interface MediaPanelStore {
  isExpanded: boolean;
  viewMode: PanelViewMode;
  /**
   * Written by `setExpanded` alone, so that expanding from 'compact' returns to the arrangement
   * used before.
   */
  lastExpandedViewMode: PanelViewMode;
  /** Follows a drag only where it matters to what is drawn, so that the cards are not laid out on every frame. */
  browserPanelWidth: number;
  setExpanded(isExpanded: boolean): void;
  toggleExpanded(): void;
  setViewMode(mode: PanelViewMode): void;
  toggleViewMode(): void;
  setBrowserPanelWidth(width: number, maxWidth: number, options?: { commit?: boolean }): void;
}

const logger = createRendererLogger('MediaPanelStore');

const isNarrow = (width: number) => width < NARROW_PANEL_WIDTH;
export const isBrowserPanelNarrow = (panel: MediaPanelStore) => isNarrow(panel.browserPanelWidth);
export const getGridColumns = (panel: MediaPanelStore) =>
  panel.isExpanded && panel.viewMode === 'grid' ? 2 : 1;

/**
 * With a `maxWidth` of 1000, 800 gives 'grid', 799 'list' and 559 'compact'. The share is tested
 * first, so with a `maxWidth` of 600 a width of 480 is already 'grid'.
 */
function viewModeForWidth(width: number, maxWidth: number): PanelViewMode {
  if (width >= maxWidth * GRID_WIDTH_SHARE) return 'grid';
  return width >= EXPANDED_PANEL_MIN_WIDTH ? 'list' : 'compact';
}

/** The library browser's size, and the arrangement of cards that goes with it. */
export const useMediaPanelStore = create<MediaPanelStore>()(
  persist(
    (set, get) => ({
      isExpanded: false,
      viewMode: 'compact',
      lastExpandedViewMode: 'grid',
      browserPanelWidth: COLLAPSED_PANEL_WIDTH,

      setExpanded(isExpanded) {
        const { viewMode, lastExpandedViewMode } = get();
        if (isExpanded === get().isExpanded) return;

        // Collapsing from 'list' remembers 'list' and shows 'compact'; expanding again finds
        // 'compact' and takes the remembered mode.
        const expandedMode = viewMode === 'compact' ? lastExpandedViewMode : viewMode;
        set({
          isExpanded,
          viewMode: isExpanded ? expandedMode : 'compact',
          lastExpandedViewMode: expandedMode,
        });
      },

      toggleExpanded: () => get().setExpanded(!get().isExpanded),

      setViewMode(viewMode) {
        const { isExpanded } = get();
        // 'compact' is accepted only while collapsed, the other two only while expanded. A refused
        // mode leaves the state as it was.
        if (isExpanded === (viewMode !== 'compact')) set({ viewMode });
        else
          logger.warn(
            `'${viewMode}' mode not allowed when panel is ${isExpanded ? 'expanded' : 'collapsed'}`,
          );
      },

      toggleViewMode() {
        if (get().isExpanded) set({ viewMode: get().viewMode === 'list' ? 'grid' : 'list' });
      },

      setBrowserPanelWidth(width, maxWidth, { commit = false } = {}) {
        const viewMode = viewModeForWidth(width, maxWidth);
        // Dragging from 600 to 700 with a `maxWidth` of 1000 stays 'list' and not narrow, so
        // nothing is set unless `commit` asks for the exact width.
        const matters = viewMode !== get().viewMode || isNarrow(width) !== isBrowserPanelNarrow(get());
        if (commit || matters) set({ browserPanelWidth: width, viewMode });
      },
    }),
    {
      name: 'kesrin-media-panel',
      partialize: ({ isExpanded, viewMode }) => ({ isExpanded, viewMode }),
      merge(stored, current) {
        // Assigning over defaults copes with nothing having been stored. For an expanded panel,
        // any mode but 'grid' is read as 'list'.
        const { isExpanded, viewMode } = Object.assign({ isExpanded: false, viewMode: '' }, stored);
        if (!isExpanded) return current;
        return { ...current, isExpanded: true, viewMode: viewMode === 'grid' ? 'grid' : 'list' };
      },
    },
  ),
);

/*
 * Holds the sizes of the workspace's panels, together with the window size they depend on. Sizes
 * the operator chose stay as chosen; the selectors clamp them to the current window when read. The
 * browser panel's width is the exception: it lives here already resolved, and each change of it is
 * passed on to the media panel store. The resize functions each give a drag that starts from the
 * present size, raises `isDragging` while it runs and commits at the end. Window resizes and flips
 * of the browser's expanded flag take effect only between a call of `followWindowAndBrowser` and
 * its clean-up.
 */
import { create } from 'zustand';
import {
  COLLAPSED_PANEL_WIDTH,
  EXPANDED_PANEL_MIN_WIDTH,
  useMediaPanelStore,
} from '@/stores/library/mediaPanelStore';
import {
  BROWSER_PANEL_MAX_FRACTION,
  checklistHeightFor,
  clampGridRightColumnWidth,
  clampTimelineHeight,
  DEFAULT_RIGHT_COLUMN_WIDTH,
  HIDDEN_BROWSER_WIDTH,
  hasRoomForAutoPilot,
  MIN_TIMELINE_HEIGHT,
} from '@/utils/workspace/panelSizes';
import type { Drag } from '@/utils/workspace/pointerDrag';

const TIMELINE_HEIGHT_KEY = 'kesrin:timelineHeight';
const CHECKLIST_HEIGHT_KEY = 'kesrin:checklistHeight';
const RIGHT_COLUMN_KEY = 'kesrin:gridRightColumnWidth';

interface PanelLayout {
  windowWidth: number;
  windowHeight: number;
  leftPanelWidth: number;
  isBrowserHidden: boolean;
  isDragging: boolean;
  /** As the operator wants it. It shows expanded only where there is room. */
  isAIPanelExpanded: boolean;
  // What the operator chose. A window that shrinks and grows again, as one that opens maximised does, comes back to it.
  chosenTimelineHeight: number;
  /** Or zero. */
  chosenChecklistHeight: number;
  chosenRightColumnWidth: number;
}

/**
 * A missing key parses to NaN and gives the fallback, as does text that does not start with a
 * number. A stored 0 is a real size and is kept, which the checklist relies on.
 */
function readStoredSize(key: string, fallback: number): number {
  const size = Number.parseInt(localStorage.getItem(key) ?? '', 10);
  return Number.isNaN(size) ? fallback : size;
}

/**
 * Worked out on each call, so the limit follows the window as it is now.
 */
const maxBrowserWidth = () => innerWidth * BROWSER_PANEL_MAX_FRACTION;

/**
 * Being hidden outranks being expanded. An expanded browser takes 30% of the window, 480 px of
 * 1600, unless `EXPANDED_PANEL_MIN_WIDTH` is more.
 */
function restingBrowserWidth(isHidden: boolean): number {
  if (isHidden) return HIDDEN_BROWSER_WIDTH;
  return useMediaPanelStore.getState().isExpanded
    ? Math.max(innerWidth * 0.3, EXPANDED_PANEL_MIN_WIDTH)
    : COLLAPSED_PANEL_WIDTH;
}

export const usePanelLayoutStore = create<PanelLayout>(() => ({
  windowWidth: innerWidth,
  windowHeight: innerHeight,
  leftPanelWidth: restingBrowserWidth(false),
  isBrowserHidden: false,
  isDragging: false,
  isAIPanelExpanded: true,
  chosenTimelineHeight: readStoredSize(TIMELINE_HEIGHT_KEY, MIN_TIMELINE_HEIGHT),
  chosenChecklistHeight: readStoredSize(CHECKLIST_HEIGHT_KEY, 0),
  chosenRightColumnWidth: readStoredSize(RIGHT_COLUMN_KEY, DEFAULT_RIGHT_COLUMN_WIDTH),
}));

const { getState: get, setState: set } = usePanelLayoutStore;

export function selectTimelineHeight(layout: PanelLayout): number {
  return clampTimelineHeight(layout.chosenTimelineHeight, layout.windowHeight);
}

/**
 * A wider browser panel can narrow this column without touching the chosen width, so the column
 * comes back once the browser gives way.
 */
export function selectGridRightColumnWidth(layout: PanelLayout): number {
  return clampGridRightColumnWidth(layout.chosenRightColumnWidth, layout.windowWidth, layout.leftPanelWidth);
}

export function selectIsAIPanelExpanded(layout: PanelLayout): boolean {
  return layout.isAIPanelExpanded && hasRoomForAutoPilot(layout.windowWidth, layout.leftPanelWidth);
}

/**
 * The one place where the width changes after the start, which keeps both stores on the same
 * value. `commit` is true only at the end of a browser drag.
 */
function applyBrowserPanelWidth(leftPanelWidth: number, commit = false): void {
  set({ leftPanelWidth });
  useMediaPanelStore.getState().setBrowserPanelWidth(leftPanelWidth, maxBrowserWidth(), { commit });
}

/**
 * The expanded flag is left as it was, so a browser shown again returns to the resting width that
 * belongs to it.
 */
export function handleCollapseToggle(shown: boolean): void {
  set({ isBrowserHidden: !shown });
  applyBrowserPanelWidth(restingBrowserWidth(!shown));
}

/** In a small window the library makes room for the panel, and the panel for the library: the last one asked for wins. */
export function handleAIPanelToggle(isExpanded: boolean): void {
  set({ isAIPanelExpanded: isExpanded });
  // Reads the wish stored just above. Nothing has to give way when the panel is closing or already
  // fits.
  if (!isExpanded || selectIsAIPanelExpanded(get())) return;

  // Must come before the next line, because the resting width is worked out from this flag.
  useMediaPanelStore.getState().setExpanded(false);
  // The subscriber below answers only to a flip of the flag. A browser dragged to just under
  // `EXPANDED_PANEL_MIN_WIDTH` already counts as not expanded, so it needs this call to become
  // narrow.
  applyBrowserPanelWidth(restingBrowserWidth(get().isBrowserHidden));
}

/** Keeps the sizes in step with the window and with the browser's expanded flag. Answers its clean-up. */
export function followWindowAndBrowser(): () => void {
  function onResize() {
    const { isBrowserHidden, isDragging, leftPanelWidth } = get();
    set({ windowWidth: innerWidth, windowHeight: innerHeight });

    // Only an expanded browser at rest is fitted to the window, and it only ever shrinks here: a
    // window that grows does not widen it again. A running drag applies the limit by itself.
    if (isBrowserHidden || isDragging || !useMediaPanelStore.getState().isExpanded) return;
    applyBrowserPanelWidth(Math.min(leftPanelWidth, maxBrowserWidth()));
  }

  // Subscribers hear of every change in that store, so the comparison lets through only a flip of
  // the flag. Without it, an unrelated change would put a dragged width back to the resting one.
  const unsubscribe = useMediaPanelStore.subscribe((panel, previous) => {
    if (panel.isExpanded === previous.isExpanded || get().isDragging) return;
    applyBrowserPanelWidth(restingBrowserWidth(get().isBrowserHidden));
  });

  // The window may have changed since the store was created, so both sizes are read again before
  // the width is handed to the media panel store.
  set({ windowWidth: innerWidth, windowHeight: innerHeight });
  applyBrowserPanelWidth(get().leftPanelWidth);
  window.addEventListener('resize', onResize);

  return () => {
    unsubscribe();
    window.removeEventListener('resize', onResize);
  };
}

function resize(
  axis: Drag['axis'],
  valueFor: Drag['valueFor'],
  show: Drag['onFrame'],
  commit: Drag['onFrame'],
): Drag {
  return {
    axis,
    valueFor,
    // The flag goes up before the size changes, so whoever hears of the new size already sees a
    // drag under way.
    onFrame(size) {
      set({ isDragging: true });
      show(size);
    },
    onEnd(size, moved) {
      // A press without movement neither changes the size nor writes to storage.
      if (moved) {
        // Still dragging while it commits, so that the dragged size is not replaced by a resting one.
        set({ isDragging: true });
        show(size);
        commit(size);
      }
      set({ isDragging: false });
    },
  };
}

/**
 * Rounded because `readStoredSize` parses whole numbers and would cut 312.6 to 312; stored this
 * way it is 313.
 */
const storeSize = (key: string) => (size: number) => localStorage.setItem(key, String(Math.round(size)));

export function browserResize(): Drag {
  const { leftPanelWidth, isBrowserHidden } = get();
  // The lower bound is applied last in `valueFor`, so it wins if the window's limit is smaller
  // still.
  const least = isBrowserHidden ? HIDDEN_BROWSER_WIDTH : COLLAPSED_PANEL_WIDTH;

  return resize(
    'x',
    (delta) => Math.max(least, Math.min(maxBrowserWidth(), leftPanelWidth + delta)),
    applyBrowserPanelWidth,
    (width) => {
      applyBrowserPanelWidth(width, true);
      useMediaPanelStore.getState().setExpanded(width >= EXPANDED_PANEL_MIN_WIDTH);
    },
  );
}

export function timelineResize(): Drag {
  // Starts from the height on screen, not the chosen one. If 500 was chosen but 300 fits, the drag
  // counts from 300 and answers at once. Moving up makes `delta` negative and the timeline taller.
  const start = selectTimelineHeight(get());

  return resize(
    'y',
    (delta) => clampTimelineHeight(start - delta, innerHeight),
    (chosenTimelineHeight) => set({ chosenTimelineHeight }),
    storeSize(TIMELINE_HEIGHT_KEY),
  );
}

/** Within the room that the checklist shares with the microphone. */
export function checklistResize(room: number): Drag {
  const start = checklistHeightFor(get().chosenChecklistHeight, room);

  return resize(
    'y',
    (delta) => checklistHeightFor(start - delta, room),
    (chosenChecklistHeight) => set({ chosenChecklistHeight }),
    storeSize(CHECKLIST_HEIGHT_KEY),
  );
}

export function gridRightColumnResize(): Drag {
  const start = selectGridRightColumnWidth(get());

  // Moving left widens the column. The browser's width is read on each frame, while the starting
  // width stays fixed.
  return resize(
    'x',
    (delta) => clampGridRightColumnWidth(start - delta, innerWidth, get().leftPanelWidth),
    (chosenRightColumnWidth) => set({ chosenRightColumnWidth }),
    storeSize(RIGHT_COLUMN_KEY),
  );
}

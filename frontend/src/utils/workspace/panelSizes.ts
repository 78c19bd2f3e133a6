import { clamp } from '@shared/utils/clamp';

export const BROWSER_PANEL_MAX_FRACTION = 0.5;
export const HIDDEN_BROWSER_WIDTH = 96;
export const MIN_TIMELINE_HEIGHT = 239.5;
export const DEFAULT_RIGHT_COLUMN_WIDTH = 400;

export const AUTOPILOT_WIDTH = 320;
export const COLLAPSED_AUTOPILOT_WIDTH = 48;

const MIN_PREVIEW_WIDTH = 300;
const MIN_RIGHT_COLUMN_WIDTH = 320;
const MIN_GRID_WIDTH = 360;
const GUTTERS_WIDTH = 28;
export const PANEL_GAP = 8;
/** What the live preview keeps when the panel under it takes its least height. */
const KEPT_PREVIEW_HEIGHT = 291;
const MIN_GRID_PANEL_HEIGHT = 200;
const TIMELINE_CHROME_HEIGHT = 82;
const MIN_CHECKLIST_HEIGHT = 150;
const MIN_MIC_HEIGHT = 150;
/** What the microphone takes until the operator decides otherwise. */
const USUAL_MIC_HEIGHT = 230;
/** The most of the window that the timeline, or the right column, may take. */
const MAX_SHARE = 0.4;

// In a window too small for both bounds, the lower one holds.

export function clampTimelineHeight(height: number, windowHeight: number): number {
  return Math.max(MIN_TIMELINE_HEIGHT, Math.min(height, windowHeight * MAX_SHARE));
}

export function clampGridRightColumnWidth(width: number, windowWidth: number, browserWidth: number): number {
  const room = windowWidth - browserWidth - GUTTERS_WIDTH - MIN_GRID_WIDTH;
  return Math.max(MIN_RIGHT_COLUMN_WIDTH, Math.min(width, windowWidth * MAX_SHARE, room));
}

export function timelineCardHeightFor(timelineHeight: number): number {
  return Math.max(timelineHeight, MIN_TIMELINE_HEIGHT) - TIMELINE_CHROME_HEIGHT;
}

export function sixteenByNineWidth(height: number): number {
  return (height * 16) / 9;
}

/** Whether the live preview keeps a useful width between the library and an expanded AutoPilot panel. */
export function hasRoomForAutoPilot(windowWidth: number, browserWidth: number): boolean {
  return windowWidth - browserWidth - GUTTERS_WIDTH - AUTOPILOT_WIDTH >= MIN_PREVIEW_WIDTH;
}

/** What the checklist takes of the room that it shares with the microphone. Zero stands for no choice. */
export function checklistHeightFor(chosen: number, room: number): number {
  const most = Math.max(MIN_CHECKLIST_HEIGHT, room - MIN_MIC_HEIGHT);
  return clamp(chosen || room - USUAL_MIC_HEIGHT, MIN_CHECKLIST_HEIGHT, most);
}

/** In the grid's right column the panel fills what the live preview leaves. */
export function gridPanelHeight(columnHeight: number, previewHeight: number): number {
  const left = Math.floor(columnHeight - previewHeight - PANEL_GAP);
  const most = Math.floor(columnHeight - Math.min(KEPT_PREVIEW_HEIGHT, previewHeight) - PANEL_GAP);
  return Math.max(0, Math.min(most, Math.max(MIN_GRID_PANEL_HEIGHT, left)));
}

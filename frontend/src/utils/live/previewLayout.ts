import type { OutputRole } from '@shared/frames/outputRole';
import type { Box } from '@shared/presets/node';

export const PREVIEW_HEADER_HEIGHT = 44;
export const PREVIEW_PADDING = 16;

const ASPECT = 16 / 9;
const TILE = { width: 224, height: 126 };
const GAP = 12;

/** The dock gives way before the hero does, down to tiles that can still be read. */
const MAX_DOCK_SHARE = 0.22;
const MIN_DOCK_SCALE = 0.45;

const WIDE_CONTROLS_WIDTH = 440;
const TOTAL_TIME_FROM_WIDTH = 340;

/** The video controls' size class in a panel of this width. */
export function videoControlsSize(stageWidth: number) {
  const isWide = stageWidth - 2 * PREVIEW_PADDING >= WIDE_CONTROLS_WIDTH;
  return { isWide, height: isWide ? 44 : 38, showsTotal: stageWidth >= TOTAL_TIME_FROM_WIDTH };
}

interface PreviewArrangement {
  activeScreenId: OutputRole;
  dockOrder: readonly OutputRole[];
  dockCollapsed: boolean;
  showVideoControls: boolean;
}

interface PreviewLayoutRequest extends PreviewArrangement {
  width: number;
  /** The room there is. With `fitContent` the stage takes no more of it than it needs. */
  height: number;
  fitContent: boolean;
}

interface PreviewLayout {
  stageHeight: number;
  screens: Partial<Record<OutputRole, Box>>;
  controlsTop: number;
}

/** Rows of tiles, each row centred. Positions are measured from the dock's top. */
function computeDockLayout(count: number, width: number, scale = 1) {
  const tile = { width: TILE.width * scale, height: TILE.height * scale };
  const perRow = Math.max(1, Math.floor((width - 2 * PREVIEW_PADDING + GAP + 0.5) / (tile.width + GAP)));
  const rows = Math.ceil(count / perRow);

  const positions = Array.from({ length: count }, (_, index): Box => {
    const row = Math.floor(index / perRow);
    const inRow = Math.min(perRow, count - row * perRow);
    const rowStart = (width - inRow * (tile.width + GAP) + GAP) / 2;
    return { x: rowStart + (index % perRow) * (tile.width + GAP), y: row * (tile.height + GAP), ...tile };
  });

  return { totalHeight: Math.max(0, rows * (tile.height + GAP) - GAP), rows, positions };
}

function dockScaleFor(count: number, width: number, dockHeight: number): number {
  const inOneRow = (width - 2 * PREVIEW_PADDING - (count - 1) * GAP) / (count * TILE.width);
  return Math.max(MIN_DOCK_SCALE, Math.min(1, inOneRow, dockHeight / TILE.height));
}

export function computePreviewLayout(request: PreviewLayoutRequest): PreviewLayout {
  const { width, height, dockOrder, dockCollapsed, fitContent } = request;
  const widestHeroHeight = (width - 2 * PREVIEW_PADDING) / ASPECT;
  const controlsReserve = request.showVideoControls ? videoControlsSize(width).height + GAP : 0;
  const besideWidestHero = height - widestHeroHeight - controlsReserve - 2 * PREVIEW_PADDING - GAP;
  const dockHeight = Math.max(height * MAX_DOCK_SHARE, fitContent ? besideWidestHero : 0);
  const dock = computeDockLayout(dockOrder.length, width, dockScaleFor(dockOrder.length, width, dockHeight));
  const dockReserve = dockCollapsed || dock.rows === 0 ? 0 : dock.totalHeight + GAP;
  const reserved = 2 * PREVIEW_PADDING + dockReserve + controlsReserve;

  const heroHeight = Math.max(0, Math.min(widestHeroHeight, height - reserved));
  const stageHeight = request.fitContent ? heroHeight + reserved : height;
  const heroTop = PREVIEW_PADDING + Math.max(0, stageHeight - reserved - heroHeight) / 2;
  const heroBottom = heroTop + heroHeight;

  const screens: PreviewLayout['screens'] = {
    [request.activeScreenId]: {
      x: (width - heroHeight * ASPECT) / 2,
      y: heroTop,
      width: heroHeight * ASPECT,
      height: heroHeight,
    },
  };

  // A collapsed dock waits just below the stage, from where it slides back in.
  const dockTop = dockCollapsed ? stageHeight + PREVIEW_PADDING : heroBottom + controlsReserve + GAP;
  for (const [index, id] of dockOrder.entries()) {
    const position = dock.positions[index];
    screens[id] = position && { ...position, y: dockTop + position.y };
  }

  return { stageHeight, screens, controlsTop: heroBottom + GAP };
}

/** The height at which the whole panel, header included, shows everything as large as its width allows. */
export function idealStageHeight(width: number, arrangement: PreviewArrangement): number {
  const room = { width, height: Number.POSITIVE_INFINITY, fitContent: true };
  return PREVIEW_HEADER_HEIGHT + computePreviewLayout({ ...arrangement, ...room }).stageHeight;
}

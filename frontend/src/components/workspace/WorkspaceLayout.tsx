/*
 * Arranges the four panels and their resize handles on one CSS grid. Sizes come from the panel
 * layout store, are turned into a grid template here, and change when a handle drags or the window
 * is resized. Switching between the two arrangements changes only the template, some styles and
 * the second handle. The panels keep their place in the tree, since moving one to another parent
 * or branch would make React mount it again.
 */
import { type ReactNode, useEffect, useRef } from 'react';
import { cn } from '@/components/ui';
import { useGridPanelHeight } from '@/hooks/autopilot/useGridPanelHeight';
import { useElementSize } from '@/hooks/workspace/useElementSize';
import {
  browserResize,
  followWindowAndBrowser,
  gridRightColumnResize,
  selectGridRightColumnWidth,
  selectIsAIPanelExpanded,
  selectTimelineHeight,
  timelineResize,
  usePanelLayoutStore,
} from '@/stores/workspace/panelLayoutStore';
import { AUTOPILOT_WIDTH, COLLAPSED_AUTOPILOT_WIDTH, PANEL_GAP } from '@/utils/workspace/panelSizes';
import { ResizeHandle } from './ResizeHandle';

interface WorkspaceLayoutProps {
  isGrid: boolean;
  browser: ReactNode;
  preview: ReactNode;
  timeline: ReactNode;
  autopilot: ReactNode;
}

/** Places the panels. Both arrangements are one tree, so that changing between them restarts no video. */
export function WorkspaceLayout({ isGrid, browser, preview, timeline, autopilot }: WorkspaceLayoutProps) {
  // Read whole, because the selectors below take the complete layout state.
  const layout = usePanelLayoutStore();
  const { leftPanelWidth, isDragging } = layout;
  const timelineHeight = selectTimelineHeight(layout);
  const rightColumnWidth = selectGridRightColumnWidth(layout);
  // Used only outside the grid arrangement. In the grid, the right column sets the width.
  const autopilotWidth = selectIsAIPanelExpanded(layout) ? AUTOPILOT_WIDTH : COLLAPSED_AUTOPILOT_WIDTH;

  const mainRef = useRef<HTMLElement>(null);
  const autopilotRef = useRef<HTMLDivElement>(null);
  // The height that preview and autopilot share in the right column, without the gap between them.
  // With 800 measured and a gap of 8, they share 792; if autopilot then gets 300, the preview
  // keeps 492.
  const columnHeight = useElementSize(mainRef).height - PANEL_GAP;
  const column = { width: rightColumnWidth, height: columnHeight };
  // Called in both arrangements, as a hook must be; `isGrid` tells it whether the answer is
  // wanted.
  const gridPanelHeight = useGridPanelHeight(autopilotRef, column, isGrid);

  // Runs once on mount, and its return value is the cleanup.
  useEffect(followWindowAndBrowser, []);

  // Each quoted row names the areas, followed by that row's height; the column widths come after
  // the slash. A dot is an empty cell. The 8px tracks hold the handles, or stay empty where
  // nothing can be resized. `minmax(0, 1fr)` lets a track shrink below the size of its content,
  // which a plain `1fr` would not. The `auto` columns follow the width set on the panel inside
  // them, so animating the panel moves its neighbours too.
  const gridTemplate = isGrid
    ? `"browser left timeline right preview" minmax(0, 1fr)
       "browser left timeline right ." ${PANEL_GAP}px
       "browser left timeline right autopilot" ${gridPanelHeight}px
       / auto 8px minmax(0, 1fr) 8px ${rightColumnWidth}px`
    : `"browser left preview . autopilot" minmax(0, 1fr)
       "lower lower lower . autopilot" 8px
       "timeline timeline timeline . autopilot" ${timelineHeight}px
       / auto 8px minmax(0, 1fr) 8px auto`;

  // The library's width transition is switched off during a drag, or the panel would trail behind
  // the pointer. Both branches of the second handle are a `ResizeHandle` in the same position, so
  // React updates one instance with other props.
  return (
    <main ref={mainRef} style={{ gridTemplate }} className="grid min-h-0 flex-1 px-2 pb-2">
      <div
        data-panel="browser"
        data-recedes
        style={{ width: leftPanelWidth }}
        className={cn(
          'panel relative [grid-area:browser]',
          !isDragging && 'transition-[width] duration-(--anim-normal)',
        )}
      >
        {browser}
      </div>
      <ResizeHandle
        label="Library width"
        orientation="vertical"
        size={leftPanelWidth}
        begin={browserResize}
        className="[grid-area:left]"
      />

      <div data-panel="preview" className="panel relative [grid-area:preview]">
        {preview}
      </div>
      {isGrid ? (
        <ResizeHandle
          label="Preview width"
          orientation="vertical"
          size={rightColumnWidth}
          begin={gridRightColumnResize}
          dataTour="livepreview.column-resize"
          className="[grid-area:right]"
        />
      ) : (
        <ResizeHandle
          label="Timeline height"
          orientation="horizontal"
          size={timelineHeight}
          begin={timelineResize}
          className="[grid-area:lower]"
        />
      )}

      <div data-panel="timeline" data-recedes className="panel relative [grid-area:timeline]">
        {timeline}
      </div>

      <div
        ref={autopilotRef}
        data-panel="autopilot"
        style={isGrid ? undefined : { width: autopilotWidth }}
        className={cn(
          'panel relative [grid-area:autopilot]',
          !isGrid && 'transition-[width] duration-(--anim-normal)',
        )}
      >
        {autopilot}
      </div>
    </main>
  );
}

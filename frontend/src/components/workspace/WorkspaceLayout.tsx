import { type ReactNode, useEffect } from 'react';
import { cn } from '@/components/ui';
import {
  browserResize,
  followWindowAndBrowser,
  gridRightColumnResize,
  selectGridRightColumnWidth,
  timelineResize,
  usePanelLayoutStore,
} from '@/stores/workspace/panelLayoutStore';
import { ResizeHandle } from './ResizeHandle';

interface WorkspaceLayoutProps {
  isGrid: boolean;
  browser: ReactNode;
  preview: ReactNode;
  timeline: ReactNode;
}

/** Places the panels. Both arrangements are one tree, so that changing between them restarts no video. */
export function WorkspaceLayout({ isGrid, browser, preview, timeline }: WorkspaceLayoutProps) {
  const layout = usePanelLayoutStore();
  const { leftPanelWidth, timelineHeight, isDragging } = layout;
  const rightColumnWidth = selectGridRightColumnWidth(layout);

  useEffect(followWindowAndBrowser, []);

  const gridTemplate = isGrid
    ? `"browser left timeline right preview" minmax(0, 1fr) / auto 8px minmax(0, 1fr) 8px ${rightColumnWidth}px`
    : `"browser left preview" minmax(0, 1fr) "lower lower lower" 8px "timeline timeline timeline" ${timelineHeight}px / auto 8px minmax(0, 1fr)`;

  return (
    <main style={{ gridTemplate }} className="grid min-h-0 flex-1 px-2 pb-2">
      <div
        data-panel="browser"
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

      <div data-panel="timeline" className="panel relative [grid-area:timeline]">
        {timeline}
      </div>
    </main>
  );
}

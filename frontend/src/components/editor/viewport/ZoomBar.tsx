/*
 * Shows the canvas zoom as a percentage, with buttons to step it, reset it or fit the canvas to
 * the screen. The buttons call the zoom service directly, and the new scale comes back through the
 * editor store, so the bar keeps no state.
 */
import { Minus, Plus } from 'lucide-react';
import { Button, IconButton } from '@/components/ui';
import { fitToScreen, resetZoom, zoomIn, zoomOut } from '@/services/editor/zoom';
import { useEditorStore } from '@/stores/editor/editorStore';
import { shortcutTooltip } from '@/utils/editor/shortcuts';

export function ZoomBar() {
  // Rounding inside the selector limits rendering to visible changes: going from 0.501 to 0.504
  // gives 50 both times and renders nothing. The store keeps the exact scale.
  const percent = useEditorStore((state) => Math.round(state.scale * 100));

  return (
    <div role="group" aria-label="Zoom" className="ml-auto flex shrink-0 items-center gap-0.5">
      <span className="mr-2 text-caption text-tertiary max-2xl:hidden">Ctrl+Scroll to zoom</span>
      <IconButton
        size="sm"
        icon={Minus}
        label="Zoom out"
        title={shortcutTooltip('zoomOut', 'Zoom out')}
        onClick={zoomOut}
      />
      <Button
        variant="ghost"
        size="sm"
        title="Click to reset to 100%"
        className="w-13 px-0 tabular-nums"
        onClick={resetZoom}
      >
        {percent}%
      </Button>
      <IconButton
        size="sm"
        icon={Plus}
        label="Zoom in"
        title={shortcutTooltip('zoomIn', 'Zoom in')}
        onClick={zoomIn}
      />
      <span className="mx-1 h-4 w-px bg-default" />
      <Button
        variant="ghost"
        size="sm"
        title={shortcutTooltip('zoomFit', 'Fit canvas to screen')}
        onClick={fitToScreen}
      >
        Fit
      </Button>
    </div>
  );
}

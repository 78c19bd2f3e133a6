/*
 * Shows the design canvas in a large scrolling area and sorts out what a pointer does on it. A
 * press either stays with the text being typed, ends a crop, or goes on to pressCanvas; a double
 * click starts editing a node, and a right click opens the canvas menu. Zoom and space panning are
 * attached straight to the DOM elements once, after mounting. The handlers read the stores at the
 * moment of the event, while the component subscribes only to what it draws. Toolbars float above,
 * outside the scrolling area, so they stay put as it scrolls.
 */
import { type MouseEvent, type PointerEvent, useLayoutEffect, useRef, useState } from 'react';
import { cn, ResourceErrorBoundary } from '@/components/ui';
import { useEditorPreferences } from '@/hooks/editor/useEditorPreferences';
import { enterCrop, exitCrop } from '@/services/editor/cropMode';
import { pressCanvas } from '@/services/editor/gestures/pressCanvas';
import { attachSpacePan } from '@/services/editor/spacePan';
import { finishTextEdit, startTextEdit } from '@/services/editor/textEditing';
import { attachZoom } from '@/services/editor/zoom';
import { useCropStore } from '@/stores/editor/cropStore';
import { selectCurrentNodes } from '@/stores/editor/editorSelectors';
import { useEditorStore } from '@/stores/editor/editorStore';
import { nodeIdAt } from '@/utils/editor/nodeElements';
import { isEditableTarget } from '@/utils/keyboard';
import { AdjustStatusLabel } from '../canvas/AdjustStatusLabel';
import { CanvasContextMenu, type CanvasMenuRequest, prepareCanvasMenu } from '../canvas/CanvasContextMenu';
import { DesignCanvas } from '../canvas/DesignCanvas';
import { DimensionTooltip } from '../canvas/DimensionTooltip';
import { SampleWordsNote } from '../canvas/SampleWordsNote';
import { CropToolbar } from '../crop/CropToolbar';
import { EditorErrorPanel } from '../EditorErrorPanel';
import { CanvasSettingsDock } from '../panels/settings/CanvasSettingsDock';
import { NodeToolbar } from '../toolbars/NodeToolbar';

const CANVAS_LABEL =
  'Design canvas. Use arrow keys to move selected elements. Shift+arrow for 10px moves. Tab to cycle through elements.';

/**
 * Flex alignment for each toolbar position: the first class places the bar vertically, the second
 * horizontally.
 */
const DOCKS = {
  bottom: 'items-end justify-center px-12',
  top: 'items-start justify-center',
  right: 'items-center justify-end',
};

function ToolbarDock() {
  const { toolbarPosition } = useEditorPreferences();
  // Reduced to a boolean, so changes within a running crop do not render the dock again.
  const isCropping = useCropStore((state) => state.session !== null);

  // The layer covers nearly the whole viewport, so it lets the pointer through and only its direct
  // children take it back. On the right, the settings dock moves inward to leave the toolbar its
  // room.
  return (
    <div
      className={cn(
        'pointer-events-none absolute inset-4 z-(--z-docked) flex *:pointer-events-auto',
        DOCKS[toolbarPosition],
      )}
    >
      {isCropping ? <CropToolbar position={toolbarPosition} /> : <NodeToolbar position={toolbarPosition} />}
      <div className={cn('absolute bottom-0', toolbarPosition === 'right' ? 'right-19' : 'right-0')}>
        <CanvasSettingsDock />
      </div>
    </div>
  );
}

function onPress(event: PointerEvent) {
  const id = nodeIdAt(event.target);
  // A press inside the text being edited is left alone, so the edit goes on and pressCanvas is not
  // called for it.
  if (id === useEditorStore.getState().editingNodeId) return;

  // Another selection takes the toolbar's fields away before they would lose the focus.
  finishTextEdit();

  // During a crop, a press outside it does nothing but end the crop. Selecting or dragging a node
  // takes another press.
  if (useCropStore.getState().session) exitCrop();
  else pressCanvas(event, id);
}

function onDoubleClick(event: MouseEvent) {
  const id = nodeIdAt(event.target);
  // A double click on the empty canvas has no node to open.
  if (id === undefined) return;

  // Both are called with the id whatever the node's kind, as no kind is tested here. The promise
  // of enterCrop is not waited for.
  startTextEdit(id);
  void enterCrop(id);
}

/** The scrolling room around the canvas, which takes the pointer for it, and the toolbars that float over it. */
export function CanvasViewport() {
  const viewportRef = useRef<HTMLDivElement>(null);
  const slideRef = useRef<HTMLDivElement>(null);
  const scale = useEditorStore((state) => state.scale);
  const { width, height } = useEditorStore((state) => state.canvasSize);
  const selectedIds = useEditorStore((state) => state.selectedIds);
  // Subscribes to the count alone, so changes that keep the number of nodes do not render the
  // viewport for it. Together with the joined selected ids it forms the reset keys of the error
  // boundary around the canvas.
  const nodeCount = useEditorStore((state) => selectCurrentNodes(state).length);
  const [menu, setMenu] = useState<CanvasMenuRequest | null>(null);

  // Runs once, before the first paint, when both refs are filled. The empty dependency list keeps
  // the listeners from being attached again on each zoom or selection.
  useLayoutEffect(() => {
    if (!viewportRef.current || !slideRef.current) return;

    // Gives the canvas the keyboard from the start. Without preventScroll the browser could scroll
    // the large area around it to bring it into view.
    slideRef.current.focus({ preventScroll: true });
    const cleanUps = [attachZoom(viewportRef.current, slideRef.current), attachSpacePan(viewportRef.current)];
    // Detaches zoom and panning when the viewport unmounts; each attach call returns its own
    // clean-up.
    return () => {
      for (const cleanUp of cleanUps) cleanUp();
    };
  }, []);

  function onContextMenu(event: MouseEvent) {
    // Inside an editable field the browser's own menu stays, with its commands for text.
    if (isEditableTarget(event.target)) return;

    event.preventDefault();
    // During a crop neither menu appears, as the browser's has already been suppressed.
    if (!useCropStore.getState().session) setMenu(prepareCanvasMenu(event));
  }

  // The slide's box takes the scaled size: a 1920 by 1080 canvas at scale 0.5 lies in 960 by 540
  // pixels, so the scrolling area grows and shrinks with the zoom.
  return (
    <div className="@container-[size] relative min-h-0 flex-1 rounded-br-lg bg-surface-3">
      {/* An opaque layer with square corners, so that the compositor can skip the workspace that lies under it. */}
      <div className="absolute inset-y-0 right-3 left-0 bg-inherit will-change-transform" />
      <div
        ref={viewportRef}
        data-canvas-viewport
        className="relative size-full overflow-scroll select-none [overflow-anchor:none] data-[pan=active]:cursor-grabbing data-[pan=ready]:cursor-grab data-pan:**:pointer-events-none!"
      >
        {/* With this much room on every side, any point of the canvas can stay under the pointer as it zooms. */}
        <div
          role="none"
          className="w-max px-[85cqw] py-[85cqh]"
          onPointerDown={onPress}
          onDoubleClick={onDoubleClick}
          onContextMenu={onContextMenu}
        >
          <div
            ref={slideRef}
            role="application"
            aria-label={CANVAS_LABEL}
            // biome-ignore lint/a11y/noNoninteractiveTabindex: the canvas takes keys of its own
            tabIndex={0}
            data-canvas-slide
            // No outline: the browser paints an outlined box again, all of it, whenever anything in it moves.
            className="relative isolate shadow-popover ring-1 ring-default outline-none focus-visible:ring-focus"
            style={{ width: width * scale, height: height * scale }}
          >
            <ResourceErrorBoundary
              boundaryName="PresetEditorCanvas"
              resetKeys={[nodeCount, selectedIds.join()]}
              fallback={(_error, reset) => <EditorErrorPanel context="canvas" onRetry={reset} />}
            >
              {/* Laid out and painted by itself, so that a drag touches nothing around the canvas. */}
              <div className="absolute size-full will-change-[opacity] contain-layout contain-size">
                <DesignCanvas />
              </div>
              <AdjustStatusLabel />
              <SampleWordsNote />
            </ResourceErrorBoundary>
          </div>
        </div>
      </div>

      <ToolbarDock />
      <DimensionTooltip />
      {menu && <CanvasContextMenu request={menu} onClose={() => setMenu(null)} />}
    </div>
  );
}

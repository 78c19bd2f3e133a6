/*
 * Draws the design surface as a stack of siblings: faded overflow first, then the background, the
 * nodes, the guides, and last the crop or transform controls and gesture marks. Sizes, selection
 * and editing state come from the editor store, while the crop, adjust and gesture stores decide
 * which extras appear. The JSX order matters, because later layers are meant to lie over earlier
 * ones.
 */
import type { CanvasSize } from '@shared/presets/canvas';
import type { PresetNode } from '@shared/presets/node';
import { useCallback } from 'react';
import { UniversalNodeRenderer } from '@/components/drawing/UniversalNodeRenderer';
import { useEditorPreferences } from '@/hooks/editor/useEditorPreferences';
import { usePixelNodes } from '@/hooks/editor/useShownNodes';
import { commitTextEdit, exitTextEdit } from '@/services/editor/textEditing';
import { useAdjustStore } from '@/stores/editor/adjustStore';
import { useCropStore } from '@/stores/editor/cropStore';
import { selectIsStreamContext } from '@/stores/editor/editorSelectors';
import { useEditorStore } from '@/stores/editor/editorStore';
import { useGestureStore } from '@/stores/editor/gestureStore';
import { isThemeNode } from '@/utils/editor/document/themeNodes';
import { CropOverlay } from '../crop/CropOverlay';
import { canvasBackgroundStyle } from '../layer/canvasBackgroundStyle';
import { EditorContentLayer } from '../layer/EditorContentLayer';
import { AdjustPreviewCanvas } from './AdjustPreviewCanvas';
import { GestureMarks } from './GestureMarks';
import { GridOverlay, LowerThirdGuideOverlay, SafeZoneOverlay } from './GuideOverlays';
import { TransformHandles } from './TransformHandles';

interface OverflowPreviewProps {
  nodes: readonly PresetNode[];
  canvas: CanvasSize;
  scale: number;
}

/** Faded copies of the nodes that stick out. The canvas covers the part of them that lies inside it. */
function OverflowPreview({ nodes, canvas, scale }: OverflowPreviewProps) {
  // Compares the plain box with the canvas edges, in canvas pixels. A box that ends exactly on an
  // edge does not count. On a canvas 1920 wide, x 1800 with width 200 reaches 2000 and sticks out.
  const sticksOut = ({ x, y, width, height }: PresetNode) =>
    x < 0 || y < 0 || x + width > canvas.width || y + height > canvas.height;
  const overflowing = nodes.filter(sticksOut);
  if (overflowing.length === 0) return null;

  // `inert` keeps the copies away from focus, clicks and assistive technology. The wrapper has the
  // canvas's size and scales from its top left corner, so that the copies keep the nodes'
  // positions.
  return (
    <div
      inert
      data-testid="editor-overflow-preview"
      className="absolute origin-top-left opacity-25"
      style={{ ...canvas, scale }}
    >
      <UniversalNodeRenderer nodes={overflowing} />
    </div>
  );
}

export function DesignCanvas() {
  const nodes = usePixelNodes();
  const canvas = useEditorStore((state) => state.canvasSize);
  const scale = useEditorStore((state) => state.scale);
  const selectedIds = useEditorStore((state) => state.selectedIds);
  const editingNodeId = useEditorStore((state) => state.editingNodeId);
  const layout = useEditorStore((state) => state.activeLayout);
  const canvasBackground = useEditorStore((state) => state.canvasBackground);
  const isStream = useEditorStore(selectIsStreamContext);
  const crop = useCropStore((state) => state.session);
  const adjust = useAdjustStore((state) => state.session);
  // Selects a boolean, not the pending entries themselves, so a drag re-renders this component
  // through it only when it starts and ends. The overflow copies are hidden in between.
  const isTransforming = useGestureStore((state) => state.pending.size > 0);
  // Undefined when no adjust session is open or when its node is not among the shown ones. Either
  // way the media overlay is left out.
  const adjusted = nodes.find((node) => node.id === adjust?.nodeId);
  const { showGrid, showSafeArea, showOverflow } = useEditorPreferences();
  // Captures the layout of this render. When an edit ends because another layout opens, the older
  // callback still names the layout in which the text was typed.
  const onEndEdit = useCallback((id: string, text: string) => commitTextEdit(layout, id, text), [layout]);

  return (
    <>
      {showOverflow && !isTransforming && <OverflowPreview nodes={nodes} canvas={canvas} scale={scale} />}
      <div
        data-testid="editor-canvas-background"
        className="absolute inset-0"
        style={canvasBackgroundStyle(isStream ? 'transparent' : canvasBackground)}
      />
      <EditorContentLayer
        nodes={nodes}
        canvasSize={canvas}
        scale={scale}
        selectedIds={selectedIds}
        editingNodeId={editingNodeId}
        croppingNodeId={crop?.nodeId}
        isThemeNode={isThemeNode}
        mediaOverlay={
          adjust && adjusted
            ? { nodeId: adjusted.id, content: <AdjustPreviewCanvas node={adjusted} session={adjust} /> }
            : undefined
        }
        onEndEdit={onEndEdit}
        onExitEdit={exitTextEdit}
      />

      {showGrid && <GridOverlay canvas={canvas} />}
      {showSafeArea && <SafeZoneOverlay canvas={canvas} scale={scale} />}
      {isStream && <LowerThirdGuideOverlay />}

      {crop && <CropOverlay session={crop} />}
      {!crop && editingNodeId === null && <TransformHandles />}
      <GestureMarks />
    </>
  );
}

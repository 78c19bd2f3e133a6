import type { CanvasSize } from '@shared/presets/canvas';
import type { PresetNode } from '@shared/presets/node';
import { sortNodesByZIndex } from '@shared/presets/stacking';
import type { MouseEvent, ReactNode, Ref } from 'react';
import { nodeDisplayLabel } from '@/utils/editor/document/nodeLabels';
import { nodeIdAt } from '@/utils/editor/nodeElements';
import { LayerNode } from './LayerNode';
import type { VideoPlayback } from './LayerVideo';
import './layer.css';

/** Pixel boxes need no canvas to be measured against. */
const UNIT_CANVAS = { width: 1, height: 1 };

interface EditorContentLayerProps {
  ref?: Ref<HTMLDivElement>;
  /** With their boxes in canvas pixels. A node that keeps its identity is not drawn again. */
  nodes: readonly PresetNode[];
  canvasSize: CanvasSize;
  scale: number;
  selectedIds?: readonly string[];
  editingNodeId: string | null;
  croppingNodeId?: string | null;
  /** Bold and italic are applied with the keyboard and stored as marks. */
  emphasisEditing?: boolean;
  /** Which nodes invite a click; all by default. */
  isTextEditable?(id: string): boolean;
  /** Which nodes wear the theme's padlock; none by default. */
  isThemeNode?(node: PresetNode): boolean;
  /** Drawn over one node's picture or video, which stands still meanwhile. */
  mediaOverlay?: { nodeId: string; content: ReactNode };
  videoPlayback?: VideoPlayback;
  onNodeClick?(event: MouseEvent, id: string): void;
  onCanvasClick?(event: MouseEvent): void;
  /** The typed text, when it differs. `onExitEdit` always follows. */
  onEndEdit?(id: string, text: string): void;
  onExitEdit?(id: string): void;
  /** Drawn over the nodes, in canvas pixels and unclipped. */
  children?: ReactNode;
}

/** A design's nodes, drawn as the outputs draw them and scaled as one piece from the top-left corner. */
export function EditorContentLayer(props: EditorContentLayerProps) {
  const {
    ref,
    nodes,
    canvasSize,
    scale,
    selectedIds = [],
    editingNodeId,
    croppingNodeId,
    mediaOverlay,
  } = props;

  function onClick(event: MouseEvent) {
    const id = nodeIdAt(event.target);
    if (id === undefined) props.onCanvasClick?.(event);
    else props.onNodeClick?.(event, id);
  }

  const scaling = { scale, '--canvas-scale': scale };

  return (
    <div
      ref={ref}
      className="absolute top-0 left-0 origin-top-left forced-color-adjust-none"
      style={{ ...canvasSize, ...scaling }}
    >
      {/* biome-ignore lint/a11y/useKeyWithClickEvents: the host handles the keys, for its whole window */}
      <div
        role="listbox"
        aria-label="Canvas elements"
        aria-multiselectable
        tabIndex={-1}
        className="isolate size-full overflow-clip outline-none"
        onClick={onClick}
      >
        {sortNodesByZIndex(nodes).map((node) => (
          <LayerNode
            key={node.id}
            node={node}
            label={nodeDisplayLabel(node, UNIT_CANVAS)}
            isSelected={selectedIds.includes(node.id)}
            isEditable={props.isTextEditable?.(node.id) ?? true}
            isEditing={node.id === editingNodeId}
            isCropping={node.id === croppingNodeId}
            isThemeOwned={props.isThemeNode?.(node) ?? false}
            emphasisEditing={props.emphasisEditing}
            mediaOverlay={mediaOverlay?.nodeId === node.id ? mediaOverlay.content : undefined}
            videoPlayback={props.videoPlayback}
            onEndEdit={props.onEndEdit}
            onExitEdit={props.onExitEdit}
          />
        ))}
      </div>
      {props.children}
    </div>
  );
}

/*
 * Draws one node of the editor canvas as an option of the surrounding listbox. The outer component
 * sets the box, the visibility, the accessible names and the data attributes that carry the node's
 * id and state. The inner one picks the content by node type: a drawing for a shape, fitted text
 * for a text, and media for the rest. Edits and playback settings pass straight through to that
 * content.
 */
import { isNodeVisible, nodeTypeOf, type PresetNode } from '@shared/presets/node';
import { type CSSProperties, memo, type ReactNode } from 'react';
import { NodeDrawing } from '@/components/drawing/NodeDrawing';
import { TextureOverlay } from '@/components/drawing/shapes/TextureOverlay';
import { FittedText } from '@/components/drawing/text/FittedText';
import { nodeBoxStyle } from '@/utils/drawing/nodeBoxStyle';
import type { VideoPlayback } from './LayerVideo';
import { NodeMedia } from './NodeMedia';
import { ThemeNodeBadge } from './ThemeNodeBadge';

interface LayerNodeProps {
  /** With its box in canvas pixels. */
  node: PresetNode;
  label: string;
  isSelected: boolean;
  isEditable: boolean;
  isEditing: boolean;
  isCropping: boolean;
  isThemeOwned: boolean;
  emphasisEditing?: boolean;
  mediaOverlay?: ReactNode;
  videoPlayback?: VideoPlayback;
  onEndEdit?(id: string, text: string): void;
  onExitEdit?(id: string): void;
}

/**
 * Spread after the box style while cropping, so that it overrides the node's own clipping and
 * rounded corners.
 */
const UNCLIPPED: CSSProperties = { overflow: 'visible', borderRadius: 0 };

function NodeContent({ node, isEditing, isCropping, mediaOverlay, ...props }: LayerNodeProps) {
  const type = nodeTypeOf(node);
  // Shapes leave here, so the texture overlay below is never laid over them.
  if (type === 'shape') return <NodeDrawing node={node} animateTextures />;

  // An overlay takes precedence over cropping as the reason to hold. Without either the value is
  // undefined and the media is not held.
  const heldFor = mediaOverlay ? 'adjust' : isCropping ? 'crop' : undefined;

  // A text gets its selected look from `isEditing`, so one that is merely selected in the editor
  // is not passed on as selected.
  return (
    <>
      {type === 'text' ? (
        <FittedText
          node={node}
          text={node.text ?? ''}
          editable={isEditing}
          isSelected={isEditing}
          emphasisEditing={props.emphasisEditing}
          onTextChange={props.onEndEdit}
          onEditEnd={props.onExitEdit}
        />
      ) : (
        <NodeMedia node={node} heldFor={heldFor} playback={props.videoPlayback}>
          {mediaOverlay}
        </NodeMedia>
      )}
      {node.texture && <TextureOverlay texture={node.texture} canAnimate />}
    </>
  );
}

/**
 * The memo compares props by identity. A changed node must therefore be a new object, and a
 * callback or overlay created anew on each render makes the node draw again.
 */
export const LayerNode = memo(function LayerNode(props: LayerNodeProps) {
  const { node, label, isSelected, isEditable, isEditing, isCropping } = props;

  // False flags become undefined, which leaves the data attribute out instead of writing "false".
  // A hidden node stays in the document and keeps its box.
  return (
    // Without a positioned parent, the node being cropped escapes the canvas's clipping.
    <div className={isCropping ? undefined : 'relative'}>
      <div
        role="option"
        // A text is named by its words.
        aria-label={node.text && node.type === 'text' ? undefined : label}
        aria-roledescription={label}
        aria-selected={isSelected}
        tabIndex={-1}
        data-node-id={node.id}
        data-editable={isEditable || undefined}
        data-editing={isEditing || undefined}
        className="editor-node"
        style={{
          ...nodeBoxStyle(node),
          ...(isCropping && UNCLIPPED),
          pointerEvents: 'auto',
          visibility: isNodeVisible(node) ? undefined : 'hidden',
        }}
      >
        <NodeContent {...props} />
        {props.isThemeOwned && <ThemeNodeBadge />}
      </div>
    </div>
  );
});

/*
 * Filters and orders a design's nodes, then puts each in a positioned box whose inside is drawn by
 * `NodeDrawing`. Excluded and invisible nodes get no element, whereas hidden ones keep theirs and
 * turn transparent, so that their opacity can run both ways. Options that are not used up here go
 * on to each drawing.
 */
import { isNodeVisible, nodeTypeOf, type PresetNode, type PresetNodeType } from '@shared/presets/node';
import { sortNodesByZIndex } from '@shared/presets/stacking';
import { memo } from 'react';
import { useTransitionsStore } from '@/stores/live/transitionsStore';
import { nodeBoxStyle } from '@/utils/drawing/nodeBoxStyle';
import { NoContent } from './NoContent';
import { type DrawingOptions, NodeDrawing } from './NodeDrawing';

export interface UniversalNodeRendererProps extends DrawingOptions {
  /** With their boxes in canvas pixels. */
  nodes: readonly PresetNode[] | null | undefined;
  excludeTypes?: readonly PresetNodeType[];
  excludeNodeIds?: Iterable<string>;
  /** Drawn transparent. When this is given, nodes fade as they enter and leave it. */
  hiddenNodeIds?: Iterable<string>;
  className?: string;
}

/** Draws a design's nodes, the same on an output, in a preview and in a thumbnail. */
export const UniversalNodeRenderer = memo(function UniversalNodeRenderer(props: UniversalNodeRendererProps) {
  const { nodes, excludeTypes = [], excludeNodeIds, hiddenNodeIds, className, ...options } = props;
  // Gives null when no hidden ids are passed, so that a change of the duration then causes no new
  // render.
  const fadeMs = useTransitionsStore((state) => (hiddenNodeIds ? state.durationMs : null));
  // Stands after the store hook, because hooks must run in the same order on every render.
  if (!nodes?.length) return <NoContent content={options.content} />;

  // A set made from undefined is empty, so both lists may be left out.
  const excluded = new Set(excludeNodeIds);
  const hidden = new Set(hiddenNodeIds);
  // Compared with null, so a duration of 0 still counts as a fade. The custom property hands the
  // same duration to the styles of descendants.
  const fade = fadeMs !== null && {
    transition: `opacity ${fadeMs}ms ease-in-out`,
    '--vis-fade-ms': `${fadeMs}ms`,
  };
  const drawn = sortNodesByZIndex(nodes).filter(
    (node) => isNodeVisible(node) && !excluded.has(node.id) && !excludeTypes.includes(nodeTypeOf(node)),
  );

  return (
    <div className={className} style={{ position: 'relative', width: '100%', height: '100%' }}>
      {drawn.map((node) => (
        <div
          key={node.id}
          data-node-id={options.emitNodeIds ? node.id : undefined}
          data-output-text-node={nodeTypeOf(node) === 'text' || undefined}
          data-visibility-fade={fade ? true : undefined}
          style={{ ...nodeBoxStyle(node), ...fade, ...(hidden.has(node.id) && { opacity: 0 }) }}
        >
          <NodeDrawing node={node} {...options} />
        </div>
      ))}
    </div>
  );
});

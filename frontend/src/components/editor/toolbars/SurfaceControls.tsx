/*
 * Renders the controls that do not depend on what fills a node's box: rounding, flips, opacity,
 * texture and arrangement. Each builds a small change from the current node and sends it through
 * onChange, and rounding appears only when the node's shape kind is a rectangle.
 */
import { shapeKindOf } from '@shared/presets/style/shapes';
import { CaretsToAxisDashedHorizontal, CaretsToAxisDashedVertical } from 'lucide-react';
import type { NodeControlProps } from '../controls/nodeControl';
import { ToolbarSeparator } from '../controls/ToolbarFrame';
import { ToolbarIconButton } from '../controls/ToolbarIconButton';
import { ArrangeControls } from './ArrangeControls';
import { OpacityPopover } from './OpacityPopover';
import { PositionInspector } from './PositionInspector';
import { RoundedCornersButton } from './RoundedCornersButton';
import { TextureControl } from './TextureControl';

/** What shapes, pictures and videos have in common. */
export function SurfaceControls(control: NodeControlProps) {
  // A flip negates the stored scale and so keeps its size: a missing scaleX counts as 1 and
  // becomes -1, and a second flip brings back 1. A scale of 1.5 becomes -1.5.
  const { node, onChange } = control;

  return (
    <>
      {shapeKindOf(node.shapeType) === 'rectangle' && <RoundedCornersButton {...control} />}
      <ToolbarIconButton
        icon={CaretsToAxisDashedVertical}
        ariaLabel="Flip horizontal"
        onClick={() => onChange({ scaleX: -(node.scaleX ?? 1) })}
      />
      <ToolbarIconButton
        icon={CaretsToAxisDashedHorizontal}
        ariaLabel="Flip vertical"
        onClick={() => onChange({ scaleY: -(node.scaleY ?? 1) })}
      />
      <ToolbarSeparator />
      <OpacityPopover value={node.opacity} onChange={(opacity) => onChange({ opacity })} />
      <TextureControl {...control} />
      <ArrangeControls>
        <PositionInspector {...control} />
      </ArrangeControls>
    </>
  );
}

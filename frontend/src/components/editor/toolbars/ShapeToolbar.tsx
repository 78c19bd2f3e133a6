/*
 * Puts together the toolbar for a shape: its fill, its border, then the controls it shares with
 * other surfaces. The same control props go to each part, so each one writes to the node through
 * the same onChange.
 */
import { isGradientFill } from '@shared/presets/style/fill';
import { ColorPickerButton } from '../color/ColorPicker';
import { HexColorPanel } from '../color/HexColorPanel';
import { Swatch } from '../color/Swatch';
import { FlyoutButton } from '../controls/FlyoutButton';
import type { NodeControlProps } from '../controls/nodeControl';
import { ToolbarSeparator } from '../controls/ToolbarFrame';
import { ToolbarIconButton } from '../controls/ToolbarIconButton';
import { useIsToolbarVertical } from '../controls/toolbarDock';
import { BorderButton } from './BorderButton';
import { SurfaceControls } from './SurfaceControls';

/**
 * A shape without a stored fill shows white here; nothing is written to the node until a color is
 * picked.
 */
function FillButton({ node: { fill = '#FFFFFF' }, onChange }: NodeControlProps) {
  const color = { value: fill, onChange: (picked: string) => onChange({ fill: picked }) };
  // Shared by both layouts below. A gradient is named by a word, as its value is no short color
  // code.
  const face = { icon: <Swatch fill={fill} />, tooltip: `Fill: ${isGradientFill(fill) ? 'Gradient' : fill}` };

  // A vertical toolbar opens the color panel in a flyout, a horizontal one uses the picker button.
  // Both get the same value and handler.
  return useIsToolbarVertical() ? (
    <FlyoutButton {...face} ariaLabel="Shape fill" width={220}>
      <HexColorPanel {...color} label="Fill Color" />
    </FlyoutButton>
  ) : (
    <ColorPickerButton
      {...color}
      mode="shape"
      trigger={(trigger) => (
        <ToolbarIconButton {...trigger} {...face} ariaLabel="Fill" label="Fill" keepsLabel />
      )}
    />
  );
}

export function ShapeToolbar(control: NodeControlProps) {
  return (
    <>
      <FillButton {...control} />
      <BorderButton {...control} />
      <ToolbarSeparator />
      <SurfaceControls {...control} />
    </>
  );
}

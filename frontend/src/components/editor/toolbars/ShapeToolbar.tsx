import { isGradientFill } from '@shared/presets/style/fill';
import { ColorPicker } from '../color/ColorPicker';
import { Swatch } from '../color/Swatch';
import type { NodeControlProps } from '../controls/nodeControl';
import { ToolbarSeparator } from '../controls/ToolbarFrame';
import { ToolbarIconButton } from '../controls/ToolbarIconButton';
import { BorderButton } from './BorderButton';
import { SurfaceControls } from './SurfaceControls';

export function ShapeToolbar(control: NodeControlProps) {
  const { fill = '#FFFFFF' } = control.node;

  return (
    <>
      <ColorPicker
        mode="shape"
        value={fill}
        onChange={(picked) => control.onChange({ fill: picked })}
        trigger={(trigger) => (
          <ToolbarIconButton
            {...trigger}
            icon={<Swatch fill={fill} />}
            ariaLabel="Shape fill"
            label="Fill"
            tooltip={`Fill: ${isGradientFill(fill) ? 'Gradient' : fill}`}
          />
        )}
      />
      <BorderButton {...control} />
      <ToolbarSeparator />
      <SurfaceControls {...control} />
    </>
  );
}

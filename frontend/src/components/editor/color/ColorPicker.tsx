/*
 * Opens a flyout in which a fill is chosen as a solid colour or, for a shape, as a gradient of two
 * colours. A fill travels as one string: `svgGradientFillOf` reads a gradient out of it, and
 * `gradientValueOf` writes an edited one back. The popover keeps no copy of the fill, so a pick
 * shows only once the caller passes the new value in. An effect's colour row wraps the same button
 * and restricts it to solid colours.
 */
import { colorToHex } from '@shared/color/color';
import { SegmentedControl } from '@/components/ui';
import {
  defaultSvgGradientFill,
  gradientValueOf,
  solidColorOfGradient,
  svgGradientFillOf,
} from '@/utils/editor/twoColorGradient';
import { Flyout, type FlyoutProps } from '../controls/Flyout';
import { SelectTrigger } from '../controls/SelectTrigger';
import { PercentSlider } from '../controls/SliderControl';
import { FieldRow } from '../controls/sections';
import { DesignColorsRow, ThemeColors } from './ColorChoices';
import { GradientEditor } from './GradientEditor';
import { HexColorField } from './HexColorField';
import { Swatch } from './Swatch';

const FILL_KINDS = [
  { value: 'solid', label: 'Solid' },
  { value: 'gradient', label: 'Gradient' },
];

interface ColorValue {
  /** A colour, "transparent" or, for a shape, a gradient fill. */
  value: string;
  /**
   * Gets the same kind of string as `value`, so a shape's handler must expect gradients too.
   */
  onChange(value: string): void;
}

interface ColorPickerPopoverProps extends ColorValue {
  /** Only a shape may take a gradient. A text and a shape show the design's own theme. */
  mode: 'text' | 'shape' | 'solid-only';
  /** With these two, an opacity row follows the hex field. */
  opacity?: number;
  onOpacityChange?(opacity: number): void;
}

function ColorPickerPopover({
  value,
  onChange,
  mode,
  opacity = 1,
  onOpacityChange,
}: ColorPickerPopoverProps) {
  // Empty for a plain colour. It selects the active segment and, for a shape, the gradient editor
  // over the solid controls.
  const gradient = svgGradientFillOf(value);
  // Gives the solid controls a plain colour to show even when a text or an effect holds a
  // gradient.
  const solid = gradient ? solidColorOfGradient(gradient) : value;

  // Acts only on a real change of kind, so choosing the current one again leaves the fill alone. A
  // new gradient starts from the present colour, or from black if that has no hex form. Going to
  // solid keeps a single colour, so switching back builds a default gradient and does not restore
  // the old one.
  function switchKind(kind: string) {
    if (kind === 'solid' && gradient) onChange(solid);
    if (kind === 'gradient' && !gradient)
      onChange(gradientValueOf(defaultSvgGradientFill(colorToHex(value) ?? '#000000')));
  }

  // The opacity row belongs to the solid controls, so it is absent while a shape has a gradient,
  // even with `onOpacityChange` given.
  return (
    <div className="flex flex-col gap-3">
      {mode === 'shape' && (
        <SegmentedControl
          fullWidth
          ariaLabel="Fill type"
          options={FILL_KINDS}
          value={gradient ? 'gradient' : 'solid'}
          onChange={switchKind}
        />
      )}
      {mode === 'shape' && gradient ? (
        <GradientEditor gradient={gradient} onChange={(edited) => onChange(gradientValueOf(edited))} />
      ) : (
        <>
          <HexColorField value={solid} onChange={onChange} />
          {onOpacityChange && (
            <FieldRow label="Opacity">
              <PercentSlider
                label="Opacity"
                showLabel={false}
                showTooltip={false}
                value={opacity}
                onChange={onOpacityChange}
              />
            </FieldRow>
          )}
          <DesignColorsRow selectedColor={solid} onSelect={onChange} />
          <ThemeColors selectedColor={solid} onSelect={onChange} followsDesign={mode !== 'solid-only'} />
        </>
      )}
    </div>
  );
}

/**
 * `trigger` is a function that receives props and must spread them on the button it returns, or
 * the button will not open the flyout.
 */
export function ColorPickerButton({
  trigger,
  placement,
  ...panel
}: ColorPickerPopoverProps & Pick<FlyoutProps, 'trigger' | 'placement'>) {
  return (
    <Flyout ariaLabel="Color picker" width={260} trigger={trigger} placement={placement}>
      <ColorPickerPopover {...panel} />
    </Flyout>
  );
}

/** The colour row of an effect. `name` tells it from the others in the same flyout. */
export function ColorRow({
  name,
  label = 'Color',
  value,
  onChange,
}: ColorValue & { name: string; label?: string }) {
  // Falls back to the raw value when there is no hex form, so the row and its accessible name
  // still say something.
  const shown = colorToHex(value) ?? value;

  return (
    <FieldRow label={label}>
      <ColorPickerButton
        mode="solid-only"
        placement="right"
        value={value}
        onChange={onChange}
        trigger={(trigger) => (
          <SelectTrigger {...trigger} aria-label={`${name} color: ${shown}`} className="h-7 w-29 pl-1">
            <Swatch fill={value} />
            <span className="truncate font-mono text-caption">{shown}</span>
          </SelectTrigger>
        )}
      />
    </FieldRow>
  );
}

import { colorToHex } from '@shared/color/color';
import { SegmentedControl, TextField } from '@/components/ui';
import {
  defaultGradient,
  gradientValueOf,
  solidColorOfGradient,
  twoColorGradientOf,
} from '@/utils/editor/twoColorGradient';
import { Flyout, type FlyoutProps } from '../controls/Flyout';
import { SelectTrigger } from '../controls/SelectTrigger';
import { FieldRow } from '../controls/sections';
import { useDraftField } from '../controls/useDraftField';
import { DesignColorsRow, ThemeColors } from './ColorChoices';
import { GradientEditor } from './GradientEditor';
import { Swatch } from './Swatch';

const FILL_KINDS = [
  { value: 'solid', label: 'Solid' },
  { value: 'gradient', label: 'Gradient' },
];

interface ColorValue {
  /** A colour, "transparent" or, for a shape, a gradient fill. */
  value: string;
  onChange(value: string): void;
}

interface ColorPanelProps extends ColorValue {
  /** Only a shape may take a gradient. A text and a shape show the design's own theme. */
  mode: 'text' | 'shape' | 'solid-only';
}

const withHash = (text: string) => `#${text.trim().replace(/^#+/, '')}`;

function HexColorField({ value, onChange }: ColorValue) {
  function commit(text: string) {
    const hex = colorToHex(text);
    if (hex) onChange(hex);
  }

  const field = useDraftField(colorToHex(value) ?? '', commit, withHash);

  return (
    <div className="flex items-center gap-2">
      <Swatch fill={value} className="size-8.5 rounded-md" />
      <TextField
        {...field}
        aria-label="Hex color"
        placeholder="#FFFFFF"
        spellCheck={false}
        onFocus={(event) => event.target.select()}
        className="flex-1 font-mono"
      />
    </div>
  );
}

function ColorPanel({ value, onChange, mode }: ColorPanelProps) {
  const gradient = twoColorGradientOf(value);
  const solid = gradient ? solidColorOfGradient(gradient) : value;

  function switchKind(kind: string) {
    if (kind === 'solid' && gradient) onChange(solid);
    if (kind === 'gradient' && !gradient)
      onChange(gradientValueOf(defaultGradient(colorToHex(value) ?? '#000000')));
  }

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
          <DesignColorsRow selectedColor={solid} onSelect={onChange} />
          <ThemeColors selectedColor={solid} onSelect={onChange} followsDesign={mode !== 'solid-only'} />
        </>
      )}
    </div>
  );
}

export function ColorPicker({
  trigger,
  placement,
  ...panel
}: ColorPanelProps & Pick<FlyoutProps, 'trigger' | 'placement'>) {
  return (
    <Flyout ariaLabel="Color picker" width={260} trigger={trigger} placement={placement}>
      <ColorPanel {...panel} />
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
  const shown = colorToHex(value) ?? value;

  return (
    <FieldRow label={label}>
      <ColorPicker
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

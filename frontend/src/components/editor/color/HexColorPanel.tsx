/*
 * Combines the hex field with a fixed grid of preset swatches. Both report through the same
 * `onChange`, and the current value comes from the caller.
 */
import { colorToHex } from '@shared/color/color';
import { Section } from '../controls/sections';
import { HexColorField } from './HexColorField';
import { SwatchButton } from './Swatch';

/** Seven to a row: greys, bright colours, deep colours. */
const PRESET_COLORS = [
  ['#FFFFFF', '#E5E7EB', '#9CA3AF', '#6B7280', '#374151', '#1A1A1A', '#000000'],
  ['#EF4444', '#F97316', '#F59E0B', '#10B981', '#3B82F6', '#8B5CF6', '#EC4899'],
  ['#7F1D1D', '#7C2D12', '#8B6914', '#065F46', '#1E3A5F', '#581C87', '#831843'],
].flat();

interface HexColorPanelProps {
  value: string;
  onChange(hex: string): void;
  label?: string;
}

/** The small colour chooser of a toolbar that stands at the side. */
export function HexColorPanel({ value, onChange, label = 'Color' }: HexColorPanelProps) {
  // A preset is marked by strict comparison with the hex form of the value. The presets must
  // therefore be written as `colorToHex` writes its result, in capitals with six digits. They must
  // also be unique, since each serves as its own key.
  return (
    <Section title={label}>
      <HexColorField value={value} onChange={onChange} />
      <div className="grid grid-cols-7 gap-1">
        {PRESET_COLORS.map((hex) => (
          <SwatchButton
            key={hex}
            fill={hex}
            aria-label={hex}
            data-tooltip={hex}
            isChosen={hex === colorToHex(value)}
            onClick={() => onChange(hex)}
            className="aspect-square size-auto"
          />
        ))}
      </div>
    </Section>
  );
}

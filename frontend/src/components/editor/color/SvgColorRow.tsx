/*
 * Lets the colours of an SVG picture be replaced one by one. The map is keyed by original colour,
 * and a colour without an entry shows unchanged. A replacement is a string or a gradient object,
 * so it is turned into a string for the picker and back into an object before it is stored. The
 * dots and the row read the same map, but only the row changes it.
 */
import type { PresetNode, SvgColorReplacement } from '@shared/presets/node';
import { Palette, RotateCcw } from 'lucide-react';
import { cn, Icon } from '@/components/ui';
import { gradientValueOf, svgGradientFillOf } from '@/utils/editor/twoColorGradient';
import { ToolbarIconButton } from '../controls/ToolbarIconButton';
import { ColorPickerButton } from './ColorPicker';
import { Swatch } from './Swatch';

/**
 * Originals beyond these get no picker, though the map may still hold entries for them.
 */
const SHOWN_COLORS = 5;
const SHOWN_DOTS = 3;

type ColorMap = NonNullable<PresetNode['svgColorMap']>;

function pickerValueOf(replacement: SvgColorReplacement): string {
  if (typeof replacement === 'string') return replacement;
  // A gradient of two colours is recognised by its `startColor`. Any other object is passed on as
  // JSON.
  return 'startColor' in replacement ? gradientValueOf(replacement) : JSON.stringify(replacement);
}

/**
 * Ignores case, because picks are stored in capitals: #ff0000 replaced by #FF0000 counts as
 * unchanged. A gradient always counts as modified.
 */
function isModified(original: string, replacement: SvgColorReplacement): boolean {
  return typeof replacement !== 'string' || replacement.toUpperCase() !== original.toUpperCase();
}

interface SvgColorRowProps {
  originalColors: readonly string[];
  colorMap?: ColorMap;
  onChange(colorMap: ColorMap): void;
}

/**
 * The default empty map lets the dots show the original colours before anything has been replaced.
 */
export function SvgColorDots({ originalColors, colorMap = {} }: Omit<SvgColorRowProps, 'onChange'>) {
  return (
    <span className="flex -space-x-1.5">
      {originalColors.slice(0, SHOWN_DOTS).map((original) => (
        <Swatch
          key={original}
          fill={pickerValueOf(colorMap[original] ?? original)}
          className="size-3.5 rounded-full"
        />
      ))}
    </span>
  );
}

/** One colour picker for each of the main colours of an SVG picture. */
export function SvgColorRow({ originalColors, colorMap = {}, onChange }: SvgColorRowProps) {
  return (
    <div className="flex items-center gap-0.5">
      <Icon icon={Palette} size={14} color="tertiary" className="mx-1" />

      {originalColors.slice(0, SHOWN_COLORS).map((original, index) => {
        const current = colorMap[original] ?? original;
        const value = pickerValueOf(current);
        const modified = isModified(original, current);
        const mark = modified ? ' (modified)' : '';

        // A pick goes into a copy of the map, so replacements of other colours survive. Picking
        // #0000ff for #ffffff adds the entry "#ffffff": "#0000FF". The reset button looks at the
        // whole map and sends an empty one, which also clears entries for colours that have no
        // picker here.
        return (
          <ColorPickerButton
            key={original}
            mode="shape"
            value={value}
            onChange={(picked) =>
              onChange({ ...colorMap, [original]: svgGradientFillOf(picked) ?? picked.toUpperCase() })
            }
            trigger={(trigger) => (
              <ToolbarIconButton
                {...trigger}
                icon={
                  <Swatch
                    fill={value}
                    className={cn('size-5 rounded-full', modified && 'ring-2 ring-focus')}
                  />
                }
                ariaLabel={`Edit color ${index + 1}: ${typeof current === 'string' ? current : 'gradient'}${mark}`}
                tooltip={`Color ${index + 1}${mark}`}
                className="px-0"
              />
            )}
          />
        );
      })}

      {Object.entries(colorMap).some(([original, current]) => isModified(original, current)) && (
        <ToolbarIconButton
          icon={RotateCcw}
          ariaLabel="Reset SVG colors"
          tooltip="Reset colors to original"
          onClick={() => onChange({})}
        />
      )}
    </div>
  );
}

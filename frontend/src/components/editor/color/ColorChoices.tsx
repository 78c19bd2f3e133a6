/*
 * Offers colours to pick from: those already in the design, and those of a theme together with a
 * custom colour button. Both groups leave the colour to the caller, marking the swatch that
 * matches `selectedColor` and reporting a pick through `onSelect`. The choice of theme does not
 * pass through the caller but goes straight to a store.
 */
import { normalizeColor } from '@shared/color/color';
import { useDesignPalette } from '@/hooks/editor/useEditorDesign';
import { useEditorStore } from '@/stores/editor/editorStore';
import { rememberColorTheme, usePickerMemory } from '@/stores/editor/pickerMemory';
import { colorThemeOf } from '@/utils/editor/colorThemes';
import { TRANSPARENT } from '@/utils/editor/twoColorGradient';
import { CustomColorButton, SwatchButton } from './Swatch';
import { ThemeDropdown } from './ThemeDropdown';

interface Choice {
  selectedColor: string;
  onSelect(color: string): void;
}

/**
 * Changes the theme of the design itself, not just what the picker shows.
 */
const setDesignTheme = (themeId: string) => useEditorStore.setState({ themeId });
/**
 * Compares normalised forms, so that two spellings of one colour can still match.
 */
const isSameColor = (a: string, b: string) => normalizeColor(a) === normalizeColor(b);

export function DesignColorsRow({ selectedColor, onSelect }: Choice) {
  const colors = useDesignPalette();
  if (colors.length === 0) return null;

  return (
    <div className="flex flex-col gap-1.5">
      <span className="eyebrow">Colors in this design</span>
      <div className="flex flex-wrap gap-1.5">
        {colors.map((color) => (
          <SwatchButton
            key={color}
            fill={color}
            aria-label={`Use color ${color}`}
            data-tooltip={color}
            isChosen={isSameColor(color, selectedColor)}
            onClick={() => onSelect(color)}
            className="rounded-full"
          />
        ))}
      </div>
    </div>
  );
}

interface ThemeColorsProps extends Choice {
  /** False for the colours of effects, which keep a theme of their own beside the design's. */
  followsDesign: boolean;
  /**
   * Puts a transparent swatch before the theme's colours.
   */
  showTransparent?: boolean;
  label?: string;
}

export function ThemeColors({
  selectedColor,
  onSelect,
  followsDesign,
  showTransparent,
  label,
}: ThemeColorsProps) {
  const designThemeId = useEditorStore((state) => state.themeId);
  // Both ids are read on every render, because hooks must not be called conditionally.
  // `followsDesign` then picks one.
  const rememberedId = usePickerMemory((memory) => memory.colorThemeId);
  // The dropdown gets the id of this resolved theme, so it names the same theme whose swatches are
  // shown.
  const theme = colorThemeOf(followsDesign ? designThemeId : rememberedId);
  // The labels serve as React keys, so they must be unique within a theme and differ from
  // "Transparent".
  const colors = showTransparent
    ? [{ hex: TRANSPARENT, label: 'Transparent' }, ...theme.colors]
    : theme.colors;

  return (
    <div className="flex flex-col gap-2">
      <ThemeDropdown
        activeThemeId={theme.id}
        onSelect={followsDesign ? setDesignTheme : rememberColorTheme}
      />
      {label && <span className="eyebrow">{label}</span>}
      <div className="flex flex-wrap gap-1.5">
        {colors.map((color) => (
          <SwatchButton
            key={color.label}
            fill={color.hex}
            aria-label={`Select ${color.label}`}
            data-tooltip={color.label}
            isChosen={isSameColor(color.hex, selectedColor)}
            onClick={() => onSelect(color.hex)}
          />
        ))}
        <CustomColorButton value={selectedColor} onChange={onSelect} />
      </div>
    </div>
  );
}

/*
 * Pairs a swatch with a text field whose draft is committed as a hex colour.
 */
import { colorToHex } from '@shared/color/color';
import { TextField } from '@/components/ui';
import { useDraftField } from '../controls/useDraftField';
import { Swatch } from './Swatch';

/**
 * Leaves exactly one leading hash: " ##aa3366 " becomes "#aa3366", and an empty text becomes "#".
 */
const withHash = (text: string) => `#${text.trim().replace(/^#+/, '')}`;

/** A fill that is no plain colour shows in the swatch, and leaves the field empty. */
export function HexColorField({ value, onChange }: { value: string; onChange(hex: string): void }) {
  // Text that gives no hex colour is dropped without calling `onChange`, so the caller keeps its
  // last colour.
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

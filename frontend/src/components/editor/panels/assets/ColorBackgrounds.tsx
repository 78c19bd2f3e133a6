/*
 * Offers gradients by category, fixed solid swatches and a free color picker, and adds the chosen
 * one to the design as a background. All three routes end in `addBackground`, which makes the node
 * from a fill string. The picker takes a detour through a native listener, so that dragging
 * through colors updates the preview without adding a node for each color passed.
 */
import { useEffect, useRef, useState } from 'react';
import { SegmentedControl } from '@/components/ui';
import { makeBackgroundFillNode } from '@/utils/editor/artwork';
import {
  BACKGROUND_CATEGORIES,
  BACKGROUND_PRESETS,
  type BackgroundCategory,
  SOLID_SWATCHES,
} from '@/utils/editor/backgroundPresets';
import { Swatch, SwatchButton } from '../../color/Swatch';
import { AssetGroup, AssetScroller } from './AssetGroup';
import { addToDesign } from './addToDesign';

/**
 * One string covers both kinds of fill: a hex color as it stands, or a gradient object as JSON
 * text.
 */
const addBackground = (fill: string) => addToDesign((canvas) => makeBackgroundFillNode(fill, canvas));

function CustomBackgroundColor() {
  const inputRef = useRef<HTMLInputElement>(null);
  // Feeds only the preview swatch and the controlled input. Nothing is added to the design until
  // the native `change` event fires.
  const [color, setColor] = useState('#1a1a1a');

  // React's `onChange` fires for every colour under the pointer; the element's own, once the choice is made.
  useEffect(() => {
    const input = inputRef.current;
    if (!input) return;

    // Reads the element and not `color`, because the effect runs once on mount and its closure
    // would keep seeing the first value, `#1a1a1a`. A pick of `#ff8800` is added as `#FF8800`.
    const add = () => addBackground(input.value.toUpperCase());
    input.addEventListener('change', add);
    // Removal needs the very function that was registered. A listener left behind by a repeated
    // effect run, as in React's Strict Mode, would add the background twice.
    return () => input.removeEventListener('change', add);
  }, []);

  // The invisible input covers the whole label, so a click anywhere on the row opens the browser's
  // color picker. The label draws the focus outline because the input itself has zero opacity.
  return (
    <label className="relative flex items-center gap-2.5 rounded-md border bg-surface-2 p-2 text-control outline-focus hover:bg-surface-3 has-focus-visible:outline-2">
      <Swatch fill={color} className="size-6" />
      Custom color
      <input
        ref={inputRef}
        type="color"
        value={color}
        onChange={(event) => setColor(event.target.value)}
        className="absolute inset-0 size-full cursor-pointer opacity-0"
      />
    </label>
  );
}

export function ColorBackgrounds() {
  // Local state, so leaving for the Media tab unmounts this component and the next visit starts at
  // `worship` again.
  const [category, setCategory] = useState<BackgroundCategory>('worship');

  return (
    <AssetScroller>
      <AssetGroup title="Atmosphere" dataTour="preseteditor.backgrounds-gradients">
        <SegmentedControl
          fullWidth
          semantics="tabs"
          ariaLabel="Atmospheres"
          options={BACKGROUND_CATEGORIES}
          value={category}
          onChange={setCategory}
          className="[&>button]:px-1"
        />
        <div className="grid grid-cols-2 gap-2">
          {BACKGROUND_PRESETS.filter((preset) => preset.category === category).map(({ name, gradient }) => (
            <button
              key={name}
              type="button"
              onClick={() => addBackground(JSON.stringify(gradient))}
              className="group flex flex-col gap-1 rounded-md text-left text-caption text-secondary hover:text-primary"
            >
              <Swatch
                fill={JSON.stringify(gradient)}
                className="aspect-video h-auto w-full rounded-md ring-strong transition group-hover:ring-2"
              />
              {name}
            </button>
          ))}
        </div>
      </AssetGroup>

      <AssetGroup title="Solid Colors" dataTour="preseteditor.backgrounds-colors">
        <div className="grid grid-cols-4 gap-2">
          {SOLID_SWATCHES.map(({ hex, label }) => (
            <SwatchButton
              key={hex}
              fill={hex}
              aria-label={label}
              data-tooltip={label}
              onClick={() => addBackground(hex)}
              className="h-9 w-full rounded-md"
            />
          ))}
        </div>
        <CustomBackgroundColor />
      </AssetGroup>
    </AssetScroller>
  );
}

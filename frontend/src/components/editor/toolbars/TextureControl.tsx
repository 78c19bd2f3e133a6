/*
 * Lets a node's texture be chosen and tuned in a flyout. The stored texture may be partial, so it
 * is first laid over a full set of defaults, and the result feeds every field. Each edit then
 * writes that whole texture back with one part changed. The type decides what else is shown:
 * without a definition for it there is only the type list, and the animation switch appears only
 * for kinds that support it.
 */
import type { NodeTexture } from '@shared/presets/node';
import { Grip } from 'lucide-react';
import { useState } from 'react';
import {
  DEFAULT_TEXTURE_TYPE,
  TEXTURE_KINDS,
  textureDefinitionOf,
} from '@/components/drawing/shapes/textures';
import { MenuItem, SegmentedControl, ToggleSwitch } from '@/components/ui';
import { Flyout } from '../controls/Flyout';
import { FlyoutButton } from '../controls/FlyoutButton';
import type { NodeControlProps } from '../controls/nodeControl';
import { SelectTrigger } from '../controls/SelectTrigger';
import { SliderControl } from '../controls/SliderControl';
import { FieldRow, Fold, Section } from '../controls/sections';

/**
 * Required makes the type checker insist on a value for each field, so the controls below never
 * have to handle a missing one.
 */
const DEFAULT_TEXTURE: Required<NodeTexture> = {
  type: DEFAULT_TEXTURE_TYPE,
  intensity: 50,
  theme: 'dark',
  animate: false,
  scale: 1,
  offset: { x: 0, y: 0 },
};

/**
 * Shaped like a texture definition so that it can stand in the same list. It shares its id with
 * the default type, so choosing it stores that type rather than removing the texture.
 */
const NO_TEXTURE = { id: DEFAULT_TEXTURE_TYPE, label: 'None', description: 'No texture' };

const THEMES = [
  { value: 'light', label: 'Light', tooltip: 'Light texture (white) - for dark backgrounds' },
  { value: 'dark', label: 'Dark', tooltip: 'Dark texture (black) - for light backgrounds' },
] as const;

/**
 * For the sliders under Advanced, which commit on release; the intensity slider does not get this
 * setting.
 */
const FINE_SLIDER = { commitOnRelease: true, showTooltip: false };
/**
 * Offsets run from -20 to 20 percent, and the fill starts at 0, the middle of the track, so it
 * shows direction as well as amount.
 */
const OFFSET_SLIDER = { min: -20, max: 20, unit: '%', fillOrigin: 0, ...FINE_SLIDER };

function TextureTypeSelect({
  chosen,
  onChange,
}: {
  /**
   * Only id, label and description are needed, so a real definition and the "None" entry can both
   * be passed.
   */
  chosen: typeof NO_TEXTURE;
  onChange(type: string): void;
}) {
  // "None" heads the list, and the tick goes to the entry whose id equals the chosen one.
  return (
    <Flyout
      role="listbox"
      ariaLabel="Texture type options"
      maxHeight={320}
      trigger={(trigger) => (
        <SelectTrigger {...trigger} aria-label={`Texture type: ${chosen.label}`}>
          {chosen.label}
        </SelectTrigger>
      )}
    >
      {(close) =>
        [NO_TEXTURE, ...TEXTURE_KINDS].map(({ id, label, description }) => (
          <MenuItem
            key={id}
            role="option"
            subtitle={description}
            checked={id === chosen.id}
            onClick={() => {
              // The choice is reported before the flyout closes. Clicking the entry that is
              // already ticked reports it again.
              onChange(id);
              close();
            }}
          >
            {label}
          </MenuItem>
        ))
      }
    </Flyout>
  );
}

export function TextureControl({ node, onChange }: NodeControlProps) {
  // Held above the part that goes away with "None", so the fold is as it was left when a texture
  // is chosen again.
  const [isAdvancedOpen, setAdvancedOpen] = useState(false);
  // The merge is one level deep: a stored offset replaces the default offset as a whole.
  const texture = { ...DEFAULT_TEXTURE, ...node.texture };
  const definition = textureDefinitionOf(texture.type);
  // A type that has no definition is shown as "None", and the badge and the settings go with it.
  const chosen = definition ?? NO_TEXTURE;

  // Writes a complete texture, defaults included. On a node with none, choosing a type stores it
  // with intensity 50, theme dark, scale 1 and a zero offset. Switching to "None" keeps the other
  // settings for the next choice. As this merge is shallow too, the position sliders spread the
  // old offset themselves; otherwise setting x would drop y.
  const edit = (changes: NodeTexture) => onChange({ texture: { ...texture, ...changes } });

  return (
    <FlyoutButton
      icon={Grip}
      ariaLabel="Node texture"
      readout={chosen.label}
      tooltip={`Texture: ${chosen.label}`}
      badge={definition !== undefined}
      width={256}
    >
      <Section title="Node texture">
        <TextureTypeSelect chosen={chosen} onChange={(type) => edit({ type })} />

        {definition && (
          <>
            <FieldRow label="Color">
              <SegmentedControl
                ariaLabel="Texture color"
                options={THEMES}
                value={texture.theme}
                onChange={(theme) => edit({ theme })}
              />
            </FieldRow>
            <SliderControl
              label="Intensity"
              showTooltip={false}
              unit="%"
              value={texture.intensity}
              onChange={(intensity) => edit({ intensity })}
            />
            {definition.supportsAnimation && (
              <FieldRow label="Animate">
                <ToggleSwitch
                  label={`Animate ${definition.label.toLowerCase()}`}
                  checked={texture.animate}
                  onChange={(animate) => edit({ animate })}
                />
              </FieldRow>
            )}
            <Fold label="Advanced" open={isAdvancedOpen} onToggle={setAdvancedOpen}>
              <SliderControl
                {...FINE_SLIDER}
                label="Scale"
                unit="×"
                min={0.5}
                max={3}
                step={0.1}
                value={texture.scale}
                onChange={(scale) => edit({ scale })}
              />
              <SliderControl
                {...OFFSET_SLIDER}
                label="Position X"
                value={texture.offset.x}
                onChange={(x) => edit({ offset: { ...texture.offset, x } })}
              />
              <SliderControl
                {...OFFSET_SLIDER}
                label="Position Y"
                value={texture.offset.y}
                onChange={(y) => edit({ offset: { ...texture.offset, y } })}
              />
            </Fold>
          </>
        )}
      </Section>
    </FlyoutButton>
  );
}

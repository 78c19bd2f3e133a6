/*
 * Edits a text shadow through preset tiles and a fold of finer sliders. The stored offset is x and
 * y, but the sliders work with distance and direction, so the value is converted to polar form on
 * each render and back on each edit. A finer edit goes out as the whole shadow with its changes
 * merged in, while a preset replaces it entirely.
 */
import type { NodeShadow } from '@shared/presets/node';
import { cssShadowOf } from '@shared/presets/style/shadow';
import {
  SHADOW_STYLES,
  shadowOffsetFromPolar,
  shadowOffsetToPolar,
  shadowStyleOf,
  shadowStyleValue,
} from '@shared/presets/style/shadowStyles';
import { useState } from 'react';
import { cn } from '@/components/ui';
import { ColorRow } from '../color/ColorPicker';
import { PercentSlider, SliderControl } from '../controls/SliderControl';
import { Fold, Section } from '../controls/sections';

/**
 * Direction in degrees that the slider starts from while the offset is still zero.
 */
const DOWNWARD = 90;

interface ShadowStyleTileProps {
  label: string;
  shadow?: NodeShadow;
  isActive: boolean;
  lightGround?: boolean;
  onClick(): void;
}

/**
 * The active tile ignores clicks, so pressing it again does not send its value a second time.
 */
function ShadowStyleTile({ label, shadow, isActive, lightGround, onClick }: ShadowStyleTileProps) {
  return (
    <button
      type="button"
      aria-pressed={isActive}
      onClick={isActive ? undefined : onClick}
      className="flex flex-col gap-1 rounded-sm text-caption text-secondary hover:text-primary aria-pressed:font-medium aria-pressed:text-accent-text"
    >
      <span
        aria-hidden
        style={{ textShadow: cssShadowOf(shadow) }}
        className={cn(
          'grid h-9 w-full place-items-center overflow-hidden rounded-sm text-h2 font-bold text-on-color',
          lightGround ? 'bg-sample-light' : 'bg-sample',
          isActive && 'ring-2 ring-focus ring-offset-1 ring-offset-raised',
        )}
      >
        Aa
      </span>
      {label}
    </button>
  );
}

/**
 * Kept by the caller, so whether the fold is open does not depend on this section staying mounted.
 */
export interface AdvancedState {
  advancedOpen: boolean;
  onAdvancedOpenChange(open: boolean): void;
}

interface ShadowSectionProps extends AdvancedState {
  value: NodeShadow | undefined;
  onChange(shadow: NodeShadow): void;
}

export function ShadowSection({ value, onChange, advancedOpen, onAdvancedOpenChange }: ShadowSectionProps) {
  // An offset of zero has no direction, so the slider keeps its own until there is a distance again.
  const [rememberedDirection, setRememberedDirection] = useState(DOWNWARD);

  // A text without a shadow is shown as the standard style switched off, which gives the sliders
  // values to display and a first edit a full shadow to build on.
  const shadow = value ?? { ...shadowStyleValue('standard'), enabled: false };
  // A shadow with no enabled field counts as on; only an explicit false turns it off.
  const isOn = shadow.enabled !== false;
  // Left undefined while the shadow is off, so None is the only active tile even if the values
  // still match a style.
  const matchedStyle = isOn ? shadowStyleOf(shadow) : undefined;
  const { distance, angle } = shadowOffsetToPolar(shadow.offset);
  const direction = distance === 0 ? rememberedDirection : angle;

  // The order of the spreads matters: any edit turns the shadow on, but { enabled: false } from
  // the None tile comes last and wins.
  const edit = (changes: Partial<NodeShadow>) => onChange({ ...shadow, enabled: true, ...changes });

  function moveTo(newDistance: number, newDirection: number) {
    // Remembered on every move, even at distance 0. Dragging a shadow at 120° down to 0 keeps 120
    // here, so raising the offset to 10 brings it back at 120° and not at the start value.
    setRememberedDirection(newDirection);
    edit({ offset: shadowOffsetFromPolar(newDistance, newDirection) });
  }

  return (
    <Section title="Shadow">
      <div className="grid grid-cols-4 gap-2">
        <ShadowStyleTile label="None" isActive={!isOn} onClick={() => edit({ enabled: false })} />
        {SHADOW_STYLES.map((style) => (
          <ShadowStyleTile
            key={style.key}
            label={style.label}
            shadow={style.value}
            lightGround={style.previewOnLight}
            isActive={style.key === matchedStyle}
            onClick={() => onChange(shadowStyleValue(style.key))}
          />
        ))}
      </div>

      <Fold
        label="Advanced"
        dataTour="preseteditor.effects-advanced"
        disabled={!isOn}
        open={advancedOpen}
        onToggle={onAdvancedOpenChange}
      >
        <SliderControl
          label="Offset"
          max={30}
          unit="px"
          value={distance}
          onChange={(to) => moveTo(to, direction)}
        />
        <SliderControl
          label="Direction"
          max={360}
          step={5}
          unit="°"
          value={direction}
          onChange={(to) => moveTo(distance, to)}
        />
        <SliderControl
          label="Blur"
          max={16}
          unit="px"
          value={shadow.radius ?? 0}
          onChange={(radius) => edit({ radius })}
        />
        <PercentSlider
          label="Shadow opacity"
          value={shadow.opacity ?? 1}
          onChange={(opacity) => edit({ opacity })}
        />
        <ColorRow name="Shadow" value={shadow.color ?? '#000000'} onChange={(color) => edit({ color })} />
      </Fold>
    </Section>
  );
}

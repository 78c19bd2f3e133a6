/*
 * Edits a gradient of two colours, one end at a time. The presets at the top replace the whole
 * gradient, while the swatches below change only the channel whose button is pressed. Which
 * channel is active is the only state kept here; the gradient comes from the caller, and each
 * change goes back as a new object.
 */
import { colorToHex } from '@shared/color/color';
import { useState } from 'react';
import {
  GRADIENT_PRESETS,
  type GradientChannel,
  gradientValueOf,
  solidColorOfGradient,
  TRANSPARENT,
  type TwoColorGradient,
} from '@/utils/editor/twoColorGradient';
import { DesignColorsRow, ThemeColors } from './ColorChoices';
import { Swatch } from './Swatch';

/**
 * Sets the order of the two buttons. The entries are also the gradient's own property names, used
 * to read and write its colours.
 */
const CHANNELS: GradientChannel[] = ['startColor', 'endColor'];
const CHANNEL_NAMES = { startColor: 'Start', endColor: 'End' };

interface GradientEditorProps {
  gradient: TwoColorGradient;
  onChange(gradient: TwoColorGradient): void;
}

export function GradientEditor({ gradient, onChange }: GradientEditorProps) {
  const [activeChannel, setActiveChannel] = useState<GradientChannel>('endColor');
  // Taken anew from the gradient on each render, so the presets follow its colours. A preset's
  // preview and its click both use `from(base)`, so what is shown is what gets applied.
  const base = solidColorOfGradient(gradient);

  // Shared by the theme swatches and the design swatches, so both mark and change the same
  // channel.
  const choice = {
    selectedColor: gradient[activeChannel],
    // Replaces one channel in a copy and keeps the rest. With the start active, picking #AA3366 on
    // a gradient from #111111 to #222222 gives #AA3366 to #222222. A colour without a hex form is
    // stored as it came.
    onSelect: (color: string) => onChange({ ...gradient, [activeChannel]: colorToHex(color) ?? color }),
  };

  return (
    <>
      <div className="grid grid-cols-4 gap-1.5">
        {GRADIENT_PRESETS.map(({ label, from }) => (
          <button
            key={label}
            type="button"
            onClick={() => onChange(from(base))}
            className="flex flex-col gap-1 rounded-sm text-micro text-secondary hover:text-primary"
          >
            <Swatch fill={gradientValueOf(from(base))} className="h-8 w-full rounded-sm" />
            {label}
          </button>
        ))}
      </div>

      <div className="flex flex-col gap-1.5 border-b pb-3">
        <Swatch fill={gradientValueOf(gradient)} className="h-7 w-full rounded-sm" />
        <div className="grid grid-cols-2 gap-1.5">
          {CHANNELS.map((channel) => (
            <button
              key={channel}
              type="button"
              aria-pressed={channel === activeChannel}
              onClick={() => setActiveChannel(channel)}
              className="flex items-center gap-2 rounded-sm border border-default p-1.5 text-left text-caption hover:bg-hover aria-pressed:border-focus aria-pressed:bg-accent-soft"
            >
              <Swatch fill={gradient[channel]} className="size-6" />
              <span className="min-w-0">
                <span className="block font-medium">{CHANNEL_NAMES[channel]}</span>
                <span className="block truncate text-micro text-secondary">
                  {gradient[channel] === TRANSPARENT ? 'Transparent' : gradient[channel]}
                </span>
              </span>
            </button>
          ))}
        </div>
        <p className="text-micro text-tertiary">Select a channel, then pick a color below</p>
      </div>

      <ThemeColors
        {...choice}
        followsDesign
        showTransparent
        label={`${CHANNEL_NAMES[activeChannel]} Color`}
      />
      <DesignColorsRow {...choice} />
    </>
  );
}

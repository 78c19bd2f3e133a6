import { colorToHex } from '@shared/color/color';
import { contrastColorFor, fillCss } from '@shared/presets/style/fill';
import { Check, Pipette } from 'lucide-react';
import type { ComponentProps } from 'react';
import { cn, Icon } from '@/components/ui';

// Under an opaque fill the ground would only show as a fringe at the corners.
const SEE_THROUGH = /transparent|rgba|hsla|#[\da-f]{8}/i;

/** A patch of a colour or a gradient fill, over a ground that shows what is transparent in it. */
export function Swatch({ fill, className, children }: { fill: string } & ComponentProps<'span'>) {
  return (
    <span
      className={cn(
        'block size-4.5 shrink-0 rounded-xs',
        SEE_THROUGH.test(fill) && 'checkerboard-grey',
        className,
      )}
    >
      <span
        style={{ background: fillCss(fill) }}
        className="grid size-full place-items-center rounded-[inherit] inset-ring inset-ring-strong/70"
      >
        {children}
      </span>
    </span>
  );
}

interface SwatchButtonProps extends ComponentProps<'button'> {
  fill: string;
  isChosen?: boolean;
}

export function SwatchButton({ fill, isChosen, className, ...button }: SwatchButtonProps) {
  const hex = colorToHex(fill);

  return (
    <button
      type="button"
      aria-pressed={isChosen}
      {...button}
      className={cn('size-7 rounded-sm transition motion-safe:hover:scale-105', className)}
    >
      <Swatch fill={fill} className="size-full rounded-[inherit]">
        {isChosen && <Check size={14} color={hex ? contrastColorFor(hex) : undefined} />}
      </Swatch>
    </button>
  );
}

/** Opens the system's colour chooser. It reports every colour that the pointer passes over. */
export function CustomColorButton({ value, onChange }: { value: string; onChange(color: string): void }) {
  return (
    <label
      data-tooltip="Pick custom color"
      className="relative grid size-7 place-items-center rounded-sm border border-dashed border-strong text-secondary outline-focus hover:bg-hover has-focus-visible:outline-2"
    >
      <Icon icon={Pipette} size={14} />
      <input
        type="color"
        aria-label="Custom color"
        value={colorToHex(value) ?? '#000000'}
        onChange={(event) => onChange(event.target.value.toUpperCase())}
        className="absolute inset-0 size-full cursor-pointer opacity-0"
      />
    </label>
  );
}

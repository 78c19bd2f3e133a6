import { Mic } from 'lucide-react';
import type { ComponentProps } from 'react';
import { cn, Icon, Spinner } from '@/components/ui';
import { CompanionPhoneIcon } from './CompanionPhoneIcon';
import { HoldRing } from './HoldRing';
import { OrbArt } from './OrbArt';

interface MicOrbProps {
  phase: 'off' | 'starting' | 'on';
  /** A phone is listened to. */
  isPhone: boolean;
  /** What the orb is doing, or what a click does. */
  label: string;
  hint: string | null;
  hold: { isHolding: boolean; holdMs: number };
  /** What a press does. */
  pressProps: ComponentProps<'button'>;
  className?: string;
}

/** The microphone's button, which shows that it hears. */
export function MicOrb({ phase, isPhone, label, hint, hold, pressProps, className }: MicOrbProps) {
  const isLive = phase === 'on';

  return (
    <button
      // A button of its own, so that letting go of the phone's is no click that starts this computer's microphone.
      key={isPhone ? 'phone' : 'computer'}
      type="button"
      aria-label={label}
      aria-pressed={isLive}
      data-tooltips-beside
      data-tooltip={hint ?? undefined}
      {...pressProps}
      className={cn('relative grid aspect-square shrink-0 place-items-center rounded-full', className)}
    >
      <OrbArt isLive={isLive} />
      <span
        className={cn(
          'relative grid w-[max(24%,18px)] place-items-center',
          isLive ? 'text-[#1d2030]' : 'text-primary',
        )}
      >
        {phase === 'starting' && <Spinner size="sm" label="" />}
        {phase !== 'starting' &&
          (isPhone ? <CompanionPhoneIcon /> : <Icon icon={Mic} className="size-full" />)}
      </span>
      {isPhone && <HoldRing {...hold} className="inset-[24%] text-[#1d2030]" />}
    </button>
  );
}

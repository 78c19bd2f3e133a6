import { Mic } from 'lucide-react';
import { cn, Icon, Spinner } from '@/components/ui';
import { useHoldToConfirm } from '@/hooks/autopilot/useHoldToConfirm';
import { CompanionPhoneIcon } from './CompanionPhoneIcon';
import { OrbArt } from './OrbArt';

interface MicOrbProps {
  phase: 'off' | 'starting' | 'on';
  /** A phone is listened to. It cannot be turned on again from here, so it takes a press and hold to turn it off. */
  isPhone: boolean;
  /** What the orb is doing, or what a click does. */
  label: string;
  hint: string | null;
  onToggle(): void;
  className?: string;
}

/** The microphone's button, which shows that it hears. */
export function MicOrb({ phase, isPhone, label, hint, onToggle, className }: MicOrbProps) {
  const isLive = phase === 'on';
  const { isHolding, holdMs, holdProps } = useHoldToConfirm(onToggle);

  return (
    <button
      // A button of its own, so that letting go of the phone's is no click that starts this computer's microphone.
      key={isPhone ? 'phone' : 'computer'}
      type="button"
      aria-label={label}
      aria-pressed={isLive}
      data-tooltips-beside
      data-tooltip={hint ?? undefined}
      {...(isPhone ? holdProps : { onClick: onToggle })}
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
      {isPhone && (
        <svg aria-hidden viewBox="0 0 100 100" className="absolute inset-[24%] -rotate-90">
          <circle cx="50" cy="50" r="47" className="fill-none stroke-[#1d2030]/15 stroke-4" />
          <circle
            cx="50"
            cy="50"
            r="47"
            pathLength="1"
            strokeDasharray="1"
            strokeDashoffset={isHolding ? 0 : 1}
            style={{ transition: `stroke-dashoffset ${isHolding ? holdMs : 0}ms linear` }}
            className="fill-none stroke-danger stroke-4"
          />
        </svg>
      )}
    </button>
  );
}

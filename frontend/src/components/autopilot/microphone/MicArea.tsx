/*
 * Starts and stops listening from a large orb or, in the folded panel, from a small button. Both
 * get their phase and press behaviour from useMicButton, which joins the state of this computer's
 * microphone with the chosen input source. MicArea adds the indicator, the voice animation on its
 * own element and the microphone menu. Hints and labels are worked out from phase, source and
 * failure.
 */
import { Mic, MicOff, Smartphone } from 'lucide-react';
import { useRef } from 'react';
import { cn, IconButton } from '@/components/ui';
import { useHoldToConfirm } from '@/hooks/autopilot/useHoldToConfirm';
import { useListeningIndicator } from '@/hooks/autopilot/useListeningIndicator';
import { useVoiceAnimation } from '@/hooks/autopilot/useVoiceAnimation';
import { useOnlineGuard } from '@/hooks/workspace/useOnlineGuard';
import { stopActiveSource } from '@/services/autopilot/listening/inputSource';
import { startWithConsent } from '@/services/autopilot/listening/startWithConsent';
import { useAutopilotControlStore } from '@/stores/autopilot/autopilotControlStore';
import { useMicrophoneStore } from '@/stores/autopilot/microphoneStore';
import { HoldRing } from './HoldRing';
import { ListeningDots } from './ListeningDots';
import { MicMenu } from './MicMenu';
import { MicOrb } from './MicOrb';

const HOLD_HINT = 'Hold to turn off phone mic';

/**
 * Shared by the orb and the folded button, so both react alike. Starting goes through the online
 * guard and startWithConsent. In any phase but 'off' a press stops the source, so pressing during
 * 'starting' cancels.
 */
function useMicButton() {
  const { phase: ownPhase, failure } = useMicrophoneStore();
  const isPhone = useAutopilotControlStore(({ inputSource }) => inputSource === 'mobile-mic');
  const { guardOnlineAction } = useOnlineGuard();
  // With the phone as source the phase is 'on', whatever this computer's microphone is doing. So
  // toggle can only stop the phone, not start it.
  const phase = isPhone ? 'on' : ownPhase;

  // Turning it off needs no internet.
  const toggle = () =>
    phase === 'off' ? guardOnlineAction(startWithConsent, 'AutoPilot') : stopActiveSource();
  const { holdProps, ...hold } = useHoldToConfirm(toggle);

  // pressProps holds either the hold handlers or a plain onClick, not both, as a click would end
  // the phone's source without the hold. What else useHoldToConfirm returns travels in hold, for
  // the ring.
  return {
    phase,
    isPhone,
    failure,
    hold,
    /** A phone's microphone cannot be turned on again from here, so it takes a press and hold to turn it off. */
    pressProps: isPhone ? holdProps : { onClick: toggle },
  };
}

/** Has AutoPilot listen, and shows how that goes. In little height it is one row. */
export function MicArea({ isRow }: { isRow: boolean }) {
  const { failure, ...button } = useMicButton();
  const indicator = useListeningIndicator();
  const areaRef = useRef<HTMLDivElement>(null);
  useVoiceAnimation(areaRef, button.phase === 'on');
  // Used while the phase is not 'on', and a failure's reason or title takes its place.
  const whileOff = button.phase === 'starting' ? 'Initializing…' : 'Click to start';
  const whileOn = button.isPhone ? HOLD_HINT : 'Listening...';
  // On this computer the label says 'Listening...' while the hint tells what a click does. For a
  // phone both are the hold hint.
  const stopHint = button.isPhone ? whileOn : 'Click to stop';

  return (
    <div
      ref={areaRef}
      data-tour="aipanel.mic"
      className={cn(
        'relative flex items-center',
        isRow
          ? 'gap-3 border-b px-3 py-1.5'
          : 'min-h-0 flex-1 flex-col justify-center gap-2 px-6 [anchor-name:--mic-area] [container-type:size]',
      )}
    >
      <MicOrb
        {...button}
        label={button.phase === 'on' ? whileOn : (failure?.reason ?? whileOff)}
        hint={button.phase === 'on' ? stopHint : (failure?.reason ?? null)}
        className={isRow ? 'w-11' : 'w-[min(100cqh-64px,190px)]'}
      />
      <ListeningDots {...indicator} label={indicator.label || (failure?.title ?? whileOff)} inline={isRow} />
      <span className={isRow ? 'ml-auto' : 'absolute top-1.5 right-2'}>
        <MicMenu />
      </span>
    </div>
  );
}

/** For the folded panel. */
export function FoldedMicButton() {
  const { phase, isPhone, hold, pressProps } = useMicButton();
  const label = { off: 'Start listening', starting: 'Cancel', on: 'Stop listening' }[phase];
  // Shows the crossed-out microphone during 'starting' too, because a press then cancels.
  const ownIcon = phase === 'off' ? Mic : MicOff;

  return (
    <span className="relative grid">
      <IconButton
        // As the orb: letting go of the phone's button is no click on this computer's.
        key={isPhone ? 'phone' : 'computer'}
        size="sm"
        icon={isPhone ? Smartphone : ownIcon}
        label={isPhone ? HOLD_HINT : label}
        aria-pressed={phase !== 'off'}
        className={isPhone ? 'rounded-full' : undefined}
        {...pressProps}
      />
      {isPhone && <HoldRing {...hold} className="inset-0 text-accent-text" />}
    </span>
  );
}

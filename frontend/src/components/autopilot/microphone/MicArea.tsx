import { Mic, MicOff } from 'lucide-react';
import { useRef } from 'react';
import { cn, IconButton } from '@/components/ui';
import { useListeningIndicator } from '@/hooks/autopilot/useListeningIndicator';
import { useVoiceAnimation } from '@/hooks/autopilot/useVoiceAnimation';
import { useOnlineGuard } from '@/hooks/workspace/useOnlineGuard';
import { stopActiveSource } from '@/services/autopilot/listening/inputSource';
import { startWithConsent } from '@/services/autopilot/listening/startWithConsent';
import { useAutopilotControlStore } from '@/stores/autopilot/autopilotControlStore';
import { useMicrophoneStore } from '@/stores/autopilot/microphoneStore';
import { ListeningDots } from './ListeningDots';
import { MicMenu } from './MicMenu';
import { MicOrb } from './MicOrb';

function useMicButton() {
  const { phase: ownPhase, error } = useMicrophoneStore();
  const isPhone = useAutopilotControlStore(({ inputSource }) => inputSource === 'mobile-mic');
  const { guardOnlineAction } = useOnlineGuard();
  const phase = isPhone ? 'on' : ownPhase;

  return {
    phase,
    isPhone,
    error,
    // Turning it off needs no internet.
    onToggle: () => (phase === 'off' ? guardOnlineAction(startWithConsent, 'AutoPilot') : stopActiveSource()),
  };
}

/** Has AutoPilot listen, and shows how that goes. In little height it is one row. */
export function MicArea({ isRow }: { isRow: boolean }) {
  const { error, ...button } = useMicButton();
  const indicator = useListeningIndicator();
  const areaRef = useRef<HTMLDivElement>(null);
  useVoiceAnimation(areaRef, button.phase === 'on');
  const whileOff = button.phase === 'starting' ? 'Initializing…' : 'Click to start';
  const whileOn = button.isPhone ? 'Hold to turn off phone mic' : 'Listening...';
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
        label={button.phase === 'on' ? whileOn : (error ?? whileOff)}
        hint={button.phase === 'on' ? stopHint : error}
        className={isRow ? 'w-11' : 'w-[min(100cqh-64px,190px)]'}
      />
      <ListeningDots
        {...indicator}
        label={indicator.label || (error ? "The microphone didn't start" : whileOff)}
        inline={isRow}
      />
      <span className={isRow ? 'ml-auto' : 'absolute top-1.5 right-2'}>
        <MicMenu />
      </span>
    </div>
  );
}

/** For the folded panel. */
export function FoldedMicButton() {
  const { phase, onToggle } = useMicButton();
  const label = { off: 'Start listening', starting: 'Cancel', on: 'Stop listening' }[phase];

  return (
    <IconButton
      size="sm"
      icon={phase === 'off' ? Mic : MicOff}
      label={label}
      aria-pressed={phase !== 'off'}
      onClick={onToggle}
    />
  );
}

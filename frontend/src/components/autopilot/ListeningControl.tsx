/*
 * Starts and stops AutoPilot's listening, as a small icon or as a button with a status line. This
 * computer's microphone and a phone are brought down to one phase, which picks the icon, the label
 * and what a click does. Starting goes through the online guard and then the disclosure; stopping
 * goes straight to the active source, whichever it is.
 */
import { Mic, MicOff } from 'lucide-react';
import { Button, IconButton } from '@/components/ui';
import { useOnlineGuard } from '@/hooks/workspace/useOnlineGuard';
import { stopActiveSource } from '@/services/autopilot/listening/inputSource';
import { startListening } from '@/services/autopilot/listening/microphoneControl';
import { confirmMicDisclosure, offerRecordingConsent } from '@/services/guides/askConsent';
import { useCompanionStore } from '@/stores/account/companionStore';
import { useAutopilotControlStore } from '@/stores/autopilot/autopilotControlStore';
import { useMicrophoneStore } from '@/stores/autopilot/microphoneStore';

const LABEL = { off: 'Start listening', starting: 'Cancel', on: 'Stop listening' };

async function startWithConsent(): Promise<void> {
  // Declining the disclosure ends it here, before the microphone is started.
  if (!(await confirmMicDisclosure())) return;
  await startListening();
  // Read from the store after the wait, because the start may have failed or been cancelled in the
  // meantime. Recording is offered only if listening is really on.
  if (useMicrophoneStore.getState().phase === 'on') offerRecordingConsent();
}

/** Has AutoPilot listen with this computer's microphone, and turns off whichever microphone it listens to. */
export function ListeningControl({ compact = false }: { compact?: boolean }) {
  const microphone = useMicrophoneStore();
  const isPhone = useAutopilotControlStore(({ inputSource }) => inputSource === 'mobile-mic');
  const phoneName = useCompanionStore((companion) => companion.activeMicDeviceName);
  const { guardOnlineAction } = useOnlineGuard();

  // A phone counts as on whatever this computer's microphone reports, so a click then stops the
  // phone.
  const phase = isPhone ? 'on' : microphone.phase;
  // Starting is not off either: a click during it goes to stop, which is why its label is
  // "Cancel".
  const isOff = phase === 'off';
  const icon = isOff ? Mic : MicOff;
  const label = LABEL[phase];
  // Turning it off needs no internet.
  const toggle = () => (isOff ? guardOnlineAction(startWithConsent, 'AutoPilot') : stopActiveSource());
  if (compact) {
    return <IconButton size="sm" icon={icon} label={label} aria-pressed={!isOff} onClick={toggle} />;
  }

  const listening = isPhone ? `Listening with ${phoneName ?? 'a phone'}…` : 'Listening…';
  // An error is shown only in the off phase, where it takes the place of the usual hint.
  const status = {
    off: microphone.error ?? 'AutoPilot follows what is said.',
    starting: 'Connecting…',
    on: microphone.isReconnecting ? 'Reconnecting…' : listening,
  }[phase];

  return (
    <div className="flex items-center gap-3 border-b px-3 py-2">
      <Button size="sm" variant={isOff ? 'primary' : 'secondary'} icon={icon} onClick={toggle}>
        {label}
      </Button>
      <p role="status" className="min-w-0 text-caption text-secondary">
        {status}
      </p>
    </div>
  );
}

import { countOf } from '@shared/utils/countOf';
import { Mic, Smartphone } from 'lucide-react';
import { Icon } from '@/components/ui';
import { useCompanionStore } from '@/stores/account/companionStore';
import { useAutopilotControlStore } from '@/stores/autopilot/autopilotControlStore';

/** The phones that are connected to this computer's seat, and whether one lends its microphone. */
export function PhoneIndicator() {
  const devices = useCompanionStore((state) => state.devices);
  const lastKnownName = useCompanionStore((state) => state.lastKnownMobileName);
  const hasMicPresence = useCompanionStore((state) => state.hasMobileMicPresence);
  const isListenedTo = useAutopilotControlStore((state) => state.inputSource === 'mobile-mic');
  const phones = devices.filter(({ deviceType }) => deviceType === 'mobile');
  // The sound of a phone can still arrive when its presence has lapsed.
  if (phones.length === 0 && !isListenedTo) return null;

  return (
    <span className="flex items-center gap-1.5 px-1.5 text-caption text-success">
      <Icon icon={Smartphone} size={14} />
      <span className="max-w-40 truncate">
        {phones.length > 1
          ? countOf(phones.length, 'device')
          : phones[0]?.deviceName || lastKnownName || 'Phone'}
      </span>
      {(hasMicPresence || isListenedTo) && (
        <Icon
          icon={Mic}
          size={14}
          label="Its microphone is on"
          className="text-warning motion-safe:animate-pulse"
        />
      )}
    </span>
  );
}

import { countOf } from '@shared/utils/countOf';
import { Mic, Smartphone } from 'lucide-react';
import { Icon } from '@/components/ui';
import { useCompanionStore } from '@/stores/account/companionStore';

/** The phones that are connected to this computer's seat, and whether one lends its microphone. */
export function PhoneIndicator() {
  const devices = useCompanionStore((state) => state.devices);
  const isMicActive = useCompanionStore((state) => state.hasMobileMicPresence);
  const phones = devices.filter(({ deviceType }) => deviceType === 'mobile');
  const [phone] = phones;
  if (!phone) return null;

  return (
    <span className="flex items-center gap-1.5 px-1.5 text-caption text-success">
      <Icon icon={Smartphone} size={14} />
      <span className="max-w-40 truncate">
        {phones.length > 1 ? countOf(phones.length, 'device') : phone.deviceName}
      </span>
      {isMicActive && (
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

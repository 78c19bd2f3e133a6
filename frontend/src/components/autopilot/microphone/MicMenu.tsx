/*
 * Offers the choice between this computer's microphone and a phone's, and a way to the audio
 * settings. The tick follows inputSource in the control store, so it moves when the source has
 * changed there and not at the click.
 */
import { ChevronDown, Mic, Smartphone } from 'lucide-react';
import { IconButton, Menu } from '@/components/ui';
import { listenWithComputer, listenWithPhone } from '@/services/autopilot/listening/inputSource';
import { useCompanionStore } from '@/stores/account/companionStore';
import { useAutopilotControlStore } from '@/stores/autopilot/autopilotControlStore';
import { useUnifiedStore } from '@/stores/unifiedStore';

/** Which microphone AutoPilot listens with. */
export function MicMenu() {
  const isPhone = useAutopilotControlStore(({ inputSource }) => inputSource === 'mobile-mic');
  // Null when no phone has a name to show. The phone entry is then left out, unless the phone is
  // the current source, where it reads 'A phone'.
  const phoneName = useCompanionStore((companion) => companion.activeMicDeviceName);
  const openSettings = useUnifiedStore((state) => state.modals.openSettings);

  return (
    <Menu
      ariaLabel="Microphone"
      align="end"
      trigger={(props) => <IconButton size="sm" icon={ChevronDown} label="Choose a microphone" {...props} />}
      items={[
        { type: 'header', label: 'Listen with' },
        {
          icon: Mic,
          label: 'This computer',
          checked: !isPhone,
          // Choosing the source already in use does nothing, so listening is not switched over
          // again.
          onSelect: () => isPhone && listenWithComputer(),
        },
        (isPhone || phoneName !== null) && {
          icon: Smartphone,
          label: phoneName ?? 'A phone',
          checked: isPhone,
          // The same guard the other way round.
          onSelect: () => !isPhone && listenWithPhone(),
        },
        { type: 'separator' },
        { label: 'Audio settings…', onSelect: () => openSettings('audio') },
      ]}
    />
  );
}

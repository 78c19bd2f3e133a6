/*
 * Draws one list of audio devices as radio choices, or a loading or empty line while there are no
 * devices to offer. The computer's default leads the choices even when the scan returned no entry
 * for it. The legend, checked id and callback pass straight through to the radio list.
 */
import { RadioChoiceList, Spinner } from '@/components/ui';
import type { DeviceList } from '@/hooks/audio/useDeviceList';
import { cleanDeviceLabel, DEFAULT_AUDIO_DEVICE_ID, isDefaultDeviceId } from '@/services/audio/audioDevices';

interface DeviceChoicesProps {
  list: DeviceList;
  legend: string;
  noun: 'microphone' | 'speaker';
  emptyNote: string;
  checkedId: string | null;
  onChoose(id: string): void;
  dataTour: string;
}

export function DeviceChoices({
  list: { devices, status },
  noun,
  emptyNote,
  dataTour,
  ...choice
}: DeviceChoicesProps) {
  if (devices.length === 0) {
    // The caller reports a failed scan itself, and the empty note would wrongly say that no device
    // exists.
    if (status === 'failed') return null;

    return (
      <div className="flex items-center gap-2.5 px-4 py-4 text-control text-tertiary">
        {status === 'loading' && <Spinner size="sm" color="secondary" label="" />}
        {status === 'loading' ? `Looking for ${noun}s…` : emptyNote}
      </div>
    );
  }

  const systemDefault = devices.find(({ deviceId }) => deviceId === DEFAULT_AUDIO_DEVICE_ID);
  // Default entries are filtered out of the rest, so the default is not offered twice.
  const choices = [
    {
      id: DEFAULT_AUDIO_DEVICE_ID,
      label: `Computer's default ${noun}`,
      detail: cleanDeviceLabel(systemDefault?.label),
    },
    ...devices
      .filter(({ deviceId }) => !isDefaultDeviceId(deviceId))
      .map(({ deviceId, label }) => ({ id: deviceId, label })),
  ];

  return (
    <div data-tour={dataTour}>
      <RadioChoiceList {...choice} choices={choices} />
    </div>
  );
}

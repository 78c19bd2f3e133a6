/*
 * Lets the user pick the microphone, warns about a failed scan or an unplugged saved device, and
 * offers a test of the choice. The device list comes from a scan, while the saved id and its
 * setter come from the unified store. A choice is written to the store, and the new saved id flows
 * back down to both the list and the test. The speaker id is only passed on to the test, for
 * playback.
 */
import { RotateCw } from 'lucide-react';
import { Button, InlineNotice, SettingsCard, SettingsSection } from '@/components/ui';
import { useDeviceList } from '@/hooks/audio/useDeviceList';
import {
  cleanDeviceLabel,
  DEFAULT_AUDIO_DEVICE_ID,
  isDefaultDeviceId,
  listMicrophones,
  resolveSavedInput,
} from '@/services/audio/audioDevices';
import { useAutopilotControlStore } from '@/stores/autopilot/autopilotControlStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { DeviceChoices } from './DeviceChoices';
import { MicrophoneTest } from './MicrophoneTest';

export function MicrophoneSection({ speakerId }: { speakerId: string | null }) {
  const list = useDeviceList(listMicrophones, 'microphones');
  const savedId = useUnifiedStore((state) => state.settings.audio.selectedMicId);
  const setSelectedMicId = useUnifiedStore((state) => state.settings.setSelectedMicId);
  const isListening = useAutopilotControlStore((state) => state.isListening);

  // Nothing saved stands for the computer's default, so that row is checked. The change handler
  // goes the other way and stores null for a default id.
  const chosenId = savedId || DEFAULT_AUDIO_DEVICE_ID;
  const chosenLabel = cleanDeviceLabel(list.devices.find(({ deviceId }) => deviceId === chosenId)?.label);
  // Only a finished scan can show that the saved device is absent. During loading or after a
  // failure, an incomplete list would raise a false warning.
  const isMissing =
    list.status === 'ready' && resolveSavedInput(savedId, list.devices)?.kind === 'saved-missing';

  const refresh = (
    <Button
      size="sm"
      variant="secondary"
      icon={RotateCw}
      aria-label="Refresh microphone list"
      data-tour="settings.audio-mic-refresh"
      loading={list.status === 'loading'}
      onClick={list.scan}
    >
      Refresh
    </Button>
  );

  // The test is keyed by the chosen id, so another choice mounts it afresh and no recording or
  // error carries over from the previous microphone.
  return (
    <SettingsSection
      title="Microphone"
      description={window.appAPI.cloudSettings?.relayUrl && 'AutoPilot uses this microphone.'}
      action={refresh}
      card={false}
    >
      {isListening && <InlineNotice>A new choice takes effect the next time AutoPilot starts.</InlineNotice>}
      {list.status === 'failed' && (
        <InlineNotice tone="warning">
          Couldn't scan for microphones. Unplug and reconnect your microphone, then try Refresh again.
        </InlineNotice>
      )}
      {isMissing && (
        <InlineNotice tone="warning">
          Your saved microphone isn't plugged in. Until it is, Orvane uses the computer's default microphone.
        </InlineNotice>
      )}

      <SettingsCard>
        <DeviceChoices
          list={list}
          legend="Microphone"
          noun="microphone"
          emptyNote="No microphones found. Check that your microphone is plugged in."
          checkedId={chosenId}
          onChoose={(id) => setSelectedMicId(isDefaultDeviceId(id) ? null : id)}
          dataTour="settings.audio-mic-list"
        />
        <div data-tour="settings.audio-mic-test">
          <MicrophoneTest
            key={chosenId}
            deviceId={savedId}
            deviceLabel={chosenLabel}
            outputDeviceId={speakerId}
          />
        </div>
      </SettingsCard>

      <InlineNotice>
        <ul className="list-disc space-y-1 pl-4">
          <li>Place the microphone 6 to 12 inches from the person speaking.</li>
          <li>Turn off any "auto volume" or "auto gain" setting on your microphone.</li>
        </ul>
      </InlineNotice>
    </SettingsSection>
  );
}

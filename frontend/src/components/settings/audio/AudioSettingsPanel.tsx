/*
 * Lets the user choose the microphone and the speaker, and warns when the saved speaker is missing
 * or can't be used. The chosen speaker id is held here because the microphone section needs it as
 * well. Choosing a speaker shows it at once, switches the registered videos over, and then falls
 * back on what was really saved.
 */
import { useState } from 'react';
import { InlineNotice, SettingsCard, SettingsPanelStack, SettingsSection } from '@/components/ui';
import { useDeviceList } from '@/hooks/audio/useDeviceList';
import { DEFAULT_AUDIO_DEVICE_ID, listSpeakers, resolveSavedInput } from '@/services/audio/audioDevices';
import { savedSpeakerId, switchSpeaker } from '@/services/audio/switchSpeaker';
import { useVideoControlStore } from '@/stores/playback/videoControlStore';
import { DeviceChoices } from './DeviceChoices';
import { MicrophoneSection } from './MicrophoneSection';

export function AudioSettingsPanel() {
  const speakers = useDeviceList(listSpeakers, 'speakers');
  // The function itself is passed, so React calls it for the first render only.
  const [speakerId, setSpeakerId] = useState(savedSpeakerId);
  const [routingError, setRoutingError] = useState<string | null>(null);
  // Waits for a ready list, since before that a speaker that is plugged in would look missing.
  const isMissing =
    speakers.status === 'ready' && resolveSavedInput(speakerId, speakers.devices)?.kind === 'saved-missing';

  async function chooseSpeaker(id: string) {
    // Reads the store at the moment of the click, without subscribing, so videos that come and go
    // don't redraw the panel. The copy fixes the set before the wait.
    const videos = [...useVideoControlStore.getState().registeredVideos.values()];

    setSpeakerId(id);
    setRoutingError(null);
    // The switch resolves to a message or to null, and null leaves the notice hidden.
    setRoutingError(
      await switchSpeaker(
        id,
        videos.map((video) => video.element),
      ),
    );
    // Reads the saved id again, as it may differ from the click. If A was saved and the switch to
    // B did not store B, the selection moves from B back to A.
    setSpeakerId(savedSpeakerId());
  }

  // A failed listing replaces the choices with a notice only when no devices are known; a list
  // from before the failure stays usable.
  return (
    <SettingsPanelStack>
      <MicrophoneSection speakerId={speakerId} />

      <SettingsSection
        title="Audio output"
        description="Video sound and your test recording play here."
        card={false}
      >
        {routingError && (
          <InlineNotice tone="warning" role="alert">
            {routingError}
          </InlineNotice>
        )}
        {isMissing && (
          <InlineNotice tone="warning">
            Your saved speaker isn't plugged in. Until it is, Orvane uses the computer's default speaker.
          </InlineNotice>
        )}
        {speakers.status === 'failed' && speakers.devices.length === 0 ? (
          <InlineNotice tone="warning">
            Couldn't list the speakers on this computer. Close Settings and open it again.
          </InlineNotice>
        ) : (
          <SettingsCard>
            <DeviceChoices
              list={speakers}
              legend="Audio output"
              noun="speaker"
              emptyNote="No speakers found."
              checkedId={speakerId ?? DEFAULT_AUDIO_DEVICE_ID}
              onChoose={chooseSpeaker}
              dataTour="settings.audio-output-list"
            />
          </SettingsCard>
        )}
      </SettingsSection>
    </SettingsPanelStack>
  );
}

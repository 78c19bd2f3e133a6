/*
 * Turns MIDI on or off by saving the whole setup with only its enabled field changed. On Windows
 * it also explains how this affects other apps that want the same device.
 */
import { SettingsRow, ToggleSwitch } from '@/components/ui';
import type { MidiEditing } from '@/hooks/midi/useMidiSetup';
import { useMidiRuntimeStore } from '@/stores/midi/midiRuntimeStore';

export function MidiEnableSwitch({ setup, save }: MidiEditing) {
  // Matters only once MIDI is switched off: the restart note needs both this flag and a disabled
  // setup, so it goes away when MIDI is turned on again.
  const releaseNeedsRestart = useMidiRuntimeStore((state) => state.releaseNeedsRestart);

  return (
    <SettingsRow
      label="Use MIDI"
      description={
        window.appAPI.platform === 'win32' && (
          <>
            <p>While this is on, other apps on this computer can't use the same MIDI device.</p>
            {releaseNeedsRestart && !setup.enabled && (
              <p>Other apps can use your MIDI devices again after you restart Orvane.</p>
            )}
          </>
        )
      }
      control={
        <ToggleSwitch
          label="Use MIDI"
          dataTour="settings.midi-enable"
          checked={setup.enabled}
          onChange={(enabled) => save({ ...setup, enabled })}
        />
      }
    />
  );
}

/*
 * Shows the microphone test row, first as a permission step and then as a recorder. Until
 * permission is granted, the row only explains the state and, where asking can help, offers a
 * button. After that, the test hook drives everything: its phase picks the main button's label and
 * action, and recording leads to playback through the same button.
 */
import { countOf } from '@shared/utils/countOf';
import { Mic, Play, Square } from 'lucide-react';
import { Button, InlineNotice, SettingsRow } from '@/components/ui';
import { useMicrophonePermission } from '@/hooks/audio/useMicrophonePermission';
import { useMicrophoneTest } from '@/hooks/audio/useMicrophoneTest';

const MIC_TEST_LABEL = 'Test your microphone';
const SMALL = { size: 'sm', variant: 'secondary' } as const;

/**
 * There is no entry for a granted permission, because the recorder is returned before this lookup.
 * While the permission is being checked, the row has no description.
 */
const PERMISSION_TEXTS = {
  checking: undefined,
  denied: "Microphone access is blocked. Allow it in your computer's privacy settings, then come back here.",
  asking: 'Waiting for permission to use the microphone.',
  prompt: 'Orvane needs your permission to use the microphone.',
};

interface MicrophoneTestProps {
  deviceId: string | null;
  deviceLabel?: string;
  outputDeviceId: string | null;
}

export function MicrophoneTest(props: MicrophoneTestProps) {
  const { permission, requestPermission } = useMicrophonePermission();
  // The recorder is a component of its own, so the test hook does not run before permission is
  // granted.
  if (permission === 'granted') return <Recorder {...props} />;

  const allow = (
    <Button {...SMALL} onClick={requestPermission}>
      Allow microphone
    </Button>
  );
  // The button appears only for "prompt". A blocked microphone has to be allowed in the computer's
  // settings instead.
  return (
    <SettingsRow
      label={MIC_TEST_LABEL}
      description={PERMISSION_TEXTS[permission]}
      control={permission === 'prompt' && allow}
    />
  );
}

function Recorder({ deviceId, deviceLabel, outputDeviceId }: MicrophoneTestProps) {
  const { test, usedDefaultInstead, record, play, stop } = useMicrophoneTest(deviceId, outputDeviceId);
  const { phase } = test;

  // The device is not named once the test fell back to the default, since the name would belong to
  // a microphone that was not used.
  const invitation =
    deviceLabel && !usedDefaultInstead ? `Uses ${deviceLabel}.` : 'Say a few words, then play them back.';
  const description =
    test.phase === 'recording'
      ? `Recording, ${countOf(test.secondsLeft, 'second')} left`
      : `${invitation} The test stays on this computer and isn't saved.`;

  // One button that changes its meaning, so that the focus stays on it from phase to phase.
  const main = {
    idle: { children: 'Test microphone', icon: Mic, onClick: record },
    starting: { children: 'Test microphone', loading: true },
    recording: { children: 'Stop', icon: Square, onClick: stop },
    recorded: { children: 'Play recording', icon: Play, onClick: play },
    playing: { children: 'Stop playing', icon: Square, onClick: stop },
  }[phase];

  // When "Record again" is absent, its place holds false, so the main button keeps its position
  // and React keeps the same element.
  const control = (
    <>
      {phase === 'recorded' && (
        <Button size="sm" variant="ghost" onClick={record}>
          Record again
        </Button>
      )}
      <Button {...SMALL} {...main} />
    </>
  );

  // The level serves as both the meter value and a width in percent, so it must run from 0 to 100:
  // a level of 40 fills 40% of the bar.
  return (
    <SettingsRow label={MIC_TEST_LABEL} description={description} control={control}>
      {test.phase === 'recording' && (
        <div
          role="meter"
          aria-label="Microphone level"
          aria-valuemin={0}
          aria-valuemax={100}
          aria-valuenow={test.level}
          className="h-2 overflow-hidden rounded-full bg-default"
        >
          <div style={{ width: `${test.level}%` }} className="h-full rounded-full bg-success" />
        </div>
      )}
      {usedDefaultInstead && (
        <InlineNotice tone="warning">
          Your saved microphone isn't plugged in, so this tested the computer's default microphone.
        </InlineNotice>
      )}
      {test.error && (
        <InlineNotice tone="warning" role="alert">
          {test.error}
        </InlineNotice>
      )}
    </SettingsRow>
  );
}

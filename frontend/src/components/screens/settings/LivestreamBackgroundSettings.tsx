/*
 * Lets the operator choose how the background of the livestream output is keyed, and shows the
 * setup steps for that choice. The mode lives in the unified store: a click on a choice writes it
 * there, and the new value comes back to move the checked mark and change the note. The tables at
 * the top hold the texts, so a new mode needs an entry in both of them.
 */
import {
  cn,
  InlineNotice,
  RadioChoiceList,
  SettingsCard,
  SettingsSection,
  StepTransition,
} from '@/components/ui';
import { STREAM_KEY_COLORS } from '@/services/outputs/surface/surfaceColor';
import { DEFAULT_SETTINGS, type StreamBackgroundMode } from '@/stores/settings/settings';
import { useUnifiedStore } from '@/stores/unifiedStore';

/**
 * The order here is the order on screen. The “(recommended)” tag is not part of these labels,
 * since it is added when the list is drawn.
 */
const KEY_MODES: { id: StreamBackgroundMode; label: string; detail: string }[] = [
  { id: 'luma-key', label: 'Luma key', detail: 'Words on black, for a video switcher.' },
  { id: 'chroma-key', label: 'Chroma key', detail: 'Words on green, for streaming software.' },
  { id: 'transparent', label: 'Transparent', detail: 'No background, for capture that carries alpha.' },
];

/**
 * The `Record` type makes the compiler demand a note for each mode. Steps are numbered and remarks
 * are plain paragraphs below them; either may be left out. The texts double as React keys, so no
 * two steps, and no two remarks, of one note may be the same.
 */
const SETUP_NOTES: Record<StreamBackgroundMode, { title: string; steps?: string[]; remarks?: string[] }> = {
  'luma-key': {
    title: 'ATEM Mini setup',
    steps: [
      'Connect your computer’s HDMI cable to an ATEM input.',
      'In ATEM Software Control, open Upstream Key 1 and choose Luma.',
      'Set Fill Source and Key Source to the input that carries your slides.',
      'Make sure Pre Multiplied is off.',
      'Adjust Clip and Gain until the black is gone and the words look solid.',
    ],
    remarks: ['A luma key removes dark boxes, too. Give the box behind the words a middle tone.'],
  },
  'chroma-key': {
    title: 'OBS or vMix setup',
    steps: [
      'Add the Orvane stream window as a source.',
      'Right-click the source and choose Filters.',
      'Add a “Chroma Key” filter.',
      'Set “Key Color Type” to “Green”.',
      'Adjust “Similarity” and “Smoothness” until the green is gone.',
    ],
  },
  transparent: {
    title: 'NDI or SDI alpha channel',
    remarks: [
      'Needs capture software that supports alpha: NDI Tools, vMix with NDI, or SDI fill+key.',
      'HDMI does not support alpha. Use luma key for ATEM Mini.',
    ],
  },
};

/**
 * Transparent has no colour to show, so it gets a checkerboard in place of an inline background.
 * The other modes take theirs from `STREAM_KEY_COLORS`.
 */
function KeyModeSwatch({ mode }: { mode: StreamBackgroundMode }) {
  return (
    <span
      className={cn(
        'size-8 shrink-0 rounded-sm border border-default',
        mode === 'transparent' && 'checkerboard',
      )}
      style={mode === 'transparent' ? undefined : { backgroundColor: STREAM_KEY_COLORS[mode] }}
    />
  );
}

function SetupNote({ mode }: { mode: StreamBackgroundMode }) {
  // The fallback serves a mode that the type does not know, which could otherwise break the
  // destructuring at run time.
  const { title, steps, remarks } = SETUP_NOTES[mode] ?? SETUP_NOTES.transparent;

  return (
    <InlineNotice className="px-4 py-3 leading-5">
      <h4 className="mb-1 text-control font-medium text-primary">{title}</h4>
      {steps && (
        <ol className="list-decimal pl-4">
          {steps.map((step) => (
            <li key={step}>{step}</li>
          ))}
        </ol>
      )}
      {remarks?.map((remark) => (
        <p key={remark} className="[ol+&]:mt-1">
          {remark}
        </p>
      ))}
    </InlineNotice>
  );
}

export function LivestreamBackgroundSettings() {
  const mode = useUnifiedStore((state) => state.settings.stream.backgroundMode);
  const setMode = useUnifiedStore((state) => state.settings.setStreamBackgroundMode);

  // The tag follows `DEFAULT_SETTINGS`, so changing the default there moves it to the other choice
  // without an edit here.
  const choices = KEY_MODES.map(({ id, label, detail }) => ({
    id,
    label: id === DEFAULT_SETTINGS.stream.backgroundMode ? `${label} (recommended)` : label,
    detail,
    trailing: <KeyModeSwatch mode={id} />,
  }));

  // The note is drawn from the step that `StepTransition` hands over, not from `mode`, so that the
  // transition decides which note is on show at a given moment.
  return (
    <SettingsSection
      card={false}
      title="Livestream background"
      description="Only needed if you send slides to a livestream. Pick the option that matches your switcher or streaming software."
    >
      <SettingsCard>
        <RadioChoiceList
          legend="Livestream background"
          choices={choices}
          checkedId={mode}
          onChoose={setMode}
        />
      </SettingsCard>
      <StepTransition step={mode}>{(shown) => <SetupNote mode={shown} />}</StepTransition>
    </SettingsSection>
  );
}

/*
 * Asks where the slide notes come from: one of the presets or the user's own buttons. Each choice
 * is saved the moment it is made, so Close only dismisses the section and undoes nothing. The
 * checked option is read back from the setup instead of being kept in local state, so a save that
 * fails doesn't show as chosen.
 */
import { MIDI_PRESETS } from '@shared/midi/presets';
import { DEFAULT_MIDI_SETUP, isSetUp, MIDI_PRESET_IDS, type MidiPresetId } from '@shared/midi/setup';
import {
  Button,
  type RadioChoice,
  RadioChoiceList,
  SegmentedControl,
  SettingsRow,
  SettingsSection,
} from '@/components/ui';
import type { MidiEditing } from '@/hooks/midi/useMidiSetup';
import { optionsOf } from '../parts/options';

type Source = MidiPresetId | 'own';

/**
 * The const assertion keeps the type at 0 or 1 instead of any number.
 */
const STARTING_NUMBERS = optionsOf([0, 1] as const);

interface MidiSourcePickerProps extends MidiEditing {
  onClose(): void;
  onOwnButtons(): void;
}

export function MidiSourcePicker({ setup, save, onClose, onOwnButtons }: MidiSourcePickerProps) {
  // Null until something has been set up, so a first-time user sees no option checked and no line
  // saying that a choice is saved. After that, a setup without a preset counts as 'own'.
  const checked = isSetUp(setup) ? (setup.inputPreset ?? 'own') : null;

  // The preset and its way of counting the title slide are saved in one call, so cue numbers can't
  // be read by another preset's rule. Choosing 'own' puts the counting back to the default. The
  // inputs are left alone, so own buttons survive a change of preset.
  function choose(source: Source) {
    if (source !== 'own') {
      save({ ...setup, inputPreset: source, cuesCountTitleSlide: MIDI_PRESETS[source].countsTitleSlide });
    } else if (
      save({ ...setup, inputPreset: null, cuesCountTitleSlide: DEFAULT_MIDI_SETUP.cuesCountTitleSlide })
    ) {
      // Reached only when the save went through, so the user isn't moved on with the old source
      // still in force.
      onOwnButtons();
    }
  }

  const startingNumber = (
    <div className="border-b bg-surface-1 pl-7">
      <SettingsRow
        label="Starting number"
        description="Most churches use 0"
        control={
          <SegmentedControl
            semantics="toggle"
            ariaLabel="Starting number"
            options={STARTING_NUMBERS}
            value={setup.startingNoteOffset}
            onChange={(startingNoteOffset) => save({ ...setup, startingNoteOffset })}
          />
        }
      />
    </div>
  );

  // Only the checked propresenter option carries the starting number below it. For the others this
  // is false, which renders nothing.
  const presets = MIDI_PRESET_IDS.map(
    (id): RadioChoice<Source> => ({
      id,
      label: `The notes I used with ${MIDI_PRESETS[id].name}`,
      below: id === 'propresenter' && id === checked && startingNumber,
    }),
  );

  return (
    <SettingsSection
      title="Which notes should move the slides?"
      description="Keep the cues you already have, or start fresh."
      dataTour="settings.midi-source"
    >
      <RadioChoiceList<Source>
        legend="Which notes should move the slides?"
        choices={[...presets, { id: 'own', label: 'My own buttons', detail: 'Press each one to teach it.' }]}
        checkedId={checked}
        onChoose={choose}
      />
      {checked && (
        <div className="flex items-center justify-between px-4 py-2">
          <span role="status" className="text-caption text-tertiary">
            Your choice is saved.
          </span>
          <Button size="sm" variant="secondary" onClick={onClose}>
            Close
          </Button>
        </div>
      )}
    </SettingsSection>
  );
}

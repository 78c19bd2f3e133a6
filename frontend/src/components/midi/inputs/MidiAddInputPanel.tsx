/*
 * Adds one button mapping to the setup, with the action chosen at the top and the note coming from
 * one of three sources. A fixed note from the request needs only a Save button, otherwise the note
 * is either learned from a device or typed in. Each source ends in the same add function, which
 * joins the note to the chosen action and closes the panel once the save succeeds. The request is
 * read into state at the first render, so a different request needs a newly mounted panel.
 */
import {
  DEFAULT_SECTION,
  MIDI_CHOICE_IDS,
  type MidiChoiceId,
  midiActionForChoice,
} from '@shared/midi/choices';
import { midiActionLabel } from '@shared/midi/labels';
import { nextFreeNote, withMapping } from '@shared/midi/noteMap';
import type { MidiMatch } from '@shared/midi/setup';
import { useState } from 'react';
import { Button } from '@/components/ui';
import type { MidiEditing } from '@/hooks/midi/useMidiSetup';
import { EditPanel, FieldRow, PanelActions } from '../parts/EditPanel';
import { optionsOf, SECTION_OPTIONS } from '../parts/options';
import { SelectField } from '../parts/SelectField';
import { MidiLearnPanel } from './MidiLearnPanel';
import { MidiNoteEditor } from './MidiNoteEditor';

/** Where the pads of most controllers begin. */
const FIRST_OFFERED_NOTE = 36;

/**
 * A label can only be made from a whole action, so the words 'a section' fill the section's place
 * and the option reads as a general one.
 */
const CHOICE_OPTIONS = optionsOf(MIDI_CHOICE_IDS, (id) =>
  midiActionLabel(midiActionForChoice(id, 'a section')),
);

export interface AddRequest {
  choice?: MidiChoiceId;
  /** A note to start typing from. */
  match?: MidiMatch;
  /** A note that cannot be changed. */
  fixedMatch?: MidiMatch;
}

interface MidiAddInputPanelProps extends MidiEditing {
  request: AddRequest;
  onClose(): void;
}

export function MidiAddInputPanel({ setup, save, request, onClose }: MidiAddInputPanelProps) {
  const { match, fixedMatch } = request;
  // Without a choice in the request, the panel starts on 'next'.
  const [choice, setChoice] = useState(request.choice ?? 'next');
  // Kept apart from the choice, so a picked section survives switching to another action and back.
  const [section, setSection] = useState(DEFAULT_SECTION);
  // Learning needs MIDI to be on, so with MIDI off the panel starts in typing mode. It does so too
  // when the request brings a note to start from.
  const [isTyping, setTyping] = useState(match !== undefined || !setup.enabled);
  const action = midiActionForChoice(choice, section);

  // The panel stays open when save reports failure, so what was entered isn't lost. The port name
  // is there only for a learned note.
  function add(note: MidiMatch, portName?: string) {
    if (save(withMapping(setup, { match: note, action }, { portName }))) onClose();
  }

  function noteSource() {
    if (fixedMatch) {
      return (
        <PanelActions onCancel={onClose} confirm={{ children: 'Save', onClick: () => add(fixedMatch) }} />
      );
    }

    // Typing stays possible with MIDI off, but the way back to learning is disabled then.
    const aside = (
      <Button
        size="sm"
        variant="text"
        disabled={isTyping && !setup.enabled}
        onClick={() => setTyping(!isTyping)}
      >
        {isTyping ? 'Press a button instead' : 'Type it in instead'}
      </Button>
    );
    const editor = { setup, aside, onSave: add, onCancel: onClose };
    if (!isTyping) return <MidiLearnPanel {...editor} />;

    // Worked out anew on each render, yet the editor reads its initial note only when it mounts,
    // so this can't overwrite what is being typed.
    const free: MidiMatch = {
      type: 'noteOn',
      number: nextFreeNote(setup, FIRST_OFFERED_NOTE),
      channel: 'any',
    };
    return <MidiNoteEditor {...editor} action={action} initial={match ?? free} />;
  }

  return (
    <EditPanel>
      <FieldRow>
        <SelectField
          label="What should it do?"
          className="w-56"
          options={CHOICE_OPTIONS}
          value={choice}
          onChange={setChoice}
        />
        {choice === 'jumpToSection' && (
          <SelectField
            label="Section"
            className="w-36"
            options={SECTION_OPTIONS}
            value={section}
            onChange={setSection}
          />
        )}
      </FieldRow>
      {noteSource()}
    </EditPanel>
  );
}

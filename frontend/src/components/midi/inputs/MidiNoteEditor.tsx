/*
 * Lets a note be typed in by type, number and channel, and warns when another button already uses
 * it. The fields edit a local copy, and nothing reaches the setup until onSave is called. Some
 * actions carry a number in the velocity, and for those the type is held at a note whatever was
 * chosen before. The props shared with the learn panel are declared here, so a parent can swap one
 * way of choosing for the other.
 */
import { conflictText, MESSAGE_TYPE_LABELS, noteName } from '@shared/midi/labels';
import { findConflict, type NoteMapRow, needsVelocity } from '@shared/midi/noteMap';
import { type MidiAction, type MidiMatch, type MidiSetup, matchSchema } from '@shared/midi/setup';
import { type ReactNode, useState } from 'react';
import { FieldRow, PanelActions, Warning } from '../parts/EditPanel';
import { MidiNumberField } from '../parts/MidiNumberField';
import { CHANNEL_OPTIONS, optionsOf } from '../parts/options';
import { SelectField } from '../parts/SelectField';

/**
 * The choices come from the schema itself, so the menu offers just the types that the schema
 * lists.
 */
const TYPE_OPTIONS = optionsOf(matchSchema.shape.type.options, (type) => MESSAGE_TYPE_LABELS[type]);

/** A way of choosing a button's note: by typing it, or by pressing it. */
export interface NoteSourceProps {
  setup: MidiSetup;
  /** Does not count as a conflict. */
  changedRow?: NoteMapRow;
  /**
   * Extra control shown among the panel's buttons, such as the switch between typing and pressing.
   */
  aside?: ReactNode;
  /**
   * The port name is given when the note was heard from a device. A typed note has none.
   */
  onSave(match: MidiMatch, portName?: string): void;
  onCancel(): void;
}

interface MidiNoteEditorProps extends NoteSourceProps {
  action: MidiAction;
  /**
   * Read once, when the editor mounts. Later changes to it don't reach the fields.
   */
  initial: MidiMatch;
}

export function MidiNoteEditor({
  setup,
  action,
  initial,
  changedRow,
  aside,
  onSave,
  onCancel,
}: MidiNoteEditorProps) {
  const [typed, setTyped] = useState(initial);
  const mustBeNote = needsVelocity(action);
  // Derived instead of written back, so the typed type survives: if the action changes to one that
  // needs no velocity, the earlier type is shown again.
  const match: MidiMatch = mustBeNote ? { ...typed, type: 'noteOn' } : typed;
  // Checked on each render, so the warning follows the typing and the action. It changes the
  // button's label and look but doesn't prevent saving.
  const conflict = findConflict(setup, match, changedRow);

  return (
    <>
      <FieldRow>
        <SelectField
          label="Type"
          className="w-40"
          options={TYPE_OPTIONS}
          disabled={mustBeNote}
          value={match.type}
          onChange={(type) => setTyped({ ...typed, type })}
        />
        <MidiNumberField
          label="Number"
          value={match.number}
          note={match.type === 'noteOn' ? noteName(match.number) : undefined}
          onChange={(number) => setTyped({ ...typed, number })}
        />
        <SelectField
          label="Channel"
          className="w-24"
          options={CHANNEL_OPTIONS}
          value={match.channel}
          onChange={(channel) => setTyped({ ...typed, channel })}
        />
      </FieldRow>

      {mustBeNote && (
        <p className="text-caption text-tertiary">
          The {action.kind === 'goToItem' ? 'item' : 'slide'} number is sent as the note's velocity, so this
          needs a note.
        </p>
      )}
      {conflict && <Warning>{conflictText(match, conflict)}</Warning>}

      <PanelActions
        aside={aside}
        onCancel={onCancel}
        confirm={{
          children: conflict ? 'Use anyway' : 'Save',
          variant: conflict ? 'secondary' : 'primary',
          // Saves the derived match, not the typed one, or a forced note type would be lost.
          onClick: () => onSave(match),
        }}
      />
    </>
  );
}

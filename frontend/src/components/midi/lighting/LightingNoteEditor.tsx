/*
 * Edits the three parts of a lighting note: number, channel and velocity. It keeps no state, so
 * the parent must feed each change back through note. Velocity starts at 1 because MIDI treats a
 * note-on with velocity 0 as a note-off.
 */
import { noteName } from '@shared/midi/labels';
import type { LightingNote } from '@shared/midi/setup';
import { FieldRow } from '../parts/EditPanel';
import { MidiNumberField } from '../parts/MidiNumberField';
import { LIGHTING_CHANNEL_OPTIONS } from '../parts/options';
import { SelectField } from '../parts/SelectField';

export function LightingNoteEditor({
  note,
  onChange,
}: {
  note: LightingNote;
  /**
   * Receives a whole new note, not just the changed part, so a state setter can be passed
   * directly.
   */
  onChange(note: LightingNote): void;
}) {
  return (
    <FieldRow>
      <MidiNumberField
        label="Note"
        value={note.number}
        note={noteName(note.number)}
        onChange={(number) => onChange({ ...note, number })}
      />
      <SelectField
        label="Channel"
        className="w-24"
        options={LIGHTING_CHANNEL_OPTIONS}
        value={note.channel}
        onChange={(channel) => onChange({ ...note, channel })}
      />
      <MidiNumberField
        label="Velocity"
        min={1}
        value={note.velocity}
        onChange={(velocity) => onChange({ ...note, velocity })}
      />
    </FieldRow>
  );
}

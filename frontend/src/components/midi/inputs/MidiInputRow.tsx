/*
 * One line of the note list, with its Learn button, its menu and the panel that opens beneath it.
 * The parent holds which panel is open, and the row only asks for a change. Learning and editing
 * share one save function, which keeps the row's action and replaces only the note.
 */
import { channelText, describeMatch, midiActionLabel } from '@shared/midi/labels';
import { type NoteMapRow, withMapping } from '@shared/midi/noteMap';
import type { MidiMatch } from '@shared/midi/setup';
import { Button } from '@/components/ui';
import type { MidiEditing } from '@/hooks/midi/useMidiSetup';
import { EditPanel } from '../parts/EditPanel';
import { NoteRow } from '../parts/NoteList';
import { RowOptionsMenu } from '../parts/RowOptionsMenu';
import { MidiLearnPanel } from './MidiLearnPanel';
import { MidiNoteEditor } from './MidiNoteEditor';

export type RowPanel = 'learn' | 'edit';

interface MidiInputRowProps extends MidiEditing {
  row: NoteMapRow;
  panel: RowPanel | null;
  onPanel(panel: RowPanel | null): void;
}

export function MidiInputRow({ setup, save, row, panel, onPanel }: MidiInputRowProps) {
  // ownIndex is the row's place in setup.inputs, and is undefined for a row that has no entry
  // there.
  const { match, action, ownIndex } = row;
  const label = midiActionLabel(action);
  const isNeedless = action.kind === 'acceptQuietly';
  // An idle row is muted and can be neither learned nor edited. An unknown action keeps its menu,
  // so its own entry can still be removed, while a needless one has no controls at all.
  const isIdle = isNeedless || action.kind === 'unknown';
  const close = () => onPanel(null);

  // With an ownIndex the mapping is saved for that entry. Without one there is no entry to change,
  // which is why the menu says 'Add another note' for rows that aren't the user's own.
  function saveNote(note: MidiMatch, portName?: string) {
    if (save(withMapping(setup, { match: note, action }, { ownIndex, portName }))) close();
  }

  const actions = (
    <>
      {!isIdle && (
        <Button
          size="sm"
          variant="text"
          aria-label={`Learn ${label}`}
          data-tour="settings.midi-learn"
          disabled={!setup.enabled}
          onClick={() => onPanel('learn')}
        >
          Learn
        </Button>
      )}
      {!isNeedless && (
        <RowOptionsMenu
          row={label}
          items={[
            !isIdle && {
              label: row.origin === 'own' ? 'Edit' : 'Add another note',
              onSelect: () => onPanel('edit'),
            },
            ownIndex !== undefined && {
              label: 'Remove',
              danger: true,
              // toSpliced returns a copy, so the current setup stays as it was: removing index 1
              // from three inputs saves the first and the third.
              onSelect: () => save({ ...setup, inputs: setup.inputs.toSpliced(ownIndex, 1) }),
            },
          ]}
        />
      )}
    </>
  );
  // Passing the row itself keeps its present note from being reported as a conflict with itself.
  const editor = { setup, changedRow: row, onSave: saveNote, onCancel: close };

  return (
    <NoteRow
      name={isNeedless ? `${label}: not needed, Orvane has one timeline` : label}
      note={describeMatch(match, action)}
      channel={channelText(match.channel)}
      muted={isIdle}
      actions={actions}
    >
      {panel && (
        <EditPanel>
          {panel === 'learn' ? (
            <MidiLearnPanel {...editor} />
          ) : (
            <MidiNoteEditor {...editor} action={action} initial={match} />
          )}
        </EditPanel>
      )}
    </NoteRow>
  );
}

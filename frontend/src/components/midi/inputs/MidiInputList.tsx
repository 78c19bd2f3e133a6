/*
 * Shows the notes that move the slides as a list of rows, with a line above saying where those
 * notes come from and a place below to add more. The rows are computed from the setup on each
 * render, and commands that aren't available are left out. Which panel is open is decided by the
 * parent: rows and the add panel report through onPanel, and the matching row or the add panel
 * then opens. Editing props pass straight through to the children, which save for themselves.
 */
import { buildNoteMap, type NoteMapRow } from '@shared/midi/noteMap';
import { MIDI_PRESETS } from '@shared/midi/presets';
import type { MidiSetup } from '@shared/midi/setup';
import { Button, SettingsCard, SettingsSection } from '@/components/ui';
import type { MidiEditing } from '@/hooks/midi/useMidiSetup';
import { AddButton, NoteList } from '../parts/NoteList';
import { type AddRequest, MidiAddInputPanel } from './MidiAddInputPanel';
import { MidiInputRow, type RowPanel } from './MidiInputRow';

/** The one panel that is open, so that two never wait for the same button. */
export type InputPanel =
  { kind: 'add'; serial: string; request: AddRequest } | { kind: RowPanel; rowKey: string };

interface MidiInputListProps extends MidiEditing {
  /**
   * Null when everything is closed. For an 'add' panel the serial becomes the React key, so a new
   * serial throws away the old panel's state and starts from the new request.
   */
  panel: InputPanel | null;
  onPanel(panel: InputPanel | null): void;
  onAdd(): void;
  /**
   * Left out, the button for changing the source isn't shown.
   */
  onChooseNotes?(): void;
}

/**
 * Serves both as React key and as the name of the open row. An own row at index 2 for note 36 on
 * any channel gives "own,2,noteOn,36,any", and a row without an index leaves that place empty.
 * Changing a row's note changes its key, so an open panel no longer matches it.
 */
const keyOf = ({ origin, ownIndex, match }: NoteMapRow) =>
  [origin, ownIndex, match.type, match.number, match.channel].join();

/**
 * A preset takes precedence, so own buttons are mentioned only when there is no preset. Null means
 * neither exists, and the button then reads 'Choose notes' instead of 'Change'.
 */
function summaryOf({ inputPreset, startingNoteOffset, inputs }: MidiSetup): string | null {
  if (!inputPreset) return inputs.length > 0 ? 'Your own buttons' : null;

  const notes = `${MIDI_PRESETS[inputPreset].name}'s notes`;
  // The starting number is shown for this one preset, the same one for which MidiSourcePicker
  // offers it.
  return inputPreset === 'propresenter' ? `${notes}, starting number ${startingNoteOffset}` : notes;
}

export function MidiInputList({ panel, onPanel, onAdd, onChooseNotes, ...editing }: MidiInputListProps) {
  const { setup } = editing;
  // The rows removed here are the ones that MidiOldSetupSection lists.
  const rows = buildNoteMap(setup).filter(({ action }) => action.kind !== 'notAvailable');
  const summary = summaryOf(setup);

  const source = (
    <div className="-mb-1.5 flex min-h-8 items-center gap-1 text-caption text-tertiary">
      {summary}
      {onChooseNotes && (
        <Button
          size="sm"
          variant="text"
          aria-label={summary ? 'Change which notes to respond to' : 'Choose notes to respond to'}
          onClick={onChooseNotes}
        >
          {summary ? 'Change' : 'Choose notes'}
        </Button>
      )}
    </div>
  );

  return (
    <SettingsSection title="Slides follow" dataTour="settings.midi-input-list" action={source} card={false}>
      <SettingsCard>
        {rows.length === 0 ? (
          <p className="px-4 py-3 text-control text-tertiary">No buttons yet. Add your own below.</p>
        ) : (
          <NoteList label="Slides follow" headings={['Action', 'Message', 'Channel']}>
            {rows.map((row) => (
              <MidiInputRow
                {...editing}
                key={keyOf(row)}
                row={row}
                panel={panel?.kind !== 'add' && panel?.rowKey === keyOf(row) ? panel.kind : null}
                onPanel={(kind) => onPanel(kind && { kind, rowKey: keyOf(row) })}
              />
            ))}
          </NoteList>
        )}

        {panel?.kind === 'add' ? (
          <MidiAddInputPanel
            {...editing}
            key={panel.serial}
            request={panel.request}
            onClose={() => onPanel(null)}
          />
        ) : (
          <AddButton data-tour="settings.midi-add-input" onClick={onAdd}>
            Add your own
          </AddButton>
        )}
      </SettingsCard>
      {!setup.enabled && <p className="text-caption text-tertiary">Turn on Use MIDI to learn a button.</p>}
    </SettingsSection>
  );
}

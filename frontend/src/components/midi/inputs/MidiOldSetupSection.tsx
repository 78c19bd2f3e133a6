/*
 * Lists the commands of an old setup that have no counterpart here, in a collapsible section that
 * is absent when there are none. Each row can hand its note to another action through the add
 * panel, which gets the note as fixed, so only the action is chosen. These are the rows that
 * MidiInputList filters out.
 */
import { channelText, describeNote, midiActionLabel } from '@shared/midi/labels';
import { buildNoteMap } from '@shared/midi/noteMap';
import { countOf } from '@shared/utils/countOf';
import { useState } from 'react';
import { CollapsibleSection, SettingsCard } from '@/components/ui';
import type { MidiEditing } from '@/hooks/midi/useMidiSetup';
import { NoteList, NoteRow } from '../parts/NoteList';
import { RowOptionsMenu } from '../parts/RowOptionsMenu';
import { MidiAddInputPanel } from './MidiAddInputPanel';

export function MidiOldSetupSection(editing: MidiEditing) {
  // One name for the whole list, so opening a row closes the one before.
  const [openName, setOpenName] = useState<string | null>(null);
  const rows = buildNoteMap(editing.setup).filter(({ action }) => action.kind === 'notAvailable');
  // Has to come after useState, because React needs the same hooks to run on each render.
  if (rows.length === 0) return null;

  return (
    <CollapsibleSection
      id="midi-old-setup-body"
      variant="line"
      data-tour="settings.midi-old-setup"
      title={`${countOf(rows.length, 'command')} from your old setup that Orvane doesn't have`}
    >
      <p className="mt-1 text-caption text-tertiary">
        We keep their notes so nothing else uses them by accident.
      </p>
      <SettingsCard className="my-2">
        <NoteList label="Commands from your old setup">
          {rows.map(({ match, action }) => {
            // The label is both the React key and what marks the open row, so the list relies on
            // these labels being distinct.
            const name = midiActionLabel(action);
            // The add panel exists only while its row is open, so its choices start afresh each
            // time.
            const items = [{ label: 'Use this note for…', onSelect: () => setOpenName(name) }];

            return (
              <NoteRow
                muted
                key={name}
                name={name}
                note={describeNote(match)}
                channel={channelText(match.channel)}
                actions={<RowOptionsMenu row={name} items={items} />}
              >
                {openName === name && (
                  <MidiAddInputPanel
                    {...editing}
                    request={{ fixedMatch: match }}
                    onClose={() => setOpenName(null)}
                  />
                )}
              </NoteRow>
            );
          })}
        </NoteList>
      </SettingsCard>
    </CollapsibleSection>
  );
}

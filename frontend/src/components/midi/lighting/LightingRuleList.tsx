/*
 * Shows the rules that send notes to a lighting app, and lets the user test, change, remove and
 * add them. With no rules yet it offers a starter set in place of the list. Each change builds a
 * new array of rules and goes through one save function, which closes the editor on success. The
 * open editor and the last test outcome are local state, and both recognise a rule by object
 * identity, not by its content.
 */
import { firstFreeMoment } from '@shared/midi/choices';
import { newLightingNote, starterRules } from '@shared/midi/lighting';
import type { LightingRule } from '@shared/midi/setup';
import { useState } from 'react';
import { Button, SettingsCard, SettingsRow, SettingsSection } from '@/components/ui';
import type { MidiEditing } from '@/hooks/midi/useMidiSetup';
import { sendTestNote } from '@/services/midi/midiControl';
import { AddButton, NoteList } from '../parts/NoteList';
import { LightingPortPicker } from './LightingPortPicker';
import { LightingRuleEditor } from './LightingRuleEditor';
import { LightingRuleRow } from './LightingRuleRow';

export function LightingRuleList({ setup, save }: MidiEditing) {
  const rules = setup.outputs;
  // Holds the rule being edited, 'new' for an added one, or null. A single value means that two
  // editors can't be open at once.
  const [edited, setEdited] = useState<LightingRule | 'new' | null>(null);
  // An outcome is only true of the setup that it was tested with.
  const [test, setTest] = useState<{ setup: unknown; rule: LightingRule; wasSent: boolean } | null>(null);
  // Falsy when each moment has its rule, and then the add button is disabled with a note saying
  // why.
  const freeMoment = firstFreeMoment(rules);
  // Pressing 'Add a rule' on an empty list makes this false, so the starter offer gives way to the
  // editor and the port picker appears.
  const isUnused = rules.length === 0 && edited !== 'new';
  const closeEditor = () => setEdited(null);

  // Takes the complete new list, and the editor stays open if the save fails. Callers use
  // toSpliced, with and spread, which copy: the rules and the setup must not be changed in place,
  // because the test outcome is shown only while both are the same objects as when it was tested.
  // Once a save brings in a new setup object, the outcome disappears. Rows are keyed by their
  // moment, which relies on the editor refusing a second rule for the same one.
  function saveRules(outputs: LightingRule[]) {
    if (save({ ...setup, outputs })) closeEditor();
  }

  return (
    <SettingsSection
      title="Lighting follows"
      dataTour="settings.midi-output-list"
      card={false}
      action={!isUnused && <LightingPortPicker setup={setup} save={save} />}
    >
      <SettingsCard>
        {isUnused && (
          <SettingsRow
            label="Send a note to your lighting app when a section starts, a song starts or ends, the screen clears, or a sermon or scripture goes live."
            description="This adds a starting set of rules you can change."
            control={
              <Button size="sm" variant="secondary" onClick={() => saveRules(starterRules(setup))}>
                Send notes to lighting
              </Button>
            }
          />
        )}

        {rules.length > 0 && (
          <NoteList label="Lighting follows" headings={['When', 'Sends', 'Channel']}>
            {rules.map((rule, index) => (
              <LightingRuleRow
                key={JSON.stringify(rule.event)}
                setup={setup}
                rule={rule}
                wasSent={test?.setup === setup && test.rule === rule ? test.wasSent : undefined}
                onTest={() => setTest({ setup, rule, wasSent: sendTestNote(rule.message) })}
                onEdit={() => setEdited(rule)}
                onRemove={() => saveRules(rules.toSpliced(index, 1))}
              >
                {edited === rule && (
                  <LightingRuleEditor
                    initial={rule}
                    onSave={(changed) => saveRules(rules.with(index, changed))}
                    onCancel={closeEditor}
                  />
                )}
              </LightingRuleRow>
            ))}
          </NoteList>
        )}

        {edited === 'new' && freeMoment ? (
          <LightingRuleEditor
            initial={{ event: freeMoment, message: newLightingNote(setup) }}
            addsTo={rules}
            onSave={(rule) => saveRules([...rules, rule])}
            onCancel={closeEditor}
          />
        ) : (
          <AddButton
            data-tour="settings.midi-add-output"
            disabled={!freeMoment}
            note={freeMoment ? undefined : 'Every moment already has a rule. Edit one instead.'}
            onClick={() => setEdited('new')}
          >
            Add a rule
          </AddButton>
        )}
      </SettingsCard>
      {!isUnused && !setup.enabled && <p className="text-caption text-tertiary">Turn on Use MIDI to test.</p>}
    </SettingsSection>
  );
}

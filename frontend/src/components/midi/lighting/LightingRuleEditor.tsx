/*
 * Edits one lighting rule, which pairs a moment in the show with the note to send. For a new rule
 * the moment can be chosen and is checked against the existing rules, while for an existing rule
 * only the note can change. Both parts are held locally and handed over together on save, so
 * cancelling leaves the setup untouched.
 */
import { DEFAULT_SECTION } from '@shared/midi/choices';
import { MOMENT_LABELS } from '@shared/midi/labels';
import { ruleFor, SHOW_MOMENTS, sectionStarts } from '@shared/midi/lighting';
import type { LightingEvent, LightingRule } from '@shared/midi/setup';
import { useState } from 'react';
import { EditPanel, FieldRow, PanelActions, Warning } from '../parts/EditPanel';
import { optionsOf, SECTION_OPTIONS } from '../parts/options';
import { SelectField } from '../parts/SelectField';
import { LightingNoteEditor } from './LightingNoteEditor';

/**
 * One moment for each kind. The section in the first is just a starting value, which the second
 * field can change.
 */
const MOMENTS = [sectionStarts(DEFAULT_SECTION), ...SHOW_MOMENTS];
/**
 * The menu works with kinds, not whole moments, so one entry covers all sections. Picking a kind
 * looks its moment up in MOMENTS, which puts the section back to the default.
 */
const WHEN_OPTIONS = optionsOf<LightingEvent['kind']>(
  MOMENTS.map(({ kind }) => kind),
  (kind) => MOMENT_LABELS[kind],
);

interface LightingRuleEditorProps {
  initial: LightingRule;
  /** Given for a new rule, whose moment can still be chosen. */
  addsTo?: readonly LightingRule[];
  onSave(rule: LightingRule): void;
  onCancel(): void;
}

export function LightingRuleEditor({ initial, addsTo, onSave, onCancel }: LightingRuleEditorProps) {
  // The initial rule is read only on mount, so editing another rule needs a new editor.
  const [event, setEvent] = useState(initial.event);
  const [message, setMessage] = useState(initial.message);
  // Keeps it to one rule for each moment by disabling the button. Without addsTo the list is empty
  // and nothing counts as taken, otherwise an existing rule would clash with itself.
  const isTaken = ruleFor(addsTo ?? [], event) !== undefined;

  return (
    <EditPanel>
      {addsTo && (
        <FieldRow>
          <SelectField
            label="When"
            className="w-64"
            options={WHEN_OPTIONS}
            value={event.kind}
            onChange={(kind) => setEvent(MOMENTS.find((moment) => moment.kind === kind) ?? event)}
          />
          {event.kind === 'sectionStarts' && (
            <SelectField
              label="Section"
              className="w-36"
              options={SECTION_OPTIONS}
              value={event.section}
              onChange={(section) => setEvent(sectionStarts(section))}
            />
          )}
        </FieldRow>
      )}
      <LightingNoteEditor note={message} onChange={setMessage} />
      {isTaken && <Warning>There's already a rule for this.</Warning>}

      <PanelActions
        onCancel={onCancel}
        confirm={{
          children: addsTo ? 'Add' : 'Save',
          disabled: isTaken,
          onClick: () => onSave({ event, message }),
        }}
      />
    </EditPanel>
  );
}

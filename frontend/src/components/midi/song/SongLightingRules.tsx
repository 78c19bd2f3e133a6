/*
 * Edits the lighting rules that belong to one song. The parent owns the rules: each edit here
 * builds a new array and hands it to onChange, and the rows are worked out again from what comes
 * back. Sections that don't have a rule yet feed both the Add button and the dropdown in each row,
 * which steers the user away from giving one section two rules.
 */
import { newLightingNote, ruleFor, sectionStarts } from '@shared/midi/lighting';
import type { LightingNote, LightingRule, MidiSetup } from '@shared/midi/setup';
import type { GroupV3 } from '@shared/timeline/group';
import { songSectionsOf } from '@shared/timeline/queries';
import { Plus, Trash2 } from 'lucide-react';
import { Button, SettingsCard, SettingsSection } from '@/components/ui';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { LightingNoteEditor } from '../lighting/LightingNoteEditor';
import { optionsOf } from '../parts/options';
import { SelectField } from '../parts/SelectField';

interface SongLightingRulesProps {
  setup: MidiSetup;
  song: GroupV3;
  rules: LightingRule[];
  onChange(rules: LightingRule[]): void;
}

export function SongLightingRules({ setup, song, rules, onChange }: SongLightingRulesProps) {
  const sections = songSectionsOf(
    song,
    useUnifiedStore((state) => state.timeline.slides),
  );
  const freeSections = sections.filter((section) => !ruleFor(rules, sectionStarts(section)));
  // Undefined when no section is free, which disables the Add button and makes add do nothing.
  const [nextSection] = freeSections;

  // Only rules for a section start are shown, but each row remembers its index in the full array.
  // If the first rule is of another kind and the second is for a verse, the verse row carries
  // index 1, so changing or removing it leaves the hidden rule in place.
  const rows = rules.flatMap(({ event, message }, index) =>
    event.kind === 'sectionStarts' ? [{ index, section: event.section, note: message }] : [],
  );

  function add() {
    if (nextSection)
      onChange([...rules, { event: sectionStarts(nextSection), message: newLightingNote(setup, rules) }]);
  }

  // An empty list has two explanations: the song has sections but no rules, or it has no sections
  // to make rules for. In the second case the Add button is left out too.
  return (
    <SettingsSection title="Lighting for this song only" card={false}>
      {rows.length === 0 ? (
        <p className="text-control text-tertiary">
          {sections.length > 0
            ? 'No rules yet. This song uses your main lighting notes.'
            : 'This song has no named sections, so there is nothing to send notes for.'}
        </p>
      ) : (
        <SettingsCard>
          <ul className="divide-y">
            {rows.map(({ index, ...row }) => (
              <SongSectionRuleRow
                {...row}
                key={index}
                otherSections={freeSections}
                onChange={(rule) => onChange(rules.with(index, rule))}
                onRemove={() => onChange(rules.toSpliced(index, 1))}
              />
            ))}
          </ul>
        </SettingsCard>
      )}

      {sections.length > 0 && (
        <Button
          size="sm"
          variant="secondary"
          icon={Plus}
          className="self-start"
          data-tour="timeline.song-midi-add-rule"
          disabled={!nextSection}
          onClick={add}
        >
          Add a rule
        </Button>
      )}
    </SettingsSection>
  );
}

interface SongSectionRuleRowProps {
  section: string;
  note: LightingNote;
  /**
   * The sections without a rule. This row's own section isn't among them, so it is put back at the
   * front of its options; otherwise the dropdown couldn't show its current value.
   */
  otherSections: string[];
  onChange(rule: LightingRule): void;
  onRemove(): void;
}

/**
 * The section and the note are edited separately, but each change reports a whole rule, with the
 * untouched half carried over.
 */
function SongSectionRuleRow({ section, note, otherSections, onChange, onRemove }: SongSectionRuleRowProps) {
  return (
    <li aria-label={`Rule for ${section}`} className="flex flex-col gap-3 px-4 py-3">
      <div className="flex items-end justify-between gap-3">
        <SelectField
          label="When this section starts"
          className="w-51"
          options={optionsOf([section, ...otherSections])}
          value={section}
          onChange={(chosen) => onChange({ event: sectionStarts(chosen), message: note })}
        />
        <Button
          size="sm"
          variant="ghost"
          icon={Trash2}
          aria-label={`Remove the rule for ${section}`}
          onClick={onRemove}
        >
          Remove
        </Button>
      </div>
      <LightingNoteEditor
        note={note}
        onChange={(message) => onChange({ event: sectionStarts(section), message })}
      />
    </li>
  );
}

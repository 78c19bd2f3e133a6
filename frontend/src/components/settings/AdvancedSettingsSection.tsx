/*
 * Shows the optional setups as rows in a collapsible group and hands the chosen one to the parent.
 * One table supplies both the rows and the page type, so the ids passed to `onSetUp` are the ids
 * the parent can switch on.
 */
import { CONTROL_LINK_TITLE } from '@/components/controlLink/linkTexts';
import { MIDI_TITLE } from '@/components/midi/midiTexts';
import { Button, CollapsibleSection, SettingsCard, SettingsRow } from '@/components/ui';

/**
 * `as const` keeps each id a literal type. Without it `AdvancedPage` would widen to `string`, and
 * the parent's comparisons would no longer be checked.
 */
const PAGES = [
  {
    id: 'midi',
    title: MIDI_TITLE,
    purpose: 'For track apps, foot pedals, controllers, a Stream Deck or lighting.',
    anchor: 'settings.midi-setup',
  },
  {
    id: 'controlLink',
    title: CONTROL_LINK_TITLE,
    purpose: 'Control slides from a Stream Deck or Bitfocus Companion.',
    anchor: 'settings.control-link-setup',
  },
] as const;

export type AdvancedPage = (typeof PAGES)[number]['id'];

interface AdvancedSettingsSectionProps {
  /**
   * Null leaves the group closed at first. With 'midi' it starts open and the MIDI button takes
   * the focus as it mounts.
   */
  returningFrom: AdvancedPage | null;
  onSetUp(page: AdvancedPage): void;
}

export function AdvancedSettingsSection({ returningFrom, onSetUp }: AdvancedSettingsSectionProps) {
  return (
    <CollapsibleSection
      id="general-advanced-body"
      title="Advanced"
      data-tour="settings.advanced"
      defaultOpen={returningFrom !== null}
    >
      <SettingsCard>
        {PAGES.map(({ id, title, purpose, anchor }) => (
          <SettingsRow
            key={id}
            label={title}
            description={`${purpose} Most churches don't need this.`}
            control={
              <Button
                size="sm"
                variant="secondary"
                aria-label={`Set up ${title}`}
                data-tour={anchor}
                autoFocus={returningFrom === id}
                onClick={() => onSetUp(id)}
              >
                Set up
              </Button>
            }
          />
        ))}
      </SettingsCard>
    </CollapsibleSection>
  );
}

/*
 * Holds two less common MIDI settings: the channel to listen on, and whether a song's title slide
 * counts as slide 1. Both show the current setup and save a full copy of it with one field
 * replaced, so no state is kept here.
 */
import { CollapsibleSection, DropdownSelect, SettingsCard, SettingsRow, ToggleSwitch } from '@/components/ui';
import type { MidiEditing } from '@/hooks/midi/useMidiSetup';
import { CHANNEL_OPTIONS } from './parts/options';

/**
 * Used for both the visible row and the switch's own label, so what is read aloud matches what is
 * on screen.
 */
const TITLE_SLIDE_LABEL = "Count a song's title slide as slide 1";

export function MidiMoreOptions({ setup, save }: MidiEditing) {
  // Each change is saved at once. The spread must come before the new field, or the old value
  // would win.
  return (
    <CollapsibleSection id="midi-more-body" title="Channel and slide numbers" variant="line">
      <SettingsCard className="my-2">
        <SettingsRow
          label="Listen on channel"
          description="Messages on other channels don't move slides."
          control={
            <DropdownSelect
              size="sm"
              className="w-24"
              ariaLabel="Listen on channel"
              options={CHANNEL_OPTIONS}
              value={setup.listenChannel}
              onChange={(listenChannel) => save({ ...setup, listenChannel })}
            />
          }
        />
        <SettingsRow
          label={TITLE_SLIDE_LABEL}
          description="For cues that ask for a slide by number. Right-click a song to change it for that song only."
          control={
            <ToggleSwitch
              label={TITLE_SLIDE_LABEL}
              checked={setup.cuesCountTitleSlide}
              onChange={(cuesCountTitleSlide) => save({ ...setup, cuesCountTitleSlide })}
            />
          }
        />
      </SettingsCard>
    </CollapsibleSection>
  );
}

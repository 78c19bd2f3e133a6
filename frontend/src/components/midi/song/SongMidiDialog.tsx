/*
 * The dialog for one song's own MIDI settings, opened when the store holds the id of a known
 * group. Edits to the title slide switch and the rules stay in local state until Save, which
 * builds a new setup and passes it to the save hook. Removing the settings takes the same route
 * through finish. Closing without saving drops the edits.
 */
import type { LightingRule, MidiSetup } from '@shared/midi/setup';
import {
  countsTitleSlide,
  songKeyOf,
  songOverrideOf,
  withoutSongOverride,
  withSongOverride,
} from '@shared/midi/songOverrides';
import { MAX_SONG_OVERRIDES } from '@shared/midi/storedForm';
import { withoutCopyMark } from '@shared/timeline/copyMark';
import type { GroupV3 } from '@shared/timeline/group';
import { useId, useState } from 'react';
import { Button, Modal, SettingsCard, SettingsRow, ToggleSwitch } from '@/components/ui';
import { useMidiSetup } from '@/hooks/midi/useMidiSetup';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { SAVE_REFUSED_TEXT } from '../midiTexts';
import { SongLightingRules } from './SongLightingRules';
import { SongMidiRemoveButton } from './SongMidiRemoveButton';

const TITLE_SLIDE_LABEL = 'Count the title slide as slide 1';
const REMOVAL_REFUSED_TEXT = "Couldn't remove these settings. Close this and try again.";

/**
 * Gives the reason this song can't be saved, or null. The same result disables Save and fills the
 * message at the bottom.
 */
function blockingText(setup: MidiSetup, key: string | null): string | null {
  if (!key) return 'Give this song a title or a CCLI number first, so that Orvane can recognise it.';

  // The limit only stops new entries. A song that already has settings can still be changed when
  // the setup is full, because saving replaces its entry.
  const isFull = Object.keys(setup.songOverrides).length >= MAX_SONG_OVERRIDES && !songOverrideOf(setup, key);
  return isFull
    ? `${MAX_SONG_OVERRIDES} songs already have their own MIDI settings. Remove one song's first.`
    : null;
}

export function SongMidiHost() {
  const group = useUnifiedStore(({ timeline, modals }) => timeline.groups.get(modals.songMidiGroupId ?? ''));
  const close = useUnifiedStore((state) => state.modals.closeSongMidi);

  // The key remounts the dialog for another group, so its local state is read afresh and not
  // carried over from the previous song.
  return group && <SongMidiDialog key={group.id} group={group} onClose={close} />;
}

function SongMidiDialog({ group, onClose }: { group: GroupV3; onClose(): void }) {
  const headingId = useId();
  const { setup, save } = useMidiSetup();
  const key = songKeyOf(group);
  const stored = songOverrideOf(setup, key);
  const blocked = blockingText(setup, key);

  // Read from the setup only when the dialog mounts. Later changes to the setup don't overwrite
  // what the user is editing.
  const [cuesCountTitleSlide, setCountsTitleSlide] = useState(countsTitleSlide(setup, group));
  const [outputs, setOutputs] = useState(stored?.outputs ?? []);
  // A refused save or removal. It is shown in place of the blocking text while it is set.
  const [error, setError] = useState<string | null>(null);

  function changeRules(rules: LightingRule[]) {
    setOutputs(rules);
    // The refusal was about the earlier rules, so it goes away once they change.
    setError(null);
  }

  function finish(next: MidiSetup, refusal: string) {
    // Getting the same object back means there is nothing to store, so the dialog closes without
    // saving. Otherwise it closes only if the save is accepted; a refusal leaves it open with the
    // edits intact.
    if (next === setup || save(next)) onClose();
    else setError(refusal);
  }

  function saveSong() {
    const song = { title: withoutCopyMark(group.title), outputs, cuesCountTitleSlide };
    // Save is already disabled without a key; this check also narrows the type for
    // withSongOverride.
    if (key) finish(withSongOverride(setup, key, song), SAVE_REFUSED_TEXT);
  }

  return (
    <Modal open bare size="sm" aria-labelledby={headingId} onClose={onClose}>
      <h2 id={headingId} className="shrink-0 truncate px-5 pt-5 text-h4 font-semibold">
        MIDI for {group.title}
      </h2>

      <div className="flex min-h-0 flex-col gap-5 overflow-y-auto px-5 py-4 *:shrink-0">
        <SettingsCard>
          <SettingsRow
            label={TITLE_SLIDE_LABEL}
            description="Turn this off if the song had no title slide in ProPresenter. Cues count slides in the order the song was made, so if you changed how it is split, a cue may land on a different slide."
            control={
              <ToggleSwitch
                label={TITLE_SLIDE_LABEL}
                dataTour="timeline.song-midi-title-slide"
                checked={cuesCountTitleSlide}
                onChange={setCountsTitleSlide}
              />
            }
          />
        </SettingsCard>
        <SongLightingRules setup={setup} song={group} rules={outputs} onChange={changeRules} />
      </div>

      {(error ?? blocked) && (
        <p role="alert" className="px-5 pb-3 text-control text-warning">
          {error ?? blocked}
        </p>
      )}

      <div className="flex flex-wrap items-center justify-end gap-2 border-t px-5 py-3">
        {key && stored && (
          <SongMidiRemoveButton
            onRemove={() => finish(withoutSongOverride(setup, key), REMOVAL_REFUSED_TEXT)}
          />
        )}
        <Button size="sm" variant="ghost" onClick={onClose}>
          Cancel
        </Button>
        <Button size="sm" disabled={blocked !== null} onClick={saveSong}>
          Save
        </Button>
      </div>
    </Modal>
  );
}

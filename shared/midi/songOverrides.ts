/*
 * Looks up, adds and removes the MIDI settings of one song. A song is reduced to a key, the key
 * finds its entry, and a value the entry lacks comes from the main setup. Edits leave the given
 * setup untouched.
 */
import { withoutCopyMark } from '../timeline/copyMark';
import type { GroupV3 } from '../timeline/group';
import type { MidiSetup, SongMidiOverride } from './setup';

type Song = Pick<GroupV3, 'title' | 'songMetadata'>;

/** Names a song in a way that holds from one service to the next. */
export function songKeyOf({ title, songMetadata }: Song): string | null {
  // "CCLI 1234" and "1234" both give `ccli:1234`. A value without digits falls through to the
  // title.
  const ccli = songMetadata?.ccli?.replace(/\D/g, '');
  if (ccli) return `ccli:${ccli}`;

  // "Grace (Live)" becomes `title:gracelive`. A title of nothing but punctuation gives null, and
  // so no override.
  const letters = withoutCopyMark(title)
    .toLowerCase()
    .replace(/[^\p{L}\p{N}]/gu, '');
  return letters ? `title:${letters}` : null;
}

export function songOverrideOf(setup: MidiSetup, key: string | null): SongMidiOverride | undefined {
  return key ? setup.songOverrides[key] : undefined;
}

export function countsTitleSlide(setup: MidiSetup, song: Song): boolean {
  return songOverrideOf(setup, songKeyOf(song))?.cuesCountTitleSlide ?? setup.cuesCountTitleSlide;
}

export function withoutSongOverride(setup: MidiSetup, key: string): MidiSetup {
  const { [key]: removed, ...songOverrides } = setup.songOverrides;
  // The same object comes back when there was nothing to remove, so results cached for it stay
  // valid.
  return removed ? { ...setup, songOverrides } : setup;
}

/** Keeps only what differs from the main setup. A song that differs in nothing has no entry. */
export function withSongOverride(setup: MidiSetup, key: string, song: Required<SongMidiOverride>): MidiSetup {
  const { title, outputs, cuesCountTitleSlide } = song;
  const differences = {
    ...(outputs.length > 0 && { outputs }),
    ...(cuesCountTitleSlide !== setup.cuesCountTitleSlide && { cuesCountTitleSlide }),
  };
  if (Object.keys(differences).length === 0) return withoutSongOverride(setup, key);

  return { ...setup, songOverrides: { ...setup.songOverrides, [key]: { title, ...differences } } };
}

/*
 * Changes the preset of several songs or decks at once and sums up the result in a single notice.
 * RESTYLING hides how each kind stores its preset, so changePresetForItems only compares, writes
 * and counts.
 */
import { SlideLibraryClient } from '@/stores/library/SlideLibraryClient';
import { SongLibraryClient } from '@/stores/library/SongLibraryClient';
import { notifySuccess, notifyWarning } from '@/stores/notifications/notify';
import { createRendererLogger } from '@/utils/logger';
import { firstLyricLines } from './cardItems';
import { setDeckPreset } from './deckEdits';

const log = createRendererLogger('Library');

export type RestylableKind = 'song' | 'slide';

interface Restyling {
  /** Null for an item that follows the default; nothing for an unknown one. */
  ownPresetId(id: string): string | null | undefined;
  previewText(id: string): string | undefined;
  /**
   * False means that the write failed; changePresetForItems counts the true answers.
   */
  write(id: string, presetId: string | null): Promise<boolean>;
}

export const RESTYLING: Record<RestylableKind, Restyling> = {
  song: {
    // A song without a preset gives null and a missing song undefined; the filter in
    // changePresetForItems depends on that difference.
    ownPresetId(id) {
      const song = SongLibraryClient.getSong(id);
      return song ? (song.defaultPreset ?? null) : undefined;
    },
    previewText: (id) => firstLyricLines(SongLibraryClient.getSong(id)?.slides ?? []),
    write: (id, presetId) => SongLibraryClient.updateSong(id, { defaultPreset: presetId ?? undefined }),
  },
  slide: {
    ownPresetId(id) {
      const deck = SlideLibraryClient.get(id);
      return deck ? (deck.presetId ?? null) : undefined;
    },
    // The text up to the first blank line.
    previewText: (id) => SlideLibraryClient.get(id)?.content?.split('\n\n')[0],
    // Turns a rejection into false, so one failed deck does not end the Promise.all over the whole
    // batch.
    write: (id, presetId) =>
      setDeckPreset(id, presetId).then(
        () => true,
        () => false,
      ),
  },
};

/** Gives several items one preset, or with null the default, and reports once. Answers how many changed. */
export async function changePresetForItems(
  kind: RestylableKind,
  ids: readonly string[],
  presetId: string | null,
): Promise<number> {
  const { ownPresetId, write } = RESTYLING[kind];
  // Drops unknown items and those that have this preset already. With null, items that follow the
  // default are skipped; if none remain, there is no notice.
  const targets = ids.filter((id) => ![undefined, presetId].includes(ownPresetId(id)));
  if (targets.length === 0) return 0;

  const written = (await Promise.all(targets.map((id) => write(id, presetId)))).filter(Boolean).length;
  // A partial failure gets only the warning, though the answer still counts the items that did
  // change.
  if (written < targets.length) {
    const counts = { failed: targets.length - written, total: targets.length };
    log.error('Some items failed to take the new preset', { kind, ...counts });
    notifyWarning('Could not change preset', `Some ${kind}s could not be updated.`);
  } else {
    notifySuccess(written === 1 ? 'Preset changed' : `Preset changed for ${written} ${kind}s`);
  }
  return written;
}

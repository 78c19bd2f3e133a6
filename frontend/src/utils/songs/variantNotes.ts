/*
 * Finds cards whose lines match an earlier card's once line variants are folded together, and
 * notes the earlier wording for each.
 */
import { lineKey } from '@shared/song/lines/lineKeys';
import { foldLineVariants } from '@shared/song/lines/lineVariants';
import { formatSectionLabel } from '@shared/song/sectionLabels';
import type { LyricCard } from './lyricDocument';

/** The earlier stanza that a card repeats with a few other words. */
export interface VariantNote {
  label: string;
  content: string;
}

/** By card uid. */
export function findVariantNotes(cards: readonly LyricCard[]): Map<string, VariantNote> {
  // Lines without a key, such as blank ones, do not count in the comparison.
  const stanzas = cards.map((card) => ({ ...card, keys: card.block.lines.map(lineKey).filter(Boolean) }));
  const folded = foldLineVariants(stanzas.flatMap(({ keys }) => keys));
  // Groups keep card order, so the first of each is the earliest stanza and serves as the
  // reference.
  const alike = Map.groupBy(stanzas, ({ keys }) => keys.map((key) => folded.get(key)).join('\n'));
  const notes = new Map<string, VariantNote>();

  for (const [reference, ...later] of alike.values()) {
    if (!reference) continue;

    const { section, sectionNumber, lines } = reference.block;
    const label = formatSectionLabel(section, sectionNumber) || 'the first version';
    for (const { uid, keys } of later) {
      // A card with exactly the same keys is a plain repeat and gets no note.
      if (keys.join() !== reference.keys.join()) notes.set(uid, { label, content: lines.join('\n') });
    }
  }
  return notes;
}

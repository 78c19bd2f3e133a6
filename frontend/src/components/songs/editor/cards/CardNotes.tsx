/*
 * Offers quick fixes under a card's header: one row for repeat notes found in its lines, one for a
 * near match with another section. Each fix either replaces the card's whole text in the store or
 * dismisses the note.
 */
import { findRepeatNotes, removeRepeatNotes, writeOutRepeatNotes } from '@shared/song/lines/repeatNotes';
import { Button } from '@/components/ui';
import { dismissVariantNote, replaceCardText } from '@/stores/songs/lyricEditorStore';
import type { LyricCard } from '@/utils/songs/lyricDocument';
import type { VariantNote } from '@/utils/songs/variantNotes';

export function CardNotes({ card, variantOf }: { card: LyricCard; variantOf?: VariantNote }) {
  const { uid, block } = card;
  // Searched anew on each render, so the row goes away as soon as the stored lines hold no repeat
  // note.
  const repeatCount = findRepeatNotes(block.lines).length;

  return (
    <>
      {repeatCount > 0 && (
        <NoteRow
          text={repeatCount === 1 ? 'Repeat note in the lyrics' : 'Repeat notes in the lyrics'}
          actions={{
            'Write it out': () => replaceCardText(uid, writeOutRepeatNotes(block.lines).join('\n')),
            // Both repeat actions work on all notes in the card at once, and join the lines again
            // because the store takes the text as one string.
            Remove: () => replaceCardText(uid, removeRepeatNotes(block.lines).join('\n')),
          }}
        />
      )}
      {variantOf && (
        <NoteRow
          text={`A few words differ from ${variantOf.label}`}
          actions={{
            // Overwrites all of this card's words with those of the other section, not just the
            // few that differ.
            [`Match ${variantOf.label}`]: () => replaceCardText(uid, variantOf.content),
            'Keep these words': () => dismissVariantNote(uid),
          }}
        />
      )}
    </>
  );
}

/**
 * The object's keys serve as button labels and React keys, so the labels within a row must differ.
 * The buttons appear in the order the actions are written.
 */
function NoteRow({ text, actions }: { text: string; actions: Record<string, () => void> }) {
  return (
    <div className="mx-2 mb-1.5 flex flex-wrap items-center rounded-sm bg-surface-2 py-0.5 pr-0.5 pl-2">
      <span className="flex-1 text-caption whitespace-nowrap text-secondary">{text}</span>
      {Object.entries(actions).map(([label, run]) => (
        <Button key={label} variant="text" size="sm" onClick={run} className="h-6 px-2 text-caption">
          {label}
        </Button>
      ))}
    </div>
  );
}

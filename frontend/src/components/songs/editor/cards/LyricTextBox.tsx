/*
 * Edits a card's lyrics in a plain textarea laid over coloured bands. Each change goes to the
 * store as typing for this card, kept apart from the document until it is committed, and the box
 * shows that typing in place of the stored lines. Leaving the box commits it, and Escape folds the
 * card.
 */
import { type KeyboardEvent, useEffect, useRef } from 'react';
import { ContextMenu, useContextMenu } from '@/components/ui';
import { commitTyping, expandCard, typeInCard, useLyricEditorStore } from '@/stores/songs/lyricEditorStore';
import type { LyricCard } from '@/utils/songs/lyricDocument';
import { typedLines } from '@/utils/typedLines';
import { lyricTextMenuOf } from './lyricTextMenu';
import { TextBoxBands } from './TextBoxBands';

/**
 * The box grows with its text and does not scroll vertically. One line still gets 2 rows, five
 * lines get 5, and a starter with three lines gets 8.
 */
const MIN_ROWS = 2;
const MIN_STARTER_ROWS = 8;

export function LyricTextBox({
  card,
  tint,
  isStarter,
}: {
  card: LyricCard;
  tint: string;
  isStarter: boolean;
}) {
  const { uid, block } = card;
  // Undefined unless the typing belongs to this card, so typing elsewhere does not redraw this
  // box.
  const typed = useLyricEditorStore(({ typing }) => (typing?.uid === uid ? typing.text : undefined));
  const boxRef = useRef<HTMLTextAreaElement>(null);
  const { menuProps, onContextMenu } = useContextMenu();

  // Only undefined falls back to the stored lines. An emptied box is an empty string and stays
  // empty, where a test for truth would bring the old words back.
  const text = typed ?? block.lines.join('\n');
  const rows = text.split('\n');
  const isMenuOpen = menuProps.position !== null;

  // The box is mounted when its card opens, so this runs once per opening and puts the caret after
  // the last character. Focusing without scrolling keeps the list where it is.
  useEffect(() => {
    const box = boxRef.current;
    box?.focus({ preventScroll: true });
    box?.setSelectionRange(box.value.length, box.value.length);
  }, []);

  // After a paste the caret is at the end of the last line. The box would follow it, away from all shorter lines.
  useEffect(() => {
    if (rows.length > 1) boxRef.current?.scrollTo({ left: 0 });
  }, [rows.length]);

  function handleBlur() {
    // Neither the box's own menu nor a visit to another program ends the typing.
    if (!isMenuOpen && document.activeElement !== boxRef.current) commitTyping();
  }

  /** Escape would otherwise close the editor, and take what was just typed with it. */
  function foldOnEscape(event: KeyboardEvent) {
    // In an empty starter card there is nothing to lose and nothing to fold, so Escape passes on
    // to the dialog.
    if (event.key !== 'Escape' || (isStarter && !text)) return;

    event.stopPropagation();
    // While an input method is composing, Escape belongs to the composition. The event still stops
    // here, but the card stays open.
    if (!event.nativeEvent.isComposing) expandCard(null);
  }

  return (
    <div className="relative mb-2">
      <TextBoxBands rows={rows} tint={tint} />
      <textarea
        ref={boxRef}
        aria-label="Lyrics"
        placeholder="Type or paste lyrics here..."
        spellCheck={false}
        wrap="off"
        dir="auto"
        rows={Math.max(rows.length, isStarter ? MIN_STARTER_ROWS : MIN_ROWS)}
        value={text}
        onChange={(event) => typeInCard(uid, typedLines(event.target))}
        onBlur={handleBlur}
        onKeyDown={foldOnEscape}
        onPointerDown={(event) => event.stopPropagation()}
        onContextMenu={onContextMenu}
        className="relative block w-full resize-none overflow-y-hidden bg-transparent px-3 font-mono text-control leading-[1.5rem] outline-none [scrollbar-width:none] placeholder:text-tertiary"
      />
      <ContextMenu
        {...menuProps}
        ariaLabel="Lyric text menu"
        items={isMenuOpen && boxRef.current ? lyricTextMenuOf(boxRef.current, uid) : []}
      />
    </div>
  );
}

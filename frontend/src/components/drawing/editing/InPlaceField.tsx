/*
 * Fills an editable span from a text, leaves its DOM to the browser during typing, and reads it
 * back as text on blur or removal. React renders the span without children, so an ordinary render
 * does not touch what was typed. With emphasis editing, bold and italic are elements in the field
 * and star marks in the committed text; otherwise the text is taken literally. Escape merely
 * blurs, so it keeps the edit and leaves by the same path as a click elsewhere.
 */
import {
  LOOK_ALIKE_STAR,
  markedTextOf,
  normalizeEmphasisRuns,
  parseEmphasisRuns,
  withLookAlikeStars,
} from '@shared/presets/emphasis';
import {
  type ClipboardEvent,
  type CSSProperties,
  type KeyboardEvent,
  useEffectEvent,
  useLayoutEffect,
  useRef,
} from 'react';
import { boldWeightFor } from '@/utils/drawing/fonts/fontLoader';
import { keyNameOf } from '@/utils/keyboard';
import { focusAtEnd, insertAtCaret } from './caret';
import { EmphasisRunReader, writeEmphasisRuns } from './emphasisDom';
import { type EmphasisKind, toggleEmphasis } from './toggleEmphasis';

interface InPlaceFieldProps {
  text: string;
  emphasisEditing: boolean;
  fontWeight: string | number | undefined;
  style: CSSProperties;
  /** Called before `onLeave`, when the text has changed. */
  onCommit(text: string): void;
  onLeave(): void;
}

/**
 * Null marks a shortcut that is swallowed without effect, so Ctrl+U does nothing. A key that is
 * not listed gives undefined and keeps its browser default, as Ctrl+C does.
 */
const EMPHASIS_KEYS: Record<string, EmphasisKind | null> = { b: 'bold', i: 'italic', u: null };

/**
 * Both sides of the comparison lose their trailing breaks, so 'one\n\n' counts as equal to 'one'.
 * A committed text has none either.
 */
const withoutTrailingBreaks = (text: string) => text.replace(/\n+$/, '');

/** The field's text, or null when it says the same as the text that it was filled with. */
function changedTextOf(field: HTMLElement, original: string, emphasisEditing: boolean): string | null {
  // A reader gathers its result in its own fields, so each read needs a new one.
  const { runs } = new EmphasisRunReader().read(field);
  const edited = withoutTrailingBreaks(
    emphasisEditing ? markedTextOf(runs) : runs.map(({ text }) => text).join(''),
  );
  // The original goes through the same parsing and marking as the field, so that a mere difference
  // in how the marks are written is no edit.
  const before = withoutTrailingBreaks(
    emphasisEditing ? markedTextOf(parseEmphasisRuns(original)) : original,
  );

  return edited === before ? null : edited;
}

function handleEmphasisKey(event: KeyboardEvent<HTMLElement>): void {
  const isCommand = event.ctrlKey || event.metaKey;
  const kind = EMPHASIS_KEYS[keyNameOf(event)];
  // On some keyboards AltGr arrives as Ctrl with Alt, and such a key must still type its
  // character.
  if (event.altKey) return;

  // A real star would be taken for a mark when the text is parsed again.
  if (event.key === '*' && !isCommand) {
    event.preventDefault();
    insertAtCaret(event.currentTarget, LOOK_ALIKE_STAR);
  } else if (isCommand && !event.shiftKey && kind !== undefined) {
    event.preventDefault();
    if (kind) toggleEmphasis(event.currentTarget, kind);
  }
}

/** The field in which a text is typed where it stands. While it lives, its content is the browser's. */
export function InPlaceField({
  text,
  emphasisEditing,
  fontWeight,
  style,
  onCommit,
  onLeave,
}: InPlaceFieldProps) {
  const ref = useRef<HTMLSpanElement>(null);
  // True from a blur until the next focus. It stops the cleanup on removal from committing the
  // same edit a second time.
  const hasLeft = useRef(false);

  function commit(field: HTMLElement): void {
    const edited = hasLeft.current ? null : changedTextOf(field, text, emphasisEditing);
    if (edited !== null) onCommit(edited);
  }

  // A change of either value refills the field, discards typing that is not yet committed and
  // takes the focus.
  useLayoutEffect(() => {
    if (!ref.current) return;

    writeEmphasisRuns(
      ref.current,
      emphasisEditing ? normalizeEmphasisRuns(parseEmphasisRuns(text)) : [{ text }],
    );
    focusAtEnd(ref.current);
  }, [text, emphasisEditing]);

  // A field that the canvas takes away gets no blur event, and what was typed must not go with it.
  const commitOnRemoval = useEffectEvent(commit);
  // With no dependencies the cleanup waits for the unmount, and the effect event lets it see the
  // latest `text` and `onCommit`.
  useLayoutEffect(() => {
    const field = ref.current;
    if (field) return () => commitOnRemoval(field);
  }, []);

  function handleKeyDown(event: KeyboardEvent<HTMLElement>): void {
    // Escape goes on to the elements around the field; other keys stop here, so that typing does
    // not set off their shortcuts.
    if (event.key === 'Escape') {
      event.currentTarget.blur();
      return;
    }

    event.stopPropagation();
    if (emphasisEditing) handleEmphasisKey(event);
  }

  function handlePaste(event: ClipboardEvent<HTMLElement>): void {
    const pasted = event.clipboardData.getData('text/plain');

    event.preventDefault();
    event.stopPropagation();
    insertAtCaret(event.currentTarget, emphasisEditing ? withLookAlikeStars(pasted) : pasted);
  }

  const fieldStyle = {
    ...style,
    outline: 'none',
    userSelect: 'text' as const,
    '--bold-weight': boldWeightFor(fontWeight),
  };

  return (
    <span
      ref={ref}
      data-text-content
      role="textbox"
      aria-label="Text"
      aria-multiline
      tabIndex={0}
      spellCheck={false}
      contentEditable={emphasisEditing || 'plaintext-only'}
      className="own-direction [&_b]:font-(--bold-weight)"
      style={fieldStyle}
      onKeyDown={handleKeyDown}
      onKeyUp={(event) => event.key !== 'Escape' && event.stopPropagation()}
      onPaste={handlePaste}
      onFocus={() => {
        hasLeft.current = false;
      }}
      onBlur={(event) => {
        // The commit must come before the flag, which would suppress it, and the flag before
        // `onLeave`, which may remove the field.
        commit(event.currentTarget);
        hasLeft.current = true;
        onLeave();
      }}
    />
  );
}

/*
 * Shows a caption in one of three forms: plain text when read-only, a button that looks like that
 * text, and a textarea once the button is pressed or an edit is requested from outside. The parent
 * owns the text, and each keystroke goes straight to it through onChange, so closing the editor
 * neither saves nor reverts anything. The component itself keeps whether the editor is open, which
 * request it has answered and whether focus must go back to the button. Losing editability closes
 * an open editor.
 */
import { type KeyboardEvent, useEffect, useId, useLayoutEffect, useRef, useState } from 'react';
import { cn } from '@/components/ui';
import { markKeyEventHandled } from '@/utils/keyboard';
import { captionNote } from '@/utils/sundayPosts/editor/captionNote';
import { EDIT_POST_TEXTS } from '@/utils/sundayPosts/editor/postEditTexts';

/**
 * Caps the height of the open textarea; longer text scrolls inside it.
 */
const MOST_LINES = 3;

interface CaptionEditorProps {
  accountName: string;
  /** Before the caption, as Instagram has it. */
  showName: boolean;
  value: string;
  onChange(caption: string): void;
  isReadOnly: boolean;
  isDisabled: boolean;
  /** Opens the editor whenever it rises. */
  editRequest: number;
}

/** The caption as it will stand under the picture, changed where it stands. */
export function CaptionEditor(props: CaptionEditorProps) {
  const { accountName, showName, value, onChange, isReadOnly, isDisabled, editRequest } = props;
  const [isEditing, setEditing] = useState(false);
  const fieldRef = useRef<HTMLTextAreaElement>(null);
  const nameRef = useRef<HTMLSpanElement>(null);
  const buttonRef = useRef<HTMLButtonElement>(null);
  // Set by Escape alone. When editing ends by blur, focus has already gone elsewhere and must not
  // be pulled back to the button.
  const returnsFocus = useRef(false);
  // Starts at the current count, so mounting with a count of 3 does not open the editor; a later
  // change to 4 does.
  const [answered, setAnswered] = useState(editRequest);
  const noteId = useId();
  const hintId = useId();
  const canEdit = !isReadOnly && !isDisabled;
  const note = captionNote(value);
  // A blank name becomes an empty string, which leaves out both the label and its indent.
  const name = showName ? accountName.trim() : '';

  // Setting state during render makes React render again before anything is painted. The request
  // counts as answered even when editing is barred, so it does not open the editor later, once
  // editing is allowed again.
  if (editRequest !== answered) {
    setAnswered(editRequest);
    if (canEdit) setEditing(true);
  }
  if (isEditing && !canEdit) setEditing(false);

  // Focus can move only after the textarea or button is in the document, hence an effect. On
  // opening, the caret goes to the end of the text. On first mount neither branch applies, so no
  // focus is taken.
  useEffect(() => {
    const field = fieldRef.current;
    if (isEditing && field) {
      field.focus();
      field.setSelectionRange(field.value.length, field.value.length);
    } else if (returnsFocus.current) {
      returnsFocus.current = false;
      buttonRef.current?.focus({ preventScroll: true });
    }
  }, [isEditing]);

  // Measures before paint, so the field is not seen at a wrong size. A name 80 px wide gives an
  // indent of 84 px, which starts the first line just after it. The height goes back to auto
  // first, because scrollHeight is never less than the present height and the field could not
  // shrink. With a line height of 20 px the cap is 3 × 20 + 14 = 74 px.
  useLayoutEffect(() => {
    const field = fieldRef.current;
    if (!field) return;
    field.style.textIndent = `${nameRef.current ? nameRef.current.offsetWidth + 4 : 0}px`;
    field.style.height = 'auto';
    const lineHeight = Number.parseFloat(getComputedStyle(field).lineHeight);
    field.style.height = `${Math.min(field.scrollHeight, lineHeight * MOST_LINES + 14)}px`;
  }, [isEditing, value, name]);

  function onKeyDown(event: KeyboardEvent) {
    if (event.key !== 'Escape') return;
    // Marks the native event, as listeners outside React see that one and not the synthetic
    // wrapper.
    markKeyEventHandled(event.nativeEvent);
    returnsFocus.current = true;
    setEditing(false);
  }

  const noteLine = note && (
    <p
      id={noteId}
      role={note.isTooLong ? 'alert' : undefined}
      className={cn('mt-1 text-caption', note.isTooLong ? 'text-error' : 'text-tertiary')}
    >
      {note.text}
    </p>
  );
  const nameText = name && <strong className="font-semibold">{name}</strong>;

  if (isReadOnly) {
    return (
      <div data-tour="sundayposts.edit-caption" className="px-3 py-2 text-control">
        <p className="line-clamp-3 whitespace-pre-wrap break-words">
          {nameText}
          {name && value && ' '}
          <span className="own-direction">{value}</span>
        </p>
        {noteLine}
      </div>
    );
  }

  if (!isEditing) {
    return (
      <div data-tour="sundayposts.edit-caption" className="px-1 py-1">
        <button
          ref={buttonRef}
          type="button"
          disabled={isDisabled}
          aria-describedby={`${hintId} ${noteId}`}
          onClick={() => setEditing(true)}
          className="w-full rounded-xs px-2 py-1 text-left text-control enabled:hover:bg-hover"
        >
          <span className="line-clamp-3 whitespace-pre-wrap break-words">
            {nameText}
            {name && ' '}
            {value ? (
              <span className="own-direction">{value}</span>
            ) : (
              <span className="text-tertiary">{EDIT_POST_TEXTS.captionPlaceholder}</span>
            )}
          </span>
        </button>
        <span id={hintId} className="sr-only">
          {EDIT_POST_TEXTS.captionHint}
        </span>
        <div className="px-2">{noteLine}</div>
      </div>
    );
  }

  return (
    <div data-tour="sundayposts.edit-caption" className="px-1 py-1">
      <div className="relative overflow-clip rounded-xs outline-2 outline-focus has-aria-invalid:outline-error">
        {name && (
          <span
            ref={nameRef}
            aria-hidden
            className="pointer-events-none absolute top-1 left-2 text-control font-semibold"
          >
            {name}
          </span>
        )}
        <textarea
          ref={fieldRef}
          rows={1}
          value={value}
          aria-label={EDIT_POST_TEXTS.captionLabel}
          aria-invalid={note?.isTooLong || undefined}
          aria-describedby={note ? noteId : undefined}
          onChange={(event) => onChange(event.target.value)}
          onKeyDown={onKeyDown}
          onBlur={() => setEditing(false)}
          // The name is the beginning of the first line, and goes with it.
          onScroll={({ currentTarget }) => {
            // The name lies over the textarea and does not scroll by itself; a scrollTop of 20
            // moves it up 20 px.
            if (nameRef.current) nameRef.current.style.translate = `0 ${-currentTarget.scrollTop}px`;
          }}
          className={cn(
            'block w-full resize-none bg-surface-2 px-2 py-1 text-control outline-none',
            // Beside the name, the first line begins where the name ends.
            !name && 'own-direction',
          )}
        />
      </div>
      <div className="px-2">{noteLine}</div>
    </div>
  );
}

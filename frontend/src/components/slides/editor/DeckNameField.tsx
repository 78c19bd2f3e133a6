/*
 * Edits a deck's name in a local draft and reports it on blur, so Enter saves by leaving the field
 * and Escape leaves it without a draft.
 */
import { type KeyboardEvent, useState } from 'react';
import { flushSync } from 'react-dom';
import { TextField } from '@/components/ui';
import { markKeyEventHandled } from '@/utils/keyboard';

export function DeckNameField({ name, onRename }: { name: string; onRename(name: string): void }) {
  // Null means that nothing is being typed, and the field then shows the name from the props.
  const [draft, setDraft] = useState<string | null>(null);

  function commit() {
    // A blank or unchanged name is dropped, and the field returns to the current one.
    const typed = draft?.trim();
    if (typed && typed !== name) onRename(typed);
    setDraft(null);
  }

  function handleKeyDown(event: KeyboardEvent<HTMLInputElement>) {
    // During input method composition, Enter confirms the composed text and must not end the edit.
    if (event.nativeEvent.isComposing || (event.key !== 'Enter' && event.key !== 'Escape')) return;

    const field = event.currentTarget;
    markKeyEventHandled(event.nativeEvent);
    // The draft must be gone before the blur, which would save it.
    if (event.key === 'Escape') flushSync(() => setDraft(null));
    field.blur();
  }

  return (
    <TextField
      size="sm"
      aria-label="Slides name"
      placeholder="Name your slides"
      data-tour="slideeditor.deck-name"
      value={draft ?? name}
      onChange={(event) => setDraft(event.target.value)}
      onBlur={commit}
      onKeyDown={handleKeyDown}
      className="w-80 min-w-0"
    />
  );
}

import { type ChangeEvent, type KeyboardEvent, useState } from 'react';
import { markKeyEventHandled } from '@/utils/keyboard';

/**
 * The properties of a text field whose edits count on Enter or on leaving it. A field that was only
 * visited commits nothing, since what it shows may stand for a value that it cannot spell.
 */
export function useDraftField(
  shown: string,
  onCommit: (text: string) => void,
  asTyped = (text: string) => text,
) {
  const [draft, setDraft] = useState<string>();

  function commit() {
    setDraft(undefined);
    if (draft !== undefined) onCommit(draft.trim());
  }

  return {
    value: draft ?? shown,
    onChange: (event: ChangeEvent<HTMLInputElement>) => setDraft(asTyped(event.target.value)),
    onBlur: commit,
    onKeyDown(event: KeyboardEvent) {
      if (event.key === 'Enter') commit();
      if (event.key === 'ArrowUp' || event.key === 'ArrowDown') setDraft(undefined);
      if (event.key !== 'Escape' || draft === undefined) return;

      markKeyEventHandled(event.nativeEvent);
      setDraft(undefined);
    },
  };
}

export function arrowDirection({ key }: KeyboardEvent): -1 | 0 | 1 {
  if (key === 'ArrowUp') return 1;
  return key === 'ArrowDown' ? -1 : 0;
}

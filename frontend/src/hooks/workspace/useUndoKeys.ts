import { useEffect, useEffectEvent } from 'react';
import { isEditableTarget } from '@/utils/keyboard';
import { undoActionOf } from '@/utils/undoKeys';

/** Gives an editor the undo and redo keys ahead of the timeline. A text field keeps its own undo. */
export function useUndoKeys(
  isActive: boolean,
  actions: { undo(): void; redo(): void },
  actionOf = undoActionOf,
): void {
  const onKeyDown = useEffectEvent((event: KeyboardEvent) => {
    const action = actionOf(event);
    if (!action || isEditableTarget(event.target)) return;

    event.preventDefault();
    event.stopImmediatePropagation();
    actions[action]();
  });

  useEffect(() => {
    if (!isActive) return;

    window.addEventListener('keydown', onKeyDown, true);
    return () => window.removeEventListener('keydown', onKeyDown, true);
  }, [isActive]);
}

import type { KeyboardEvent } from 'react';
import { type Orientation, rovingIndex } from './rovingIndex';

/** The key handler of a tab list: arrows, Home and End select a tab and take the focus to it. */
export function tabListKeys<Id>(
  ids: readonly Id[],
  activeId: Id,
  onSelect: (id: Id) => void,
  orientation: Orientation = 'horizontal',
) {
  return (event: KeyboardEvent<HTMLElement>) => {
    const index = rovingIndex(event.key, orientation, ids.indexOf(activeId), ids.length) ?? -1;
    const id = ids[index];
    if (id === undefined) return;

    event.preventDefault();
    event.stopPropagation();
    onSelect(id);
    event.currentTarget.querySelectorAll<HTMLElement>('[role="tab"]')[index]?.focus();
  };
}

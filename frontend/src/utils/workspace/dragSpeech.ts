/*
 * Builds the texts that dnd-kit hands to a screen reader while a list entry is dragged. Positions
 * are counted from one, in the order of keys.
 */
import type { DndContextProps, UniqueIdentifier } from '@dnd-kit/core';

/** What a screen reader says while an entry of a list is moved: a "slide", an "item". */
export function dragSpeechFor(
  keys: readonly string[],
  { noun, hint = '' }: { noun: string; hint?: string },
): DndContextProps['accessibility'] {
  // dnd-kit's ids may be numbers while keys holds strings, hence the conversion. An id that is not
  // in keys would be spoken as 0.
  const numberOf = ({ id }: { id: UniqueIdentifier }) => keys.indexOf(String(id)) + 1;

  return {
    screenReaderInstructions: {
      draggable: `${hint}To move the ${noun}, press Space, then the arrow keys, then Space again. Escape cancels.`,
    },
    announcements: {
      onDragStart: ({ active }) => `Picked up ${noun} ${numberOf(active)}.`,
      // Over its own place the entry has no new position to tell, so nothing is announced.
      onDragOver: ({ active, over }) =>
        over && over.id !== active.id ? `The ${noun} is over number ${numberOf(over)}.` : undefined,
      onDragEnd: ({ over }) =>
        over ? `Dropped the ${noun} at position ${numberOf(over)}.` : `The ${noun} was not moved.`,
      onDragCancel: () => `Move cancelled. The ${noun} stays put.`,
    },
  };
}

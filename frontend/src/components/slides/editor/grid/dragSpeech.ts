/*
 * Builds the spoken texts that dnd-kit uses for a drag, turning card keys into slide numbers by
 * their place in the given list.
 */
import type { DndContextProps, UniqueIdentifier } from '@dnd-kit/core';

/** What a screen reader says while a slide is moved. */
export function dragSpeechFor(keys: readonly string[]): DndContextProps['accessibility'] {
  // Numbers start at 1, so the key at index 0 is slide 1.
  const numberOf = ({ id }: { id: UniqueIdentifier }) => keys.indexOf(String(id)) + 1;

  return {
    screenReaderInstructions: {
      draggable:
        'Press Enter to open the slide. To move it, press Space, then the arrow keys, then Space again. Escape cancels.',
    },
    announcements: {
      onDragStart: ({ active }) => `Picked up slide ${numberOf(active)}.`,
      // Returning undefined keeps silent while the slide is over its own place.
      onDragOver: ({ active, over }) =>
        over && over.id !== active.id
          ? `Slide ${numberOf(active)} is over slide ${numberOf(over)}.`
          : undefined,
      // The target's number is the new position: the first of three slides dropped on the last
      // says position 3.
      onDragEnd: ({ active, over }) =>
        over
          ? `Dropped slide ${numberOf(active)} at position ${numberOf(over)}.`
          : `Slide ${numberOf(active)} was not moved.`,
      onDragCancel: ({ active }) => `Move cancelled. Slide ${numberOf(active)} stays put.`,
    },
  };
}

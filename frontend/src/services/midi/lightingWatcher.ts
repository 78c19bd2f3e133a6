/*
 * Turns changes in the live show into lighting notes. At each change it takes a fresh snapshot of
 * the live place and compares it with the one before, and the moments between the two choose the
 * notes. The snapshot and the last sent note are kept per watcher, and the returned function ends
 * the watch.
 */
import { type LightingContext, momentsBetween, noteFor } from '@shared/midi/lighting';
import type { LightingNote } from '@shared/midi/setup';
import { songKeyOf } from '@shared/midi/songOverrides';
import { isScriptureKind } from '@shared/timeline/slideKinds';
import { errorName } from '@shared/utils/errorName';
import { shallow } from 'zustand/shallow';
import { livePlace } from '@/services/commands/serviceItems';
import { watchShow } from '@/services/commands/watchShow';
import { hiddenTypesOf, hidesEverything, useHiddenLayersStore } from '@/stores/live/hiddenLayersStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';

const logger = createRendererLogger('Midi');

function currentContext(): LightingContext {
  const place = livePlace(useUnifiedStore.getState());
  const kind = place?.group?.kind;
  const song = kind === 'SONG' ? place?.group : undefined;

  return {
    itemId: place?.itemId ?? null,
    isSong: song !== undefined,
    cleared: hidesEverything(hiddenTypesOf(useHiddenLayersStore.getState(), 'MAIN')),
    section: place?.section ?? null,
    sermonOrScripture: kind === 'SERMON' || kind === 'SCRIPTURE' || isScriptureKind(place?.slide.kind),
    songKey: song ? songKeyOf(song) : null,
  };
}

/** Sends each moment's note as the show moves on, but never the same note twice in a row. */
export function watchLightingMoments(send: (note: LightingNote) => boolean): () => void {
  // What is already live when the watch begins sends nothing by itself; only later changes do.
  let context = currentContext();
  let lastSent: LightingNote | undefined;

  function follow(): void {
    const before = context;
    // Moves on even while MIDI is disabled, so that enabling it does not replay old changes.
    context = currentContext();

    const setup = useUnifiedStore.getState().settings.midi;
    if (!setup.enabled) {
      lastSent = undefined;
      return;
    }

    for (const moment of momentsBetween(before, context)) {
      // When a song ends, the new context already belongs to what follows. Going from song A to
      // song B, the end note is looked up with A's key and the others with B's.
      const note = noteFor(setup, moment, (moment.kind === 'songEnds' ? before : context).songKey);
      // The notes are compared by their fields, not by identity. A note that could not be sent is
      // not remembered, so the next moment that asks for it tries again.
      if (note && !shallow(note, lastSent) && send(note)) lastSent = note;
    }
  }

  return watchShow(() => {
    // An error stays here, so it does not reach the code that reports the change. The context may
    // have moved on already, and that change is then not repeated.
    try {
      follow();
    } catch (error) {
      logger.throttle('lighting', 60_000, 'warn', 'Lighting output failed', errorName(error));
    }
  });
}

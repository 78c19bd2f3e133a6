/*
 * Lists the buttons that three other presentation programs use, as mappings in this app's own
 * terms. A row's note comes from its position: each run of actions counts up from a first note, so
 * adding or removing an action shifts the ones after it. The note map puts these rows behind the
 * operator's own buttons.
 */
import type { MidiAction, MidiChannel, MidiInputMapping, MidiPresetId } from './setup';

interface MidiPreset {
  name: string;
  countsTitleSlide: boolean;
  /**
   * Only the ProPresenter rows move with the starting note. The other presets ignore it.
   */
  rows(startingNote: number): MidiInputMapping[];
}

const NEXT: MidiAction = { kind: 'navigate', direction: 'next' };
const PREVIOUS: MidiAction = { kind: 'navigate', direction: 'previous' };
const NEXT_ITEM: MidiAction = { kind: 'navigateItem', direction: 'next' };
const PREVIOUS_ITEM: MidiAction = { kind: 'navigateItem', direction: 'previous' };

/**
 * Functions with no counterpart here still take up their note, so that later actions keep theirs
 * and a conflict can be shown by name.
 */
const lacking = (sourceApp: MidiPresetId, ...names: string[]): MidiAction[] =>
  names.map((sourceName) => ({ kind: 'notAvailable', sourceApp, sourceName }));

/** One action for each note, counting up from the first. */
const notesFrom = (first: number, channel: MidiChannel, actions: MidiAction[]): MidiInputMapping[] =>
  actions.map((action, index) => ({ match: { type: 'noteOn', number: first + index, channel }, action }));

/** The notes that other presentation programs answer, for churches whose tracks and pedals already send them. */
export const MIDI_PRESETS: Record<MidiPresetId, MidiPreset> = {
  propresenter: {
    name: 'ProPresenter',
    countsTitleSlide: true,
    // From a starting note of 0, clear all is 0, next slide is 12 and the last timer action is 27.
    // A start of 1 moves each up by one.
    rows: (startingNote) =>
      notesFrom(startingNote, 'any', [
        { kind: 'clearAll' },
        { kind: 'clearText' },
        ...lacking('propresenter', 'Clear background', 'Clear props', 'Clear audio', 'Clear to logo'),
        ...lacking('propresenter', 'Restart video', 'Play or pause video', 'Play video', 'Pause video'),
        NEXT_ITEM,
        PREVIOUS_ITEM,
        NEXT,
        PREVIOUS,
        ...lacking('propresenter', 'Start timeline', 'Stop timeline', 'Rewind timeline'),
        { kind: 'acceptQuietly', sourceName: 'Select playlist' },
        { kind: 'goToItem' },
        { kind: 'goToSlide' },
        ...lacking('propresenter', 'Select media playlist', 'Trigger media'),
        ...lacking('propresenter', 'Select audio playlist', 'Trigger audio', 'Toggle prop'),
        ...lacking('propresenter', 'Start timer', 'Stop timer', 'Reset timer'),
      ]),
  },

  easyworship: {
    name: 'EasyWorship',
    countsTitleSlide: false,
    // Two runs of one action each, because notes 10 to 15 are left out.
    rows: () => [...notesFrom(9, 'any', [NEXT]), ...notesFrom(16, 'any', [{ kind: 'goToSlide' }])],
  },

  freeshow: {
    name: 'FreeShow',
    countsTitleSlide: false,
    // Numbering starts again at 0 on each channel, so the channel decides the meaning: note 1 is
    // the previous slide on channel 1, but go to item on channel 5.
    rows: () => [
      ...notesFrom(0, 1, [NEXT, PREVIOUS, NEXT_ITEM, PREVIOUS_ITEM, ...lacking('freeshow', 'Go to group')]),
      ...notesFrom(0, 3, [
        { kind: 'clearAll' },
        ...lacking('freeshow', 'Clear background'),
        { kind: 'clearText' },
        ...lacking('freeshow', 'Clear overlays', 'Clear audio', 'Clear next timer'),
      ]),
      ...notesFrom(0, 4, lacking('freeshow', 'Change output style')),
      ...notesFrom(0, 5, [
        { kind: 'acceptQuietly', sourceName: 'Select project' },
        { kind: 'goToItem' },
        { kind: 'goToSlide' },
      ]),
    ],
  },
};

/*
 * Turns MIDI matches, button actions and lighting events into the English text that an operator
 * reads. The small helpers name one note, action or moment, and the conflict and clash texts join
 * them into whole sentences.
 */
import type { MidiMessage } from './messages';
import { type NoteMapRow, needsVelocity } from './noteMap';
import type { LightingEvent, LightingRule, MidiAction, MidiChannel, MidiMatch } from './setup';

const PITCHES = ['C', 'C♯', 'D', 'D♯', 'E', 'F', 'F♯', 'G', 'G♯', 'A', 'A♯', 'B'];

export const MESSAGE_TYPE_LABELS: Record<MidiMatch['type'], string> = {
  noteOn: 'Note',
  cc: 'Controller',
  programChange: 'Program change',
};

const PLAIN_ACTION_LABELS = {
  goToSlide: 'Go to slide number',
  goToItem: 'Go to item number',
  clearText: 'Clear text',
  clearAll: 'Clear everything',
  unknown: 'Not available in this version',
};

export const MOMENT_LABELS: Record<LightingEvent['kind'], string> = {
  sectionStarts: 'A section starts',
  songStarts: 'A song starts',
  songEnds: 'A song ends',
  cleared: 'The screen clears',
  sermonOrScriptureLive: 'A sermon or scripture goes live',
  unknown: PLAIN_ACTION_LABELS.unknown,
};

const capitalized = (text: string) => text.charAt(0).toUpperCase() + text.slice(1);

/**
 * Actions that carry a direction, a section or a source name build their label from it. The rest
 * must have an entry in PLAIN_ACTION_LABELS.
 */
export function midiActionLabel(action: MidiAction): string {
  switch (action.kind) {
    case 'navigate':
      return `${capitalized(action.direction)} slide`;
    case 'navigateItem':
      return `${capitalized(action.direction)} item`;
    case 'jumpToSection':
      return `Jump to ${action.section}`;
    case 'acceptQuietly':
    case 'notAvailable':
      return capitalized(action.sourceName);
    default:
      return PLAIN_ACTION_LABELS[action.kind];
  }
}

/**
 * Names the actual section, as in "Verse 2 starts", where MOMENT_LABELS has only the general
 * wording.
 */
export function momentLabel(event: LightingEvent): string {
  return event.kind === 'sectionStarts' ? `${event.section} starts` : MOMENT_LABELS[event.kind];
}

/** Note 60 is C3, as most track apps count. */
export function noteName(number: number): string {
  // Note 61 is 5 octaves and 1 semitone up from 0, so it reads C♯3. Note 0 is C-2.
  return `${PITCHES[number % 12]}${Math.floor(number / 12) - 2}`;
}

export function channelText(channel: MidiChannel): string {
  return channel === 'any' ? 'Any' : String(channel);
}

export function describeNote({ type, number }: Pick<MidiMatch, 'type' | 'number'>): string {
  return `${MESSAGE_TYPE_LABELS[type]} ${number}`;
}

export function describeMatch(match: MidiMatch, action: MidiAction): string {
  if (!needsVelocity(action)) return describeNote(match);
  // Only goToSlide and goToItem get this far, so whatever is not a slide is an item.
  return `${describeNote(match)}, velocity is the ${action.kind === 'goToSlide' ? 'slide' : 'item'}`;
}

export function describeMessage(message: MidiMessage): string {
  // Lower case, because the note does not open a sentence here: "controller 7 on channel 2".
  return `${describeNote(message).toLowerCase()} on channel ${message.channel}`;
}

export function conflictText(match: MidiMatch, { action }: NoteMapRow): string {
  // An action that is not available can only be named by what the source program calls it, so the
  // text says where that name comes from.
  const where = action.kind === 'notAvailable' ? ' in your old setup' : '';
  return `${describeNote(match)} is already ${midiActionLabel(action)}${where}.`;
}

export function lightingClashText({ message }: LightingRule, { action }: NoteMapRow): string {
  const [note, label] = [describeNote(message), midiActionLabel(action)];
  if (action.kind === 'notAvailable') return `${note} is also ${label} in your old setup. Pick another note.`;

  // The direction check covers both slide and item navigation. Clearing actions fall through to
  // the "runs" wording, as in "also runs Clear text".
  const movesSlides = needsVelocity(action) || 'direction' in action || action.kind === 'jumpToSection';
  return `${note} also ${movesSlides ? `moves slides (${label})` : `runs ${label}`}. Pick another note.`;
}

/*
 * Turns the MIDI setup and the runtime state into the sentences shown to the user. midiStatusLine
 * is the entry point: it reports the first thing that stands in the way, then the connected
 * devices, and adds what was last heard through midiHeardText. That in turn asks reasonText why a
 * recognised message had no effect. Nothing here keeps state, so the same input gives the same
 * text.
 */
import { describeMessage, midiActionLabel } from '@shared/midi/labels';
import { type MidiMessage, matchOf } from '@shared/midi/messages';
import { findRow } from '@shared/midi/noteMap';
import type { MidiAction, MidiSetup } from '@shared/midi/setup';
import {
  connectedNames,
  type MidiAccessState,
  type MidiActionResult,
  type MidiHeard,
  type MidiRuntime,
} from '@/stores/midi/midiRuntimeStore';

export const MIDI_TITLE = 'External control (MIDI)';

export const SAVE_REFUSED_TEXT =
  "That wasn't saved because your MIDI setup is full. Remove a button, a rule or a song's settings first.";

/**
 * 'ready' is left out because midiStatusLine builds that text from the device names. A new access
 * state won't compile until it has a text here.
 */
const ACCESS_TEXTS: Record<Exclude<MidiAccessState, 'ready'>, string> = {
  off: 'Starting MIDI.',
  starting: 'Starting MIDI.',
  unsupported: "MIDI isn't available on this computer.",
  blocked: "MIDI was blocked on this computer, so Orvane can't see your devices.",
  failed: "MIDI couldn't start. Turn Use MIDI off and on to try again.",
};

const NAME_LIST = new Intl.ListFormat('en-GB');

/**
 * Taken from the result type itself, so a reason added there also has to be handled in reasonText.
 */
type Reason = Extract<MidiActionResult, { kind: 'nothingToDo' }>['reason'];

/**
 * The message's value serves as the slide or item number, so a goToSlide action heard with value
 * 12 gives "Slide 12 isn't in this song."
 */
function reasonText(reason: Reason, action: MidiAction, { value }: MidiMessage): string {
  switch (reason) {
    case 'noCurrentItem':
      return 'No service item is selected, so nothing happened.';
    case 'slideOutOfRange':
      if (action.kind === 'goToSlide') return `Slide ${value} isn't in this song.`;
      if (action.kind !== 'navigate') return 'That item has no slides to show.';
      // First and last can only fail when there is nothing to show, whereas the other directions
      // can name the slide that is missing.
      return action.direction === 'first' || action.direction === 'last'
        ? "There's no slide to go to."
        : `There's no ${action.direction} slide.`;
    case 'itemOutOfRange':
      return action.kind === 'navigateItem'
        ? `There's no ${action.direction} item.`
        : `Item ${value} isn't in the service.`;
    case 'sectionNotFound':
      return `There's no ${action.kind === 'jumpToSection' ? action.section : 'section'} to jump to here.`;
    case 'needsVelocity':
      return `${action.kind === 'goToItem' ? 'An item' : 'A slide'} number needs a note message, so nothing happened.`;
    case 'presentFailed':
      return "Orvane couldn't show it, so nothing happened.";
  }
}

function midiHeardText({ message, row, result }: MidiHeard): string {
  const heard = describeMessage(message);
  // Without a row there is no action to name, so this has to come before the label is made.
  if (!row) return `Heard ${heard}, not set up yet.`;

  const label = midiActionLabel(row.action);
  // A missing result falls through to the default, which just names the action and the message.
  switch (result?.kind) {
    case 'acceptedQuietly':
      return `Last heard: ${label} (not needed).`;
    case 'notAvailable':
      return `Last heard: ${label}, ${heard}. That's not in Orvane, so nothing happened.`;
    case 'unknownAction':
      return `Last heard: ${heard}. That comes from a newer version of Orvane, so nothing happened.`;
    case 'nothingToDo':
      return `Last heard: ${label}, ${heard}. ${reasonText(result.reason, row.action, message)}`;
    default:
      return `Last heard: ${label}, ${heard}.`;
  }
}

/** `good` comes before the text, in the success colour. */
export function midiStatusLine(
  setup: MidiSetup,
  { access, inputs, lastHeard }: MidiRuntime,
): { good?: string; text: string; heard?: string } {
  const { enabled, devices } = setup;
  // The order matters: a switched-off setup hides any access problem, and device names are only
  // read once access is ready.
  if (!enabled) return { text: 'MIDI is off. Turn on Use MIDI to start.' };
  if (access !== 'ready') return { text: ACCESS_TEXTS[access] };

  const names = connectedNames(inputs);
  const hint = devices.inputDeviceHint;
  // Stays empty when no device is hinted or the hinted one is already connected.
  const waiting = hint && !names.includes(hint) ? `Waiting for ${hint}.` : '';
  // lastHeard keeps the row found when the message arrived. If that was null but the current setup
  // now has a match, "not set up yet" would be out of date, so the heard text is dropped.
  const isSetUpSince = lastHeard && !lastHeard.row && findRow(setup, matchOf(lastHeard.message));
  const heard = lastHeard && !isSetUpSince ? midiHeardText(lastHeard) : undefined;

  if (names.length === 0) return { text: waiting || 'No MIDI devices found.', heard };
  // The text starts with a space because it follows the good part. With Keys connected and Pad
  // hinted it reads " to Keys. Waiting for Pad."; with no hint, trimEnd removes the space left at
  // the end.
  return { good: 'Connected', text: ` to ${NAME_LIST.format(names)}. ${waiting}`.trimEnd(), heard };
}

/*
 * Wording for connecting other apps over MIDI, together with a plain-text note list built from a
 * setup. The tips and the closing sentence are fixed text, the platform hint depends on the
 * running system and its ports, and the note list reads only the setup. The closing sentence is
 * also the second line of the note list, so a change to it changes the exported text too.
 */
import { describeMatch, describeNote, midiActionLabel, momentLabel } from '@shared/midi/labels';
import { buildNoteMap } from '@shared/midi/noteMap';
import type { MidiSetup } from '@shared/midi/setup';
import type { MidiRuntime } from '@/stores/midi/midiRuntimeStore';

export const APP_TIPS = [
  {
    app: 'Track apps:',
    tip: 'send their lyrics or slide cues to that port, then choose the notes they were made for above.',
  },
  {
    app: 'Ableton Live:',
    tip: 'turn on Track for that output in the MIDI settings, and route a MIDI track to it.',
  },
  { app: 'Lighting apps:', tip: 'put a cue into MIDI learn, then press Test beside its rule.' },
];

export const CLOSING_SENTENCE = 'Apps name notes differently, so go by the note number.';

/**
 * Null means that there is nothing to advise. On Windows a port in either direction counts, and
 * the pattern ignores case and allows a space, so "loopMIDI Port" and "Loop MIDI" both hide the
 * hint. On a Mac, 'closed' gives no hint, 'open' names the port, and any other state falls through
 * to the manual steps.
 */
export function platformHint({ platform, ownPort, inputs, outputs }: MidiRuntime): string | null {
  if (platform?.os === 'windows') {
    const hasLoopback = [...inputs, ...outputs].some(({ name }) => /loop\s*midi/i.test(name));
    return hasLoopback ? null : 'Install loopMIDI and add one port, then pick it in both apps.';
  }
  if (platform?.os !== 'mac' || ownPort === 'closed') return null;

  return ownPort === 'open'
    ? 'Other apps on this Mac can pick "Orvane" as their MIDI port.'
    : 'Open Audio MIDI Setup. Choose Window, then Show MIDI Studio. Double-click IAC Driver and check Device is online. Then pick that bus in both apps.';
}

/** For whoever programs the tracks or the lighting desk. */
export function noteListText(setup: MidiSetup): string {
  // An empty group adds nothing, not even its title. A filled one starts with an empty string,
  // which the final join turns into a blank line above the title.
  const part = (title: string, lines: string[]) => (lines.length > 0 ? ['', title, ...lines] : []);

  // Rows of these three kinds are dropped, so the list names only notes that are worth
  // programming.
  const buttons = buildNoteMap(setup)
    .filter(({ action }) => !['notAvailable', 'acceptQuietly', 'unknown'].includes(action.kind))
    .map(
      ({ match, action }) =>
        `${describeMatch(match, action)}: ${midiActionLabel(action)}, channel ${match.channel}`,
    );
  // The velocity is printed because it is part of what the rule sends.
  const rules = setup.outputs
    .filter(({ event }) => event.kind !== 'unknown')
    .map(
      ({ event, message }) =>
        `${describeNote(message)}: ${momentLabel(event)}, channel ${message.channel}, velocity ${message.velocity}`,
    );

  return [
    'Orvane MIDI notes',
    CLOSING_SENTENCE,
    ...part('Slides follow', buttons),
    ...part('Lighting follows', rules),
  ].join('\n');
}

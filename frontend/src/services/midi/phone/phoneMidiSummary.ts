/*
 * Condenses the MIDI set-up into labelled rows and a status sentence, cut so that the JSON keeps
 * to the size limit. Buttons come from the note map and lighting rows from the outputs, and a
 * binary search finds how many fit. The phone's edits name a lighting rule by the id given here,
 * so both sides have to use `lightingRuleId`.
 */
import { MAX_PHONE_MIDI_SUMMARY } from '@cloud/phoneMidi';
import { describeNote, midiActionLabel, momentLabel } from '@shared/midi/labels';
import { buildNoteMap } from '@shared/midi/noteMap';
import type { LightingEvent, LightingRule, MidiMatch, MidiSetup } from '@shared/midi/setup';
import { connectedNames, type MidiRuntime } from '@/stores/midi/midiRuntimeStore';

interface ButtonRow {
  label: string;
  message: string;
  match: MidiMatch;
}

interface LightingRow {
  id: string;
  label: string;
  message: string;
}

export interface PhoneMidiSummary {
  status: string;
  buttons: ButtonRow[];
  lighting: LightingRow[];
}

const FOREIGN_ACTIONS = ['notAvailable', 'acceptQuietly', 'unknown'];

const withChannel = (message: string, channel: MidiMatch['channel']) =>
  channel === 'any' ? message : `${message}, channel ${channel}`;

/** Names a lighting rule for the phone. None for one that this version does not know. */
export function lightingRuleId({ event }: { event: LightingEvent }): string | undefined {
  if (event.kind === 'unknown') return undefined;
  // The section is part of the id, since the kind alone would be the same for every section's
  // rule.
  return event.kind === 'sectionStarts' ? `section:${event.section}` : event.kind;
}

function lightingRow(rule: LightingRule): LightingRow[] {
  const { channel, velocity } = rule.message;
  const id = lightingRuleId(rule);
  const message = withChannel(`${describeNote(rule.message)}, velocity ${velocity}`, channel);
  // An empty list lets `flatMap` drop a rule without an id, which no edit could name.
  return id ? [{ id, label: momentLabel(rule.event), message }] : [];
}

function statusOf({ access, inputs }: Pick<MidiRuntime, 'access' | 'inputs'>, computerName: string): string {
  if (access === 'off') return `MIDI is off on ${computerName}.`;
  if (access === 'starting') return `MIDI is starting on ${computerName}.`;
  if (access !== 'ready') return `MIDI isn't working on ${computerName}.`;

  const devices = connectedNames(inputs);
  return devices.length > 0
    ? `${computerName} listens to ${devices.join(', ')}.`
    : `No MIDI device is connected to ${computerName}.`;
}

/** The MIDI set-up as the phone shows it: as many rows as fit, buttons first. */
export function phoneMidiSummary(
  setup: MidiSetup,
  runtime: Pick<MidiRuntime, 'access' | 'inputs'>,
  computerName: string,
): PhoneMidiSummary {
  const buttons = buildNoteMap(setup)
    .filter(({ action }) => !FOREIGN_ACTIONS.includes(action.kind))
    .map(({ match, action }) => ({
      label: midiActionLabel(action),
      message: withChannel(describeNote(match), match.channel),
      match,
    }));
  // Of rules with the same id only the first stays, the one that an edit with that id will find.
  const lighting = setup.outputs
    .flatMap(lightingRow)
    .filter(({ id }, index, rows) => rows.findIndex((row) => row.id === id) === index);

  const status = statusOf(runtime, computerName);
  const rowCount = buttons.length + lighting.length;

  // With 10 buttons and 4 lighting rows, a count of 12 gives 10 and 2. A count of 8 gives 8 and
  // none: without `Math.max`, `slice(0, -2)` would still return 2 lighting rows.
  const withRows = (count: number): PhoneMidiSummary => ({
    status:
      count === rowCount ? status : `${status} Showing ${count} of ${rowCount}. The rest is on the computer.`,
    buttons: buttons.slice(0, count),
    lighting: lighting.slice(0, Math.max(0, count - buttons.length)),
  });
  const fits = (count: number) => JSON.stringify(withRows(count)).length <= MAX_PHONE_MIDI_SUMMARY;
  if (fits(rowCount)) return withRows(rowCount);

  // Searches for the largest count that fits. Rounding up keeps `middle` above `low`, so each turn
  // narrows the range: with 3 and 4 it tries 4, whereas rounding down would try 3 forever.
  let [low, high] = [0, rowCount];
  while (low < high) {
    const middle = Math.ceil((low + high) / 2);
    if (fits(middle)) low = middle;
    else high = middle - 1;
  }
  return withRows(low);
}

/*
 * Turns a JSON text from the phone into a change of the stored MIDI set-up or a test note, and
 * answers with a sentence either way. The text is checked against strict schemas and dispatched on
 * its kind. Each handler then reads the set-up afresh from the store, and those that change it
 * build a new one for `save` instead of altering the old. Refusals are ordinary answers with `ok`
 * false, not exceptions.
 */
import { MIDI_CHOICE_IDS, midiActionForChoice } from '@shared/midi/choices';
import { describeNote, lightingClashText, midiActionLabel } from '@shared/midi/labels';
import { buildNoteMap, findConflict, findRow, withMapping } from '@shared/midi/noteMap';
import {
  LIGHTING_CHANNEL_COUNT,
  MAX_MIDI_VALUE,
  type MidiMatch,
  type MidiSetup,
  matchSchema,
} from '@shared/midi/setup';
import { parseJsonRecord } from '@shared/utils/parseJsonRecord';
import { z } from 'zod';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { sendTestNote } from '../midiControl';
import { lightingRuleId } from './phoneMidiSummary';

export interface PhoneMidiAnswer {
  ok: boolean;
  text: string;
}

const value = z.int().min(0).max(MAX_MIDI_VALUE);
const ruleId = z.string().min(1).max(100);
const match = matchSchema.strict();

/** As it is typed: "60" or "note 60". */
const typedNote = z
  .string()
  .regex(/^\s*(?:note)?\s*\d{1,3}\s*$/i)
  .transform((text) => Number(text.replace(/\D/g, '')))
  .pipe(value);

/**
 * A bare number or typed text becomes `{ number }` alone, so merging it into a rule leaves channel
 * and velocity as they were. The object form may replace those too. Its velocity starts at 1,
 * since in MIDI a note-on with velocity 0 counts as a note-off.
 */
const noteSchema = z.union([
  z.union([value, typedNote]).transform((number) => ({ number })),
  z.strictObject({
    number: value,
    channel: z.int().min(1).max(LIGHTING_CHANNEL_COUNT).optional(),
    velocity: value.min(1).optional(),
  }),
]);

const editSchema = z.discriminatedUnion('kind', [
  z.strictObject({ kind: z.literal('addInput'), match, actionId: z.enum(MIDI_CHOICE_IDS) }),
  z.strictObject({ kind: z.literal('removeInput'), match }),
  z.strictObject({ kind: z.literal('setLighting'), ruleId, message: noteSchema }),
  z.strictObject({ kind: z.literal('testLighting'), ruleId }),
]);
type EditOf<Kind> = Extract<z.infer<typeof editSchema>, { kind: Kind }>;

export const NOT_UNDERSTOOD = "That can't be changed from this phone. Change it on the computer.";
const NO_SUCH_RULE = "That lighting note isn't in the list any more.";

const refusal = (text: string): PhoneMidiAnswer => ({ ok: false, text });
/**
 * Compares literally: 'any' is a value of its own here, so note 1 on channel 1 is not the same as
 * note 1 on 'any'. Overlaps are left to `findConflict`.
 */
const isSame = (a: MidiMatch, b: MidiMatch) =>
  a.type === b.type && a.number === b.number && a.channel === b.channel;
const currentSetup = () => useUnifiedStore.getState().settings.midi;

function save(setup: MidiSetup, computerName: string): PhoneMidiAnswer {
  return useUnifiedStore.getState().settings.setMidiSetup(setup)
    ? { ok: true, text: `Saved on ${computerName}.` }
    : refusal('There are too many buttons already. Remove some on the computer first.');
}

function addInput({ match: note, actionId }: EditOf<'addInput'>, computerName: string): PhoneMidiAnswer {
  // Its section is chosen on the computer.
  if (actionId === 'jumpToSection') return refusal('That action can only be set up on the computer.');

  const setup = currentSetup();
  const action = midiActionForChoice(actionId, '');
  // Checked before conflicts, so that asking again for a mapping that is already there counts as
  // saved and is not refused because of itself.
  const isKnown = setup.inputs.some(
    (own) => isSame(own.match, note) && midiActionLabel(own.action) === midiActionLabel(action),
  );
  if (isKnown) return { ok: true, text: `Saved on ${computerName}.` };

  const other = findConflict(setup, note);
  return other
    ? refusal(
        `${describeNote(note)} is already ${midiActionLabel(other.action)}. Remove that one first, or press a different button.`,
      )
    : save(withMapping(setup, { match: note, action }), computerName);
}

function removeInput({ match: note }: EditOf<'removeInput'>, computerName: string): PhoneMidiAnswer {
  const setup = currentSetup();
  const inputs = setup.inputs.filter((own) => !isSame(own.match, note));
  // A shorter list means that at least one own mapping has gone. Preset notes aren't in `inputs`,
  // so they fall through to the note map below, which tells them from a button that is in neither.
  if (inputs.length < setup.inputs.length) return save({ ...setup, inputs }, computerName);

  return refusal(
    buildNoteMap(setup).some((row) => isSame(row.match, note))
      ? 'That button comes from your chosen notes. Change it on the computer.'
      : "That button isn't in the list any more.",
  );
}

function setLighting(edit: EditOf<'setLighting'>, computerName: string): PhoneMidiAnswer {
  const setup = currentSetup();
  // A rule without an id gives undefined, which never equals the requested text. If several share
  // an id, the first is taken, the same one that the summary lists.
  const index = setup.outputs.findIndex((rule) => lightingRuleId(rule) === edit.ruleId);
  // For an unknown rule the index is -1, and `outputs[-1]` is undefined, which leads to the
  // refusal.
  const rule = setup.outputs[index];
  if (!rule) return refusal(NO_SUCH_RULE);

  // Only the fields that were sent replace the rule's own: 60 on a rule with note 70, channel 15
  // and velocity 90 gives note 60 with channel 15 and velocity 90. The clash is looked for after
  // merging, in the message that would be stored.
  const changed = { ...rule, message: { ...rule.message, ...edit.message } };
  const clash = findRow(setup, changed.message);
  return clash
    ? refusal(lightingClashText(changed, clash))
    : save({ ...setup, outputs: setup.outputs.with(index, changed) }, computerName);
}

function testLighting(edit: EditOf<'testLighting'>): PhoneMidiAnswer {
  const { outputs, enabled, devices } = currentSetup();
  const rule = outputs.find((each) => lightingRuleId(each) === edit.ruleId);
  if (!rule) return refusal(NO_SUCH_RULE);
  // Asked before sending, because `sendTestNote` also answers false when there is no connection,
  // and the reasons given below are about the output port.
  if (!enabled) return refusal('MIDI is off on this computer. Turn on Use MIDI there to send a test.');

  if (sendTestNote(rule.message)) return { ok: true, text: `${describeNote(rule.message)} was sent.` };
  return refusal(
    devices.outputPortName
      ? `${devices.outputPortName} isn't connected to the computer.`
      : 'Choose where lighting notes go on the computer first.',
  );
}

/** Changes the MIDI set-up as the phone asks, and says in a sentence what came of it. */
export function applyPhoneMidiEdit(op: string, { computerName }: { computerName: string }): PhoneMidiAnswer {
  const { success, data: edit } = editSchema.safeParse(parseJsonRecord(op));
  if (!success) return refusal(NOT_UNDERSTOOD);

  switch (edit.kind) {
    case 'addInput':
      return addInput(edit, computerName);
    case 'removeInput':
      return removeInput(edit, computerName);
    case 'setLighting':
      return setLighting(edit, computerName);
    case 'testLighting':
      return testLighting(edit);
  }
}

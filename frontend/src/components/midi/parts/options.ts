/*
 * Builds the option lists for the MIDI dropdowns once, when the module loads. Values keep their
 * own type, and String makes the label unless another function is given.
 */
import { SECTION_CHOICES } from '@shared/midi/choices';
import { channelText } from '@shared/midi/labels';
import { LIGHTING_CHANNEL_COUNT, MIDI_CHANNEL_COUNT, type MidiChannel } from '@shared/midi/setup';

/**
 * Counts from 1, so a length of 3 gives 1, 2, 3.
 */
const channelsUpTo = (length: number) => Array.from({ length }, (_, index) => index + 1);

export function optionsOf<Value>(values: readonly Value[], labelOf: (value: Value) => string = String) {
  return values.map((value) => ({ value, label: labelOf(value) }));
}

export const CHANNEL_OPTIONS = optionsOf<MidiChannel>(
  ['any', ...channelsUpTo(MIDI_CHANNEL_COUNT)],
  channelText,
);
export const LIGHTING_CHANNEL_OPTIONS = optionsOf(channelsUpTo(LIGHTING_CHANNEL_COUNT));
export const SECTION_OPTIONS = optionsOf(SECTION_CHOICES);

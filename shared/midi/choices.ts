/*
 * Supplies the options that a MIDI button or a lighting rule can be set up with, and turns a
 * chosen button option into its action. Section names come from the shared song labels, so the
 * section list and the search for an unused moment both follow them.
 */
import { SECTION_LABELS } from '../song/sections';
import { ruleFor, SHOW_MOMENTS, sectionStarts } from './lighting';
import type { LightingMoment, LightingRule, MidiAction } from './setup';

export const DEFAULT_SECTION = 'Chorus';

const NUMBERED_UP_TO: Record<string, number> = { Verse: 6, Chorus: 3, Bridge: 2 };

/**
 * "Bridge" gives "Bridge", "Bridge 1" and "Bridge 2". A label without an entry in NUMBERED_UP_TO
 * gives only itself.
 */
export const SECTION_CHOICES: readonly string[] = Object.values(SECTION_LABELS).flatMap((label) => [
  label,
  ...Array.from({ length: NUMBERED_UP_TO[label] ?? 0 }, (_, index) => `${label} ${index + 1}`),
]);

export const MIDI_CHOICE_IDS = [
  'next',
  'previous',
  'first',
  'last',
  'nextItem',
  'previousItem',
  'goToSlide',
  'goToItem',
  'jumpToSection',
  'clearText',
  'clearAll',
] as const;

export type MidiChoiceId = (typeof MIDI_CHOICE_IDS)[number];

export function midiActionForChoice(choice: MidiChoiceId, section: string): MidiAction {
  switch (choice) {
    case 'next':
    case 'previous':
    case 'first':
    case 'last':
      return { kind: 'navigate', direction: choice };
    case 'nextItem':
      return { kind: 'navigateItem', direction: 'next' };
    case 'previousItem':
      return { kind: 'navigateItem', direction: 'previous' };
    case 'jumpToSection':
      return { kind: choice, section };
    default:
      return { kind: choice };
  }
}

/**
 * The order is the preference. The default section comes up twice, which changes nothing, as a
 * moment with a rule is passed over both times. Undefined means that every moment has one.
 */
export function firstFreeMoment(rules: readonly LightingRule[]): LightingMoment | undefined {
  const moments = [sectionStarts(DEFAULT_SECTION), ...SHOW_MOMENTS, ...SECTION_CHOICES.map(sectionStarts)];
  return moments.find((moment) => !ruleFor(rules, moment));
}

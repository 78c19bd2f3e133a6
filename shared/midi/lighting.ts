import { nextFreeNote } from './noteMap';
import type { LightingEvent, LightingMoment, LightingNote, LightingRule, MidiSetup } from './setup';
import { songOverrideOf } from './songOverrides';

/** Above every preset's notes, and off the first channel, which most controllers use. */
const FIRST_LIGHTING_NOTE: LightingNote = { type: 'noteOn', number: 60, channel: 15, velocity: 127 };

export const sectionStarts = (section: string): LightingMoment => ({ kind: 'sectionStarts', section });

export const SHOW_MOMENTS: readonly LightingMoment[] = [
  { kind: 'songStarts' },
  { kind: 'songEnds' },
  { kind: 'cleared' },
  { kind: 'sermonOrScriptureLive' },
];

/** What lighting needs to know of the live show. */
export interface LightingContext {
  itemId: string | null;
  isSong: boolean;
  cleared: boolean;
  section: string | null;
  sermonOrScripture: boolean;
  songKey: string | null;
}

export function momentsBetween(before: LightingContext, now: LightingContext): LightingMoment[] {
  const isNewItem = before.itemId !== now.itemId;
  const sectionBefore = isNewItem || (before.cleared && !now.cleared) ? null : before.section;
  const moments: LightingMoment[] = [];

  if (before.isSong && isNewItem) moments.push({ kind: 'songEnds' });
  if (!before.cleared && now.cleared) moments.push({ kind: 'cleared' });
  if (now.isSong && isNewItem) moments.push({ kind: 'songStarts' });
  if (now.isSong && now.section && now.section !== sectionBefore) moments.push(sectionStarts(now.section));
  if (!before.sermonOrScripture && now.sermonOrScripture) moments.push({ kind: 'sermonOrScriptureLive' });
  return moments;
}

const sectionOf = (event: LightingEvent) => (event.kind === 'sectionStarts' ? event.section : null);

export function ruleFor(rules: readonly LightingRule[], moment: LightingEvent): LightingRule | undefined {
  return rules.find(({ event }) => event.kind === moment.kind && sectionOf(event) === sectionOf(moment));
}

/** A rule for "Verse" serves every verse without one of its own, and a verse without a number is the first. */
function closestRule(rules: readonly LightingRule[], moment: LightingMoment): LightingRule | undefined {
  const exact = ruleFor(rules, moment);
  if (exact || moment.kind !== 'sectionStarts') return exact;

  const unnumbered = moment.section.replace(/ \d+$/, '');
  return ruleFor(rules, sectionStarts(unnumbered === moment.section ? `${unnumbered} 1` : unnumbered));
}

/** A song's own rule comes first. Where it has none, the main rules apply. */
export function noteFor(setup: MidiSetup, moment: LightingMoment, songKey: string | null) {
  const ownRules = songOverrideOf(setup, songKey)?.outputs ?? [];
  return (closestRule(ownRules, moment) ?? closestRule(setup.outputs, moment))?.message;
}

/** A note that nothing in the setup uses yet, nor any of these unsaved rules. */
export function newLightingNote(setup: MidiSetup, unsaved: readonly LightingRule[] = []): LightingNote {
  const taken = unsaved.map(({ message }) => message.number);
  return { ...FIRST_LIGHTING_NOTE, number: nextFreeNote(setup, FIRST_LIGHTING_NOTE.number, taken) };
}

export function starterRules(setup: MidiSetup): LightingRule[] {
  const rules: LightingRule[] = [];

  for (const event of [...['Verse', 'Chorus', 'Bridge'].map(sectionStarts), ...SHOW_MOMENTS]) {
    rules.push({ event, message: newLightingNote(setup, rules) });
  }
  return rules;
}

import type { SectionType } from '../sections';

type Next = SectionType | 'end';
type Weights = Partial<Record<Next, number>>;

const UNUSUAL = 0.02;

/** How often one section follows another in congregational songs. */
const FOLLOWS: Partial<Record<SectionType | 'start', Weights>> = {
  start: { verse: 0.7, chorus: 0.15, intro: 0.12 },
  intro: { verse: 0.75, chorus: 0.2 },
  verse: { chorus: 0.5, verse: 0.22, 'pre-chorus': 0.16, end: 0.06 },
  'pre-chorus': { chorus: 0.88, verse: 0.04 },
  chorus: { verse: 0.32, bridge: 0.2, end: 0.2, chorus: 0.12, tag: 0.08, ending: 0.06 },
  bridge: { chorus: 0.6, bridge: 0.14, end: 0.08, 'pre-chorus': 0.05, verse: 0.04, tag: 0.04 },
  tag: { end: 0.55, chorus: 0.12, bridge: 0.1, verse: 0.08, tag: 0.08 },
  ending: { end: 0.85, ending: 0.05 },
};

/** By the choruses sung so far: none, one, or more. Bridges and endings come late, verses early. */
const TIMING: Weights[] = [
  { bridge: 0.1, tag: 0.1, ending: 0.1 },
  { bridge: 0.5, tag: 0.5, ending: 0.5, end: 0.5 },
  { verse: 0.6, bridge: 1.6, intro: 0.1 },
];

export const MAX_CHORUS_COUNT = TIMING.length - 1;

export function transitionWeight(previous: SectionType | 'start', next: Next, chorusCount: number): number {
  const follows = FOLLOWS[previous] ?? FOLLOWS.chorus;
  return (follows?.[next] ?? UNUSUAL) * (TIMING[chorusCount]?.[next] ?? 1);
}

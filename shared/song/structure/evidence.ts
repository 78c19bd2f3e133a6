import type { SectionType } from '../sections';
import type { ChorusStructure } from './chorusUnits';
import type { Block, Segment } from './segments';
import type { UnitRole } from './unitRoles';

/** Why a unit was given its section. */
export type SectionRule =
  | 'hymn'
  | 'intro'
  | 'anchor'
  | 'chorus'
  | 'fallback-chorus'
  | 'chorus-words'
  | 'ending'
  | 'bridge'
  | 'tag'
  | 'unique'
  | 'returning-verse'
  | 'reprise'
  | 'late-bridge';

export interface Verdict {
  section?: SectionType;
  sectionNumber?: number;
  rule?: SectionRule;
}

/** What repetition alone says about one unit of a song. */
export interface SectionEvidence extends Verdict {
  /** The unit's position in the song. */
  index: number;
  /** The identities of its sung lines. */
  ids: string[];
  /** Equal for units with the same lines, small variations aside. */
  key: string;
  /** Equal for units with the very same words. */
  exactKey: string;
  /** The recurring block that it belongs to, or empty. */
  block: string;
  adLib: boolean;
  blank: boolean;
  /** For a reprise, the position of the unit whose section it repeats. */
  home?: number;
}

/** A song's sung units, as the rules see them. Passes and segments count these units alone. */
export interface SongShape {
  units: SectionEvidence[];
  structure: ChorusStructure | undefined;
  roles: (UnitRole | undefined)[];
  segments: Segment[];
  blocks: Block[];
  chorus: Block | undefined;
  /** Where the second chorus starts; infinite when there is none. */
  secondChorus: number;
}

export function decide(units: readonly SectionEvidence[], { section, sectionNumber, rule }: Verdict): void {
  for (const unit of units) Object.assign(unit, { section, sectionNumber, rule });
}

export const idsOf = (units: readonly SectionEvidence[]) => units.flatMap(({ ids }) => ids);

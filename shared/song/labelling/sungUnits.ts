import { mostFrequent } from '../../utils/collections/counting';
import { hasText } from '../blankEdges';
import type { LyricUnit } from '../lines/classifyLines';
import type { SectionType } from '../sections';
import { decide, type SectionEvidence } from '../structure/evidence';
import { passesWhere } from '../structure/passes';
import type { SectionIdentity } from '../text/lyricBlock';
import { DEFAULT_MAX_LINES } from '../text/lyricChunking';
import { loopBoundariesOf, loopWallsOf } from './loops';

/** What the caller knows already. Each list goes by unit. */
export interface LabellingHints {
  /** A stanza of at most this many lines is no more than a slide, and may be part of a section. */
  cap?: number;
  fixed?: readonly (SectionIdentity | undefined)[];
  stanzaOf?: readonly number[];
  /** An earlier pass found that a section starts here. */
  walls?: readonly boolean[];
}

/** A unit with sung lines, while it is being labelled. */
export interface SungUnit extends SectionEvidence {
  lines: string[];
  fixed: SectionIdentity | undefined;
  /** It has the words of a unit whose section is fixed. */
  isCopied: boolean;
  stanza: number;
  isSlideSized: boolean;
  followsBlank: boolean;
  hasLoopWall: boolean;
  hasKnownWall: boolean;
  /** Its type before decoding, and now. */
  firstType: SectionType;
  type: SectionType;
  /** The decoder had a choice. */
  isGuess: boolean;
}

export interface SungSong {
  units: SungUnit[];
  hasChorus: boolean;
  areStanzasKnown: boolean;
}

export function sungSongOf(
  all: readonly LyricUnit[],
  evidence: readonly SectionEvidence[],
  hints: LabellingHints,
): SungSong {
  const sung = evidence.filter(({ ids }) => ids.length > 0);
  const loopWalls = loopWallsOf(sung.map(({ ids }) => ids));

  const units = sung.map((unit, at): SungUnit => {
    const fixed = hints.fixed?.[unit.index];

    return {
      ...unit,
      lines: all[unit.index]?.lines.filter(hasText) ?? [],
      fixed: fixed?.section || fixed?.customLabel ? fixed : undefined,
      isCopied: false,
      stanza: hints.stanzaOf?.[unit.index] ?? unit.index,
      isSlideSized: false,
      followsBlank: evidence.slice(sung[at - 1]?.index ?? unit.index, unit.index).some(({ blank }) => blank),
      hasLoopWall: loopWalls[at] ?? false,
      hasKnownWall: false,
      firstType: 'verse',
      type: 'verse',
      isGuess: false,
    };
  });

  copyFixedLabels(units);
  const guessed = splitGuessedStanzas(units);

  for (const stanza of Map.groupBy(units, (unit) => unit.stanza).values()) {
    const majority = majorityOf(stanza);
    const lineCount = stanza.flatMap(({ lines }) => lines).length;

    for (const unit of stanza) {
      const keepsOwn = unit.rule === 'chorus' && guessed.has(unit);
      unit.firstType = unit.fixed?.section ?? (keepsOwn ? undefined : majority) ?? unit.section ?? 'verse';
      unit.type = unit.firstType;
      unit.isSlideSized = lineCount <= (hints.cap ?? DEFAULT_MAX_LINES);
    }
  }

  const hasChorus = units.some(({ fixed, section }) => fixed?.section === 'chorus' || section === 'chorus');
  for (const unit of units) unit.hasKnownWall = !hasChorus && hints.walls?.[unit.index] === true;

  return {
    units,
    hasChorus: hasChorus || units.some((unit) => unit.hasKnownWall),
    areStanzasKnown: hints.stanzaOf !== undefined,
  };
}

function copyFixedLabels(units: readonly SungUnit[]): void {
  for (const unit of units) {
    const twin = units.find(({ fixed, exactKey }) => fixed?.section && exactKey === unit.exactKey);
    if (!twin || unit.fixed) continue;

    decide([unit], { ...twin.fixed, rule: unit.rule });
    unit.isCopied = true;
  }
}

/** A "stanza" that holds the chorus twice is a song pasted without its blank lines. Answers the units of those. */
function splitGuessedStanzas(units: readonly SungUnit[]): Set<SungUnit> {
  const stanzas = [...Map.groupBy(units, (unit) => unit.stanza).values()];
  const guessed = new Set(
    stanzas.filter((stanza) => passesWhere(stanza, ({ rule }) => rule === 'chorus').length > 1).flat(),
  );
  const boundaries = loopBoundariesOf(units.map(({ ids }) => ids));
  const starts = units.map(
    (unit, at) => unit.stanza !== units[at - 1]?.stanza || (guessed.has(unit) && boundaries[at]),
  );

  let stanza = 0;
  for (const [at, unit] of units.entries()) unit.stanza = starts[at] ? ++stanza : stanza;
  return guessed;
}

function majorityOf(stanza: readonly SungUnit[]): SectionType | undefined {
  const distinct = new Map(
    stanza.filter(({ fixed }) => !fixed).map(({ key, section = 'verse' }) => [key, section]),
  );
  return new Set(distinct.values()).size > 1 ? mostFrequent(distinct.values()) : undefined;
}

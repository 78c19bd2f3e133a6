import { withoutUndefined } from '../../utils/withoutUndefined';
import type { LyricUnit } from '../lines/classifyLines';
import type { SectionType } from '../sections';
import { detectSongStructure } from '../structure/songStructure';
import { decodeSong } from './decodeRuns';
import { applyCeilings, numberRuns } from './numbering';
import { customaryTypeOf, librarySectionProfile, type SectionProfile } from './sectionProfile';
import { type LabellingHints, sungSongOf } from './sungUnits';
import { unitRunsOf } from './unitRuns';
import { splitVerseRun } from './verseSplitter';

export interface DetectedSection {
  section?: SectionType;
  sectionNumber?: number;
  /** The caller's label, the text alone, a likely guess, or a guess among too many of its type. */
  decidedBy?: 'fixed' | 'text' | 'prior' | 'count';
}

interface LabellingOptions extends LabellingHints {
  /** Left out, it is the song library's. Null labels without one. */
  profile?: SectionProfile | null;
}

/**
 * Names the section of each stanza or slide as an operator would; a blank one gets none. With `stanzaOf` it
 * counts syllables, and so needs the pronouncing dictionary.
 */
export function detectSections(
  units: readonly LyricUnit[],
  { profile: chosenProfile = librarySectionProfile(), ...hints }: LabellingOptions = {},
): DetectedSection[] {
  const profile = chosenProfile ?? undefined;
  const evidence = detectSongStructure(units);
  const song = sungSongOf(units, evidence, hints);
  decodeSong(song);

  const decoded = unitRunsOf(song, 'decoded');
  const runs = song.areStanzasKnown ? decoded.flatMap((run) => splitVerseRun(run, song.hasChorus)) : decoded;
  const unsureTypes = song.areStanzasKnown ? applyCeilings(runs) : new Set();

  for (const run of runs) {
    if (!run.fixed) run.type = customaryTypeOf(profile, run.type);
  }
  const numbers = numberRuns(runs, profile);

  const results = units.map((): DetectedSection => ({}));
  for (const run of runs) {
    for (const { index, fixed, type, isGuess, isCopied, rule } of run.units) {
      const isDoubtful = isGuess || (rule === 'fallback-chorus' && !isCopied);
      const certainty = isDoubtful ? 'prior' : 'text';

      results[index] = withoutUndefined<DetectedSection>(
        fixed
          ? { section: fixed.section, sectionNumber: fixed.sectionNumber, decidedBy: 'fixed' }
          : {
              section: run.type,
              sectionNumber: numbers.get(run),
              decidedBy: unsureTypes.has(type) ? 'count' : certainty,
            },
      );
    }
  }

  for (const { index } of evidence.filter(({ adLib }) => adLib)) {
    const neighbour = [results[index - 1], ...results.slice(index + 1)].find((result) => result?.section);
    results[index] = { ...neighbour };
  }
  return results;
}

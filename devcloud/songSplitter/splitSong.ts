/*
 * Turns each stanza into slides, given as line ranges whose end is not included. The section is
 * settled once per stanza, and then dynamic programming weighs the costs of slides against those
 * of breaks.
 */
import type { SlidePosition, SplitFeatures, StanzaFeatures } from '@cloud/songSplitter';

/** Where a song's slides begin and end. Stanzas that come again are its chorus. */
export function splitSong({ stanzas, maxLinesPerSlide }: SplitFeatures): SlidePosition[] {
  const wordings = stanzas.map(({ lines }) => lines.map(({ classId }) => classId).join());

  return stanzas.flatMap((stanza, index): SlidePosition[] => {
    if (stanza.lines.length === 0) return [{ stanza: index, lineStart: 0, lineEnd: 0, blank: true }];

    // The count includes the stanza itself, so a repeat means more than one.
    const comesAgain = wordings.filter((wording) => wording === wordings[index]).length > 1;
    const section = stanza.section ?? (comesAgain ? 'chorus' : 'verse');
    return cutStanza(stanza, maxLinesPerSlide).map(([lineStart, lineEnd]) => ({
      stanza: index,
      lineStart,
      lineEnd,
      section,
      sectionNumber: stanza.sectionNumber,
    }));
  });
}

/** The cheapest cut: pairs of lines read best, and a break belongs where the singer breathes. */
function cutStanza(stanza: StanzaFeatures, maxLines: number): [start: number, end: number][] {
  // `best[n]` holds the lowest cost of the first `n` lines and where their last slide starts.
  const best = [{ cost: 0, start: 0 }];

  for (let end = 1; end <= stanza.lines.length; end++) {
    const choices = Array.from({ length: Math.min(maxLines, end) }, (_, index) => {
      const start = end - 1 - index;
      const cost = (best[start]?.cost ?? 0) + costOfSlide(end - start) + costOfBreak(stanza, end);
      return { cost, start };
    });
    // On a tie the shorter last slide wins, as `<` keeps the earlier choice.
    best.push(choices.reduce((cheapest, choice) => (choice.cost < cheapest.cost ? choice : cheapest)));
  }

  const slides: [number, number][] = [];
  for (let end = stanza.lines.length; end > 0; ) {
    const start = best[end]?.start ?? 0;
    slides.unshift([start, end]);
    end = start;
  }
  return slides;
}

/**
 * Four lines cost 6 together but 2 + 2 as pairs, so they are split when the break costs 2 or less.
 */
const costOfSlide = (lineCount: number) => (lineCount === 1 ? 8 : lineCount * 2 - 2);

function costOfBreak({ lines, rhymeWithNext }: StanzaFeatures, end: number): number {
  const [line, next] = [lines[end - 1], lines[end]];
  // The end of the stanza or of a sentence costs nothing.
  if (!line || !next || line.endsSentence) return 0;

  const breath = line.endsSoft ? 1 : line.endsOnFunctionWord ? 6 : 2;
  return breath + (next.startsContinuation ? 1 : 0) + ((rhymeWithNext[end - 1] ?? 0) > 0.7 ? 3 : 0);
}

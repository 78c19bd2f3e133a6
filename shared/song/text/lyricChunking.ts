import { LRUCache } from 'lru-cache';
import { runsOf } from '../../utils/collections/runsOf';
import { hasText } from '../blankEdges';
import { lineKey } from '../lines/lineKeys';
import { endsMidPhrase, endsSentence, endsSoftly, startsInLowerCase } from '../lines/phrasing';
import { scoreRhyme } from '../phonetics/rhyme';
import { countSyllables } from '../phonetics/syllables';
import { blankSlideRows } from './lyricBlock';

export const DEFAULT_MAX_LINES = 3;

const SYLLABLE_CAP = 28;
const WHOLE_STANZA_SYLLABLE_CAP = 40;
const LONG_LINE_CHARACTERS = 80;
const FEW_WORDS = 5;
const COUPLET_RHYME = 0.8;

/**
 * Pairs read best and a line alone worst. Two slides always cost more than one, so a slide that was saved
 * is not cut again when its song is opened.
 */
const COST = {
  oneLine: 8,
  twoLines: 2,
  eachFurtherLine: 2,
  fewWords: 10,
  breakAfterSentence: 0,
  breakAfterComma: 1,
  breakAfterBareLine: 1.5,
  breakMidPhrase: 6,
  breakBeforeLowerCase: 1,
  breakInCouplet: 3,
};

/** The rows of a block that make one slide. An empty slide has rows and no lines. */
export interface SlideChunk {
  start: number;
  rowCount: number;
  lines: string[];
}

export type SlideLines = readonly string[];

interface MeasuredLine {
  text: string;
  syllables: number;
  words: number;
  signature: string;
}

/** Lines that were a slide before are not cut again, however many they are. */
export function chunkBlockLines(
  lines: readonly string[],
  maxLines = DEFAULT_MAX_LINES,
  slidesBefore: readonly SlideLines[] = [],
): SlideChunk[] {
  const cut = (stanza: string[]) =>
    slidesBefore.some((slide) => isSlideCorrected(slide, stanza))
      ? [stanza]
      : chunkStanzaLines(stanza, maxLines);

  return runsOf(lines, hasText).flatMap((run) => {
    const pieces = run.key
      ? cut(run.items).map((slide) => ({ rowCount: slide.length, lines: slide }))
      : blankSlideRows(run.items.length).map((rowCount) => ({ rowCount, lines: [] }));

    let row = run.start;
    return pieces.map((piece) => {
      const start = row;
      row += piece.rowCount;
      return { start, ...piece };
    });
  });
}

/** Whether the lines are the slide's own, but for a correction. */
function isSlideCorrected(slide: SlideLines, lines: readonly string[]): boolean {
  const kept = lines.filter((line, index) => line === slide[index]).length;
  return slide.length === lines.length && kept * 2 >= lines.length;
}

/** Every key typed in the editor cuts the whole song again, and changes one stanza of it. */
const knownCuts = new LRUCache<string, string[][]>({ max: 500 });

/** The cheapest cut of a stanza into slides. */
export function chunkStanzaLines(lines: readonly string[], maxLines = DEFAULT_MAX_LINES): string[][] {
  const key = [maxLines, ...lines].join('\n');
  const slides = knownCuts.get(key) ?? cheapestCutOf(lines, maxLines);
  knownCuts.set(key, slides);
  return slides.map((slide) => [...slide]);
}

function cheapestCutOf(lines: readonly string[], maxLines: number): string[][] {
  const measured = lines.map(measure);
  const best = [{ cost: 0, start: 0 }];

  for (let end = 1; end <= lines.length; end++) {
    const breakCost = costOfBreak(lines[end - 1] ?? '', lines[end]);
    let cheapest = { cost: Number.POSITIVE_INFINITY, start: end - 1 };

    for (let start = Math.max(0, end - maxLines); start < end; start++) {
      const slide = measured.slice(start, end);
      if (!fits(slide, slide.length === lines.length)) continue;

      const cost = (best[start]?.cost ?? 0) + costOfSlide(slide) + breakCost;
      if (cost < cheapest.cost) cheapest = { cost, start };
    }
    best.push(cheapest);
  }

  const slides: string[][] = [];
  for (let end = lines.length; end > 0; ) {
    const start = best[end]?.start ?? 0;
    slides.unshift(lines.slice(start, end));
    end = start;
  }
  return slides;
}

function measure(text: string): MeasuredLine {
  const words = text.trim().split(/\s+/).length;
  return { text, syllables: countSyllables(text), words, signature: lineKey(text) };
}

function fits(slide: readonly MeasuredLine[], isWholeStanza: boolean): boolean {
  if (slide.length === 1) return true;
  if (slide.some(({ text }) => text.trim().length > LONG_LINE_CHARACTERS)) return false;

  // One line sung over and over is read once, however long.
  const isOneLineRepeated = slide.every(({ signature }) => signature === slide[0]?.signature);
  const syllables = slide.reduce((sum, line) => sum + line.syllables, 0);
  return isOneLineRepeated || syllables <= (isWholeStanza ? WHOLE_STANZA_SYLLABLE_CAP : SYLLABLE_CAP);
}

function costOfSlide(slide: readonly MeasuredLine[]): number {
  const size = slide.length === 1 ? COST.oneLine : COST.twoLines + (slide.length - 2) * COST.eachFurtherLine;
  const words = slide.reduce((sum, line) => sum + line.words, 0);
  return size + (words < FEW_WORDS ? COST.fewWords : 0);
}

function costOfBreak(line: string, next: string | undefined): number {
  if (next === undefined) return 0;

  return (
    costOfEnding(line) +
    (startsInLowerCase(next) ? COST.breakBeforeLowerCase : 0) +
    (scoreRhyme(line, next).score >= COUPLET_RHYME ? COST.breakInCouplet : 0)
  );
}

function costOfEnding(line: string): number {
  if (endsSentence(line)) return COST.breakAfterSentence;
  if (endsSoftly(line)) return COST.breakAfterComma;
  return endsMidPhrase(line) ? COST.breakMidPhrase : COST.breakAfterBareLine;
}

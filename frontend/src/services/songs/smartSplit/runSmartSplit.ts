/*
 * Parses lyric text into stanzas, notes what is known of each line, and asks the service for a
 * layout. Text that is already cut into slides goes through repeated settling, which yields a
 * first and a last layout; whole stanzas take a single pass. Each layout is then held against the
 * parsed lines, and the latest that passes is returned.
 */
import { sectionKeyOf } from '@shared/song/lyricSlides';
import type { WallSource } from '@shared/song/provenance';
import type { LyricSlide } from '@shared/song/song';
import { DEFAULT_MAX_LINES } from '@shared/song/text/lyricChunking';
import { type PlainStanza, parseLyricStanzas } from '@shared/song/text/plainStanzas';
import { createRendererLogger } from '@/utils/logger';
import { SmartSplitError } from './SmartSplitError';
import { settleLayout } from './settleLayout';
import { type SongFacts, type SplitCall, smartSplitPass } from './smartSplitPass';
import { type SongBlock, startsOf } from './songBlocks';

const logger = createRendererLogger('SmartSplit');

/** Cuts lyric text into slides that read well, and names their sections. Every line is kept, or it rejects. */
export async function runSmartSplit(
  text: string,
  call: SplitCall,
  source: WallSource = 'unknown',
): Promise<LyricSlide[]> {
  const stanzas = parseLyricStanzas(text);
  const walls = stanzas.map(({ lines }): SongBlock => ({ lines }));
  // Both arrays hold one entry per line, counted through the whole song, so they must be built
  // from the same stanzas in the same order as the walls. A custom label gives way when its stanza
  // also has a section.
  const facts: SongFacts = {
    cap: DEFAULT_MAX_LINES,
    stanzaOfLine: stanzaOfLines(stanzas),
    customLabels: stanzas.flatMap(({ lines, section, customLabel }) =>
      lines.map(() => (section ? undefined : customLabel)),
    ),
  };

  const layouts = isCutIntoSlides(walls, source)
    ? await settleLayout(walls, call, facts, {
        lineLabels: stanzas.flatMap((stanza) => stanza.lines.map(() => labelOf(stanza))),
        protectedStarts:
          source === 'engine' || source === 'machine' ? new Set() : startsBetweenFullBlocks(walls),
      })
    : [await smartSplitPass(walls, call, facts)];

  const lines = walls.flatMap((block) => block.lines);
  // Layouts run from first to last, so the search from the end prefers the settled one and falls
  // back to the first.
  const kept = layouts.findLast((slides) => keepsPromises(slides, lines, facts.cap));
  if (!kept) {
    logger.once('guard.refused', 'warn', 'Smart Split result broke a promise; left the lyrics unchanged');
    throw new SmartSplitError('lines_not_kept', 'Smart Split could not keep every lyric line');
  }
  if (kept !== layouts.at(-1))
    logger.once('guard.fellBack', 'warn', 'Smart Split result broke a promise; used the first layout');
  return kept;
}

/** An author's stanzas are whole thoughts. Anyone else's breaks only say what fitted on a slide. */
function isCutIntoSlides(walls: readonly SongBlock[], source: WallSource): boolean {
  // Empty stanzas do not count here. With an unknown source, a lone stanza never counts as cut,
  // and one stanza above the slide limit is enough to treat the text as whole thoughts.
  const lengths = walls.map(({ lines }) => lines.length).filter((length) => length > 0);
  return source !== 'unknown' || (lengths.length > 1 && Math.max(...lengths) <= DEFAULT_MAX_LINES);
}

const labelOf = (stanza: PlainStanza) => sectionKeyOf({ ...stanza, id: '' });

/** The slides of one tagged section are one stanza. */
function stanzaOfLines(stanzas: readonly PlainStanza[]): number[] {
  let stanzaId = 0;
  return stanzas.flatMap((stanza, index) => {
    const label = labelOf(stanza);
    const before = stanzas[index - 1];
    // Labels verse 1, verse 1, none, none give 1, 1, 2, 3. Only the stanza just before is
    // compared, so a chorus that returns after a verse gets a new number.
    if (!label || !before || label !== labelOf(before)) stanzaId++;
    return stanza.lines.map(() => stanzaId);
  });
}

/** Two neighbours of two lines or more are two thoughts, which no later step may join. */
function startsBetweenFullBlocks(blocks: readonly SongBlock[]): Set<number> {
  const isFull = (block: SongBlock | undefined) => (block?.lines.length ?? 0) > 1;
  // Blocks of 2, 2 and 1 lines start at 0, 2 and 4, and only 2 is protected. The first block has
  // no neighbour before it, so its start never is.
  return new Set(startsOf(blocks).filter((_, index) => isFull(blocks[index - 1]) && isFull(blocks[index])));
}

function keepsPromises(slides: readonly LyricSlide[], lines: readonly string[], cap: number): boolean {
  // The lengths are compared as well, because a layout that lost its last lines would still match
  // line by line.
  const shown = slides.flatMap((slide) => slide.lines);
  return (
    shown.length === lines.length &&
    shown.every((line, index) => line === lines[index]) &&
    slides.every((slide) => slide.lines.length <= cap)
  );
}

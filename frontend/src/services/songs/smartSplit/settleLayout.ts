import { sectionKeyOf } from '@shared/song/lyricSlides';
import type { LyricSlide } from '@shared/song/song';
import { errorName } from '@shared/utils/errorName';
import { createRendererLogger } from '@/utils/logger';
import { type SongFacts, type SplitCall, smartSplitPass } from './smartSplitPass';
import { joinBlocks, pairShortBlocks, type SongBlock } from './songBlocks';

const MAX_SETTLE_PASSES = 2;
const LOG_GAP_MS = 60_000;

const logger = createRendererLogger('SmartSplit');

interface KnownBreaks {
  /** The section of each line that its text names. */
  lineLabels: readonly (string | undefined)[];
  protectedStarts: ReadonlySet<number>;
}

/** Slides seen as the stanzas of the next question. */
const blocksOf = (slides: readonly LyricSlide[]): SongBlock[] =>
  slides.map(({ lines, section, sectionNumber }) => ({ lines, section, sectionNumber }));

const shapeOf = (blocks: readonly SongBlock[]) => blocks.map(({ lines }) => lines.length).join();

/**
 * For a song that is cut into slides already: asks until the answer stays the same, and joins the lines that were left
 * alone. Answers the first layout and the last.
 */
export async function settleLayout(
  walls: readonly SongBlock[],
  call: SplitCall,
  facts: SongFacts,
  { lineLabels, protectedStarts }: KnownBreaks,
): Promise<[first: LyricSlide[], last: LyricSlide[]]> {
  const groupsOf = (blocks: readonly SongBlock[], labels: KnownBreaks['lineLabels']) =>
    pairShortBlocks(blocks, { cap: facts.cap, protectedStarts, lineLabels: labels });

  let input = joinBlocks(walls, groupsOf(walls, lineLabels));
  const first = await smartSplitPass(input, call, facts);
  let latest = first;

  for (let pass = 0; pass < MAX_SETTLE_PASSES; pass++) {
    const blocks = blocksOf(latest);
    if (shapeOf(blocks) === shapeOf(input)) break;

    input = joinBlocks(blocks, groupsOf(blocks, labelsOfLines(latest)));
    const next = await askAgain('settle', input);
    if (!next) break;
    latest = next;
  }

  const groups = groupsOf(blocksOf(latest), labelsOfLines(latest));
  if (groups.length === latest.length) return [first, latest];

  const joined = groups.map((group, index) =>
    joinSlides(
      group.flatMap((at) => latest[at] ?? []),
      index,
    ),
  );
  const renamed = await askAgain('rename', blocksOf(joined));
  const isSameLayout = renamed && shapeOf(blocksOf(renamed)) === shapeOf(blocksOf(joined));
  return [first, isSameLayout ? renamed : joined];

  /** What has been reached is good already, so a failure only ends the search for better. */
  async function askAgain(purpose: string, blocks: readonly SongBlock[]): Promise<LyricSlide[] | null> {
    try {
      return await smartSplitPass(blocks, call, facts);
    } catch (error) {
      const message = 'A further Smart Split pass failed; kept the last good result';
      logger.throttle(`${purpose}.passFailed`, LOG_GAP_MS, 'warn', message, { error: errorName(error) });
      return null;
    }
  }
}

const labelsOfLines = (slides: readonly LyricSlide[]) =>
  slides.flatMap((slide) => slide.lines.map(() => sectionKeyOf(slide)));

function joinSlides([lead, ...rest]: LyricSlide[], index: number): LyricSlide {
  const joined: LyricSlide = { ...lead, id: `slide-${index}`, lines: [...(lead?.lines ?? [])] };

  for (const { lines, adLibs = [] } of rest) {
    const offset = joined.lines.length;
    const moved = adLibs.map((mark) => ({ ...mark, line: mark.line + offset }));
    if (moved.length > 0) joined.adLibs = [...(joined.adLibs ?? []), ...moved];
    joined.lines.push(...lines);
  }
  return joined;
}

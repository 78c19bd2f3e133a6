import { asTyped } from '../../utils/asTyped';
import { runsOf } from '../../utils/collections/runsOf';
import { hasText } from '../blankEdges';
import {
  BLANK_SLIDE_ROWS,
  blankBlock,
  blankLines,
  blankSlideRows,
  endsInBlankLine,
  type LyricBlock,
  splitBlockText,
} from './lyricBlock';
import { withMendedNumbers } from './sectionNumbers';

/** Reads tagged lyric text. A tag holds until the next one, so untagged lines below it join its stanza. */
export function lyricTextToBlocks(text: string): LyricBlock[] {
  const blocks: LyricBlock[] = [];
  let gap = 0;

  for (const { key: isText, items: lines } of runsOf(asTyped(text).split('\n'), hasText)) {
    const last = blocks.at(-1);
    const open = last?.tagLine ? last : undefined;

    if (isText) {
      const stanza = splitBlockText(lines.join('\n'));
      if (open && !stanza.tagLine) {
        open.lines.push(...blankLines(open.lines.length > 0 ? gap : 0), ...lines);
      } else {
        if (last) last.gapAfter = gap;
        blocks.push(stanza);
      }
    } else if (lines.length >= BLANK_SLIDE_ROWS) {
      if (open) open.lines.push(...blankLines(lines.length));
      else blocks.push(...blankSlideRows(lines.length).map((rows) => blankBlock(rows)));
    }
    gap = !isText && lines.length < BLANK_SLIDE_ROWS ? lines.length : 0;
  }
  return withMendedNumbers(blocks);
}

/**
 * Words without a tag join the section above them as the text is read. Hidden ones would then be shown, or shown ones
 * hidden, so they get that section's tag.
 */
export function keepHiddenApart<Item extends { block: LyricBlock }>(
  items: readonly Item[],
  isHidden: (item: Item) => boolean,
): Item[] {
  let above: Item | undefined;

  return items.map((item) => {
    const { block } = item;
    if (block.kind === 'blank') return item;

    const tagLine = above && isHidden(above) !== isHidden(item) ? above.block.tagLine : null;
    const kept = block.tagLine === null && tagLine ? { ...item, block: { ...block, tagLine } } : item;
    if (kept.block.tagLine) above = kept;
    return kept;
  });
}

export function lyricBlocksToText(blocks: readonly LyricBlock[]): string {
  return blocks
    .flatMap((block, at) => {
      if (block.kind === 'blank') return blankLines(Math.max(block.blankCount, BLANK_SLIDE_ROWS));

      const needsGap = blocks[at + 1]?.kind === 'stanza' && !endsInBlankLine(block);
      return [
        ...(block.tagLine === null ? [] : [block.tagLine]),
        ...block.lines,
        ...blankLines(needsGap ? block.gapAfter || 1 : 0),
      ];
    })
    .join('\n');
}

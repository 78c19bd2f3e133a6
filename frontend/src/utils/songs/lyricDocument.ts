import type { SectionType } from '@shared/song/sections';
import type { LyricSlide } from '@shared/song/song';
import { blocksToSlides, type LyricMarks } from '@shared/song/text/blocksToSlides';
import type { LyricBlock } from '@shared/song/text/lyricBlock';
import { DEFAULT_MAX_LINES, type SlideLines } from '@shared/song/text/lyricChunking';
import { keepHiddenApart, lyricBlocksToText, lyricTextToBlocks } from '@shared/song/text/lyricText';
import { marksOfSlides, slidesToLyricBlocks } from '@shared/song/text/slidesToText';

/** One block of the text. Its uid and its marks stay with it when the text is edited and read again. */
export interface LyricCard {
  uid: string;
  block: LyricBlock;
  isHidden: boolean;
  isUnsure: boolean;
}

/** What the lyric editor edits, and what one undo step holds. */
export interface LyricDocument {
  text: string;
  cards: readonly LyricCard[];
  hiddenLineKeys: ReadonlySet<string>;
  /** The slides that it was made from, whose breaks stay where their words do. */
  slideLines: readonly SlideLines[];
  smartSplitApplied: boolean;
  /** The card that is shown while there is no text. */
  starter: { uid: string; section?: SectionType };
}

let cardCount = 0;

export const mintCardUid = () => `card-${++cardCount}`;

export function newCard(block: LyricBlock, uid = mintCardUid()): LyricCard {
  return { uid, block, isHidden: false, isUnsure: false };
}

export function documentOfSlides(slides: readonly LyricSlide[], smartSplitApplied = false): LyricDocument {
  const text = slidesToLyricBlocks(slides);
  const { hiddenBlockIndexes, labelUnsureBlockIndexes, hiddenLineKeys, slideLines } = marksOfSlides(slides);
  const cards = lyricTextToBlocks(text).map((block, index) => ({
    ...newCard(block),
    isHidden: hiddenBlockIndexes.has(index),
    isUnsure: labelUnsureBlockIndexes.has(index),
  }));

  return { text, cards, hiddenLineKeys, slideLines, smartSplitApplied, starter: { uid: mintCardUid() } };
}

/** Every slide, the hidden ones too. */
export function slidesOfDocument(document: LyricDocument): LyricSlide[] {
  const blocks = document.cards.map(({ block }) => block);
  return blocksToSlides(blocks, DEFAULT_MAX_LINES, marksOf(document));
}

function marksOf({ cards, hiddenLineKeys, slideLines }: LyricDocument): LyricMarks {
  const indexesOf = (mark: 'isHidden' | 'isUnsure') =>
    new Set(cards.flatMap((card, index) => (card[mark] ? [index] : [])));

  return {
    hiddenBlockIndexes: indexesOf('isHidden'),
    labelUnsureBlockIndexes: indexesOf('isUnsure'),
    hiddenLineKeys,
    slideLines,
  };
}

export function haveSameContent(a: LyricDocument, b: LyricDocument): boolean {
  const haveSameMarks = (card: LyricCard, index: number) =>
    card.isHidden === b.cards[index]?.isHidden && card.isUnsure === b.cards[index]?.isUnsure;

  return (
    a.text === b.text &&
    a.cards.every(haveSameMarks) &&
    a.hiddenLineKeys.symmetricDifference(b.hiddenLineKeys).size === 0
  );
}

/** Writes the cards as text and reads it again, which may split a card or join it to the one above. */
export function withCards(document: LyricDocument, cards: readonly LyricCard[]): LyricDocument {
  const planned = keepHiddenApart(cards, ({ isHidden }) => isHidden);
  const text = lyricBlocksToText(planned.map(({ block }) => block));
  const blocks = lyricTextToBlocks(text);
  const owners = blocks.length === planned.length ? planned : ownersOf(blocks, planned);

  return {
    ...document,
    text,
    cards: blocks.map((block, index) => ({ ...(owners[index] ?? newCard(block)), block })),
    smartSplitApplied: document.smartSplitApplied && text === document.text,
  };
}

/** The cards above and below a split or a join keep their blocks, and so does the first one in it. */
function ownersOf(blocks: readonly LyricBlock[], planned: readonly LyricCard[]): (LyricCard | undefined)[] {
  const limit = Math.min(blocks.length, planned.length);
  const agreeAt = (index: number) => wordingOf(blocks.at(index)) === wordingOf(planned.at(index)?.block);

  let above = 0;
  while (above < limit && agreeAt(above)) above++;
  let below = 0;
  while (above + below < limit && agreeAt(-1 - below)) below++;

  const leading = Math.min(above + 1, limit - below);
  return blocks.map((_, index) => {
    if (index < leading) return planned[index];
    return index >= blocks.length - below ? planned.at(index - blocks.length) : undefined;
  });
}

const wordingOf = (block: LyricBlock | undefined) => [block?.tagLine, ...(block?.lines ?? [])].join('\n');

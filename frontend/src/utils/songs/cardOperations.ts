/*
 * Turns each edit of the lyric editor into a new LyricDocument and leaves the one it was given
 * unchanged. Edits to a card's words, tag or place end in withCards, which writes the cards as
 * text and reads that text back, so a result can hold other cards than were passed in. Marks and
 * hidden lines do not touch the text and skip that step. Where an edit finds nothing to act on,
 * such as an unknown uid, the same object mostly comes back.
 */
import { arrayMove } from '@dnd-kit/sortable';
import { parseSongSelectText, type SongSelectSong } from '@shared/import/songSelectText';
import { hasText, trimEdgeBlankLines, trimEdgeBlanks } from '@shared/song/blankEdges';
import { hideKey } from '@shared/song/lines/lineKeys';
import { buildSectionTag } from '@shared/song/sectionLabels';
import type { SectionType } from '@shared/song/sections';
import {
  BLANK_SLIDE_ROWS,
  blankLines,
  isTagLine,
  splitBlockText,
  stanzaBlock,
} from '@shared/song/text/lyricBlock';
import { tagTypedHeadings } from '@shared/song/text/typedHeadings';
import { computeReorderMove } from '@/utils/timeline/drag/reorder';
import { type LyricCard, type LyricDocument, newCard, withCards } from './lyricDocument';

/** The cards on screen: an empty document shows one to type into. */
export function shownCardsOf({ cards, starter }: LyricDocument): readonly LyricCard[] {
  if (cards.length > 0) return cards;

  // The card takes the starter's own uid, so replaceCard finds it again once something is typed
  // into it. Only a verse is numbered here.
  const { uid, section } = starter;
  const tagLine = section ? buildSectionTag(section, section === 'verse' ? 1 : undefined) : null;
  return [newCard(stanzaBlock(tagLine, []), uid)];
}

function replaceCard(
  document: LyricDocument,
  uid: string,
  replace: (card: LyricCard) => LyricCard | LyricCard[],
): LyricDocument {
  // Searching the shown cards lets the starter be edited while document.cards is still empty.
  const cards = shownCardsOf(document);
  if (!cards.some((card) => card.uid === uid)) return document;

  // Because of flatMap, replace may return an empty array to remove the card, or several cards to
  // add some.
  return withCards(
    document,
    cards.flatMap((card) => (card.uid === uid ? replace(card) : card)),
  );
}

/** The blank slides at a card's edges stay, as far as their rows were left in the typed text. */
function withBlankSlides(words: readonly string[], before: readonly string[], typed: readonly string[]) {
  // Counts the rows without text at both edges: two blank rows, a word and one blank row give
  // above 2 and below 1. With no text at all, above is -1 and below is 0.
  const rowsOf = (lines: readonly string[]) => {
    const last = lines.findLastIndex(hasText);
    return { above: lines.findIndex(hasText), below: last < 0 ? 0 : lines.length - 1 - last };
  };
  const [was, is] = [rowsOf(before), rowsOf(typed)];
  // An edge keeps its blank rows only if it had BLANK_SLIDE_ROWS of them before and still has them
  // as typed. The typed count then wins.
  const blanks = (edge: 'above' | 'below') =>
    blankLines(Math.min(was[edge], is[edge]) >= BLANK_SLIDE_ROWS ? is[edge] : 0);

  return [...blanks('above'), ...words, ...blanks('below')];
}

/** Gives a card what was typed into it. A whole SongSelect download leaves only its lyrics. */
export function editCard(
  document: LyricDocument,
  uid: string,
  typed: string,
): { document: LyricDocument; download: SongSelectSong | null } {
  const download = parseSongSelectText(trimEdgeBlankLines(typed));
  const isNamed = shownCardsOf(document).some((card) => card.uid === uid && card.block.tagLine !== null);
  const text = download?.lyricText ?? tagTypedHeadings(trimEdgeBlankLines(typed), isNamed);
  // Without this, leaving an untouched starter that has a section would add a card holding only
  // its tag.
  if (!text && document.cards.length === 0) return { document, download };

  const edited = replaceCard(document, uid, (card) => {
    const split = splitBlockText(text);
    const tagLine = split.tagLine ?? card.block.tagLine;
    const words = trimEdgeBlanks(split.lines);
    // The text was trimmed, so blank rows at the edges are counted in the raw input. Under a typed
    // tag or in a download, the rows after the split count instead, as the raw ones still include
    // the tag or the rest of the download.
    const typedRows = download || split.tagLine ? split.lines : typed.split('\n');
    const lines = withBlankSlides(words, card.block.lines, typedRows);
    if (!tagLine && lines.length === 0) return [];

    // A tag starts a section only after a blank line.
    if (isTagLine(lines[0] ?? '')) lines.unshift('');
    return { ...card, block: { ...card.block, tagLine, lines } };
  });
  return { document: edited, download };
}

export function changeSection(document: LyricDocument, uid: string, section: SectionType): LyricDocument {
  // With no cards, the section is only remembered for the starter, and the text stays empty.
  if (document.cards.length === 0) return { ...document, starter: { ...document.starter, section } };

  return replaceCard(document, uid, (card) => ({
    ...card,
    block: { ...card.block, tagLine: buildSectionTag(section) },
  }));
}

export function duplicateCard(document: LyricDocument, uid: string): LyricDocument {
  // The copy gets a fresh uid and starts with both marks off.
  return replaceCard(document, uid, (card) => [card, newCard(card.block)]);
}

export function deleteCard(document: LyricDocument, uid: string): LyricDocument {
  return replaceCard(document, uid, () => []);
}

export function moveCard(document: LyricDocument, uid: string, targetUid: string): LyricDocument {
  const uids = document.cards.map((card) => card.uid);
  const move = computeReorderMove(uids, uid, targetUid);

  return move ? withCards(document, arrayMove([...document.cards], move.fromIndex, move.toIndex)) : document;
}

export function addSection(document: LyricDocument, uid: string): LyricDocument {
  const { cards, starter } = document;
  const above =
    cards.length > 0 ? cards : [newCard(stanzaBlock(buildSectionTag('verse', 1), []), starter.uid)];
  // The caller supplies the uid of the new card, and a starter shown until now stays above it
  // under its own uid.
  return withCards(document, [...above, newCard(stanzaBlock(buildSectionTag('verse'), []), uid)]);
}

/** Marks one card, or without a uid all of them. */
export function markCards(
  document: LyricDocument,
  marks: Partial<Pick<LyricCard, 'isHidden' | 'isUnsure'>>,
  uid?: string,
): LyricDocument {
  const cards = document.cards.map((card) => (!uid || card.uid === uid ? { ...card, ...marks } : card));
  return { ...document, cards };
}

export function setLinesHidden(
  document: LyricDocument,
  lines: readonly string[],
  hidden: boolean,
): LyricDocument {
  // Lines without a key are dropped, and lines that share a key are hidden or shown together.
  const keys = new Set(lines.map(hideKey).filter(Boolean));
  const { hiddenLineKeys } = document;
  return {
    ...document,
    hiddenLineKeys: hidden ? hiddenLineKeys.union(keys) : hiddenLineKeys.difference(keys),
  };
}

import { isGroup, type TimelineItem } from '@shared/timeline/queries';
import { type ItemCell, identityOf, type TimelineLayout } from './timelineLayout';

const PADDING = 12;
const ROW_PADDING = 10;
const HEADER_HEIGHT = 38;
const ITEM_GAP = 8;
const CARD_GAP = 10;
const MIN_CARD_WIDTH = 168;
/** In a narrow panel this wins over the least width: one column would show too little of a song. */
const MIN_COLUMNS = 2;
/** Room to drop something after the last item. */
const END_ROOM = 64;

/** A row for each item: its header, and under it the cards, in as many columns as fit the width. */
export function gridLayout(
  items: readonly TimelineItem[],
  width: number,
  foldedIds: ReadonlySet<string>,
): TimelineLayout {
  const rowWidth = Math.max(width - 2 * PADDING, MIN_CARD_WIDTH + 2 * ROW_PADDING);
  const room = rowWidth - 2 * ROW_PADDING + CARD_GAP;
  const columns = Math.max(MIN_COLUMNS, Math.floor(room / (MIN_CARD_WIDTH + CARD_GAP)));
  const cardWidth = Math.floor(room / columns) - CARD_GAP;
  const cardHeight = Math.round((cardWidth * 9) / 16);

  function cellOf(item: TimelineItem, y: number): ItemCell {
    const slideIds = isGroup(item) ? item.childIds : [item.id];
    const cards = (foldedIds.has(item.id) ? [] : slideIds).map((slideId, index) => ({
      slideId,
      box: {
        x: PADDING + ROW_PADDING + (index % columns) * (cardWidth + CARD_GAP),
        y: y + HEADER_HEIGHT + Math.floor(index / columns) * (cardHeight + CARD_GAP),
        width: cardWidth,
        height: cardHeight,
      },
    }));

    const header = { x: PADDING, y, width: rowWidth, height: HEADER_HEIGHT };
    const height = HEADER_HEIGHT + Math.ceil(cards.length / columns) * (cardHeight + CARD_GAP);
    return { ...identityOf(item), header, cards, box: { ...header, height } };
  }

  let y = PADDING;
  const cells = items.map((item) => {
    const cell = cellOf(item, y);
    y += cell.box.height + ITEM_GAP;
    return cell;
  });

  return { axis: 'y', length: y + END_ROOM, itemGap: ITEM_GAP, cardGap: CARD_GAP, items: cells };
}

/*
 * Lays the items out in one horizontal row, each placed after the width of the one before. A loose
 * slide is a single card, and a group is a header followed by its cards when expanded.
 */
import { isGroup, type TimelineItem } from '@shared/timeline/queries';
import { type ItemCell, identityOf, type TimelineLayout } from './timelineLayout';

const SIDE_PADDING = 14;
const TOP_PADDING = 11;
const ITEM_GAP = 16;
const CARD_GAP = 10;
/** Room to drop something after the last item. */
const END_ROOM = 96;
/** A header is as wide open as closed, so the second half of a double click never lands on a slide. */
const HEADER_ASPECT = 1.08;

export function stripLayout(
  items: readonly TimelineItem[],
  cardSize: { width: number; height: number },
): TimelineLayout {
  const cardWidth = Math.round(cardSize.width);
  const height = Math.round(cardSize.height);
  const boxAt = (x: number, width: number) => ({ x, y: TOP_PADDING, width, height });

  function cellOf(item: TimelineItem, x: number): ItemCell {
    if (!isGroup(item)) {
      const box = boxAt(x, cardWidth);
      // The item and its only card share one box.
      return { ...identityOf(item), box, cards: [{ slideId: item.id, box }] };
    }

    // At a height of 100 the header is 108 wide, so the first card starts 118 after the group's x.
    const header = boxAt(x, Math.round(height * HEADER_ASPECT));
    const pitch = cardWidth + CARD_GAP;
    const cards = item.childIds.map((slideId, index) => ({
      slideId,
      box: boxAt(x + header.width + CARD_GAP + index * pitch, cardWidth),
    }));
    const group = { ...identityOf(item), header };
    // Each pitch counts the gap before its card, so two cards of 90 make the group 108 + 200 = 308
    // wide.
    if (item.isExpanded) return { ...group, box: boxAt(x, header.width + cards.length * pitch), cards };

    // The box shrinks to the header at once, so later items move up while these cards still fade.
    const leavingCards = item.animationPhase === 'collapsing' ? cards : undefined;
    return { ...group, box: header, cards: [], leavingCards };
  }

  let x = SIDE_PADDING;
  const cells = items.map((item) => {
    const cell = cellOf(item, x);
    // cellOf needs the running x, so items must be placed in order: from 14, a card of 90 puts the
    // next item at 120.
    x += cell.box.width + ITEM_GAP;
    return cell;
  });

  return { axis: 'x', length: x + END_ROOM, itemGap: ITEM_GAP, cardGap: CARD_GAP, items: cells };
}

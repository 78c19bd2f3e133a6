import type { SlideSection } from '@shared/slides/deck';
import { deckLayoutOf } from '@shared/slides/deckLayouts';
import type { SlideV3 } from '@shared/timeline/slide';
import { withoutUndefined } from '@shared/utils/withoutUndefined';
import { shallow } from 'zustand/shallow';
import { presetIdToStore } from '@/stores/presets/effectivePreset';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { newGroup, ownPresetIdOf } from '@/utils/timeline/groups/groupRecords';
import { insertDeckSlideAfter } from '../deckSections';
import { sectionToAuthoredSlide } from '../deckTimelineSlides';
import { isOfSameSection, type SlideDeckOp } from './deckOps';
import type { SlideCard, SlideDeckView } from './deckView';
import { applyRoleText } from './roleText';
import { layoutChanges, rebuildDeckSlide, rewordSection, slideChangesFromElements } from './slideElements';
import { captureTimelineItem, putTimelineItem } from './timelineItem';

const timeline = () => useUnifiedStore.getState().timeline;

/**
 * Makes an operation's change to the timeline, and answers the key of the card that it made or changed; null
 * when there was nothing to do. `newSection` is what the operation adds to the library copy.
 */
export function changeTimeline(
  op: SlideDeckOp,
  deck: SlideDeckView,
  card: SlideCard,
  newSection: SlideSection | undefined,
): string | null {
  const { key, slide } = card;
  const layout = deckLayoutOf(slide);

  switch (op.type) {
    case 'add':
      return insertAfter(deck, card, blankSlideAfter(deck, card, newSection), newSection);
    case 'duplicate':
      return insertAfter(deck, card, slide, newSection);
    case 'delete':
      return checked(key, () => timeline().removeSlide(key));
    case 'move':
      return move(deck, card, op.beforeKey);
    case 'setLayout':
      return layout === op.layout
        ? null
        : checked(key, () => timeline().updateSlide(key, layoutChanges(slide, op.layout)));
    case 'setText': {
      const words = applyRoleText(op.role, op.text, rebuildDeckSlide(slide), layout);
      return (
        words &&
        checked(
          key,
          () => timeline().updateSlide(key, slideChangesFromElements(slide, words, layout)),
          'the edit',
        )
      );
    }
    case 'setHidden':
      return null;
  }
}

/** The timeline refuses a change by leaving it out, so the slide is read again. */
function checked(key: string, change: () => void, what = 'that change'): string {
  const before = timeline().slides.get(key);
  change();

  if (timeline().slides.get(key) === before) {
    throw new Error(`Slide editor: the timeline did not take ${what}. Nothing was changed.`);
  }
  return key;
}

function move({ cards, group }: SlideDeckView, card: SlideCard, beforeKey: string | null): string | null {
  if (!group) return null;

  const moving = cards.filter((other) => isOfSameSection(other, card));
  const others = cards.filter((other) => !moving.includes(other));
  const to = beforeKey === null ? others.length : others.findIndex(({ key }) => key === beforeKey);
  const childIds = others.toSpliced(to, 0, ...moving).map(({ key }) => key);
  if (shallow(childIds, group.childIds)) return null;

  putTimelineItem({ ...captureTimelineItem(group.id), group: { ...group, childIds } }, group.id);
  return card.key;
}

/** Shaped like the nearest typed slide above it, unless the library copy has given it a shape already. */
function blankSlideAfter(
  { cards, group }: SlideDeckView,
  card: SlideCard,
  section: SlideSection | undefined,
): SlideV3 {
  const model = cards.slice(0, cards.indexOf(card) + 1).findLast(({ editable }) => editable);
  const above = model ? [rewordSection({ id: model.key, text: '' }, rebuildDeckSlide(model.slide))] : [];
  const template = section ?? insertDeckSlideAfter(above, model?.key ?? null, crypto.randomUUID()).at(-1);
  if (!template) throw new Error('Slide editor: that slide could not be built for the timeline.');

  const presetId = presetIdToStore('slide', group ? ownPresetIdOf(group) : card.slide.presetId);
  return sectionToAuthoredSlide(template, 0, { presetId });
}

/** The place behind the card, and behind the verses that have cards of their own and belong to the same section. */
function endOfSection(cards: readonly SlideCard[], card: SlideCard): number {
  const next = cards.indexOf(card) + 1;
  const others = cards.slice(next).findIndex((other) => !isOfSameSection(other, card));
  return others < 0 ? cards.length : next + others;
}

/** A slide that stood alone becomes a group with the new one. */
function insertAfter(
  deck: SlideDeckView,
  card: SlideCard,
  source: SlideV3,
  section: SlideSection | undefined,
): string {
  const { library, cards } = deck;
  const before = captureTimelineItem(deck.group?.id ?? card.key);
  const group =
    deck.group ??
    newGroup('SERMON', library?.deck.title || card.slide.title || '', {
      sourceDeckId: card.slide.metadata?.sourceDeckId,
      presetId: card.slide.presetId,
    });

  const metadata = withoutUndefined({ ...source.metadata, sectionId: section?.id, sourceDeckId: undefined });
  const added = { ...source, id: crypto.randomUUID(), metadata };
  const slides = before.slides
    .toSpliced(endOfSection(cards, card), 0, added)
    .map((slide) => ({ ...slide, parentId: group.id }));

  const childIds = slides.map(({ id }) => id);
  const grown = { ...group, childIds, totalSlides: childIds.length };
  putTimelineItem({ id: group.id, index: before.index, group: grown, slides }, before.id);
  return added.id;
}

import type { PlainTextSlideData, SlideSection } from '@shared/slides/deck';
import { isFilledScripture, validElements } from '@shared/slides/elements';
import type { GroupV3 } from '@shared/timeline/group';
import type { SlideV3 } from '@shared/timeline/slide';
import { SlideLibraryClient } from '@/stores/library/SlideLibraryClient';
import { presetIdToStore } from '@/stores/presets/effectivePreset';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { isEditableDeckSlide } from '@/utils/timeline/groups/groupRules';
import { sectionsOfDeck } from '../deckSections';
import { sectionToTimelineSlides } from '../deckTimelineSlides';

export interface SlideCard {
  key: string;
  slide: SlideV3;
  /** The section of the library deck that the slide was built from. */
  sectionId?: string;
  /** The slide's section also holds a Bible verse, which has a card of its own. */
  sharedSection: boolean;
  hidden: boolean;
  /** A Bible verse, whose text can be neither typed over, copied nor laid out anew. */
  locked: boolean;
  editable: boolean;
}

/** The deck that the slide editor shows: on the timeline, or in the Slides library. */
export interface SlideDeckView {
  source: 'timeline' | 'library';
  cards: SlideCard[];
  deckName: string;
  /** None for a library deck, and for a timeline slide that stands alone. */
  group?: GroupV3;
  /** The library deck itself, or the one that a timeline deck was placed from. */
  library?: { deck: PlainTextSlideData; sections: SlideSection[] };
}

function libraryCopyOf(deckId: string | undefined): SlideDeckView['library'] {
  const deck = deckId ? SlideLibraryClient.get(deckId) : null;
  return deck ? { deck, sections: sectionsOfDeck(deck) } : undefined;
}

function isShared(section: SlideSection | undefined): boolean {
  const elements = validElements(section?.metadata?.elements);
  return elements.length > 1 && elements.some(isFilledScripture);
}

export function readLibraryDeck(deckId: string): SlideDeckView {
  const library = libraryCopyOf(deckId);
  const presetId = presetIdToStore('slide', library?.deck.presetId);

  const cards = library?.sections.flatMap((section) =>
    sectionToTimelineSlides(section, { groupId: deckId, presetId }).map((slide, place, all): SlideCard => {
      const key = all.length === 1 ? section.id : `${section.id}:${place + 1}/${all.length}`;
      const locked = slide.kind === 'verse';

      return {
        key,
        slide: { ...slide, id: key },
        sectionId: section.id,
        sharedSection: all.length > 1,
        hidden: section.muted === true,
        locked,
        editable: !locked,
      };
    }),
  );
  return { source: 'library', cards: cards ?? [], deckName: library?.deck.title ?? '', library };
}

/** The deck that holds the first of these slides that is still on the timeline. */
export function readTimelineDeck(slideIds: readonly string[]): SlideDeckView {
  const { slides, groups } = useUnifiedStore.getState().timeline;
  const anchor = slideIds.map((id) => slides.get(id)).find(Boolean);
  if (!anchor) return { source: 'timeline', cards: [], deckName: '' };

  const group = anchor.parentId ? groups.get(anchor.parentId) : undefined;
  const library = libraryCopyOf(group?.sourceDeckId ?? anchor.metadata?.sourceDeckId);
  const members = group?.childIds.flatMap((id) => slides.get(id) ?? []) ?? [anchor];

  const cards = members.map((slide): SlideCard => {
    // The one section of an old deck bears the deck's id.
    const linkedId = slide.metadata?.sectionId ?? (slide.metadata?.sourceDeckId && library?.deck.id);
    const section = library?.sections.find(({ id }) => id === linkedId);

    return {
      key: slide.id,
      slide,
      sectionId: section?.id,
      sharedSection: isShared(section),
      hidden: false,
      locked: slide.kind === 'verse',
      editable: isEditableDeckSlide(slide, group),
    };
  });

  const deckName = group?.customTitle || group?.title || anchor.title || '';
  return { source: 'timeline', cards, deckName, group, library };
}

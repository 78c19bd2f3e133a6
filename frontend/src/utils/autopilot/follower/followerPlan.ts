import type { PlainFollowerContext } from '@cloud/autopilot/context';
import { tokenizeFollowerWord } from '@shared/autopilot/tokenizeFollowerWord';
import { isGroup, slidesOf, type TimelineItem } from '@shared/timeline/queries';
import type { TimelineV3 } from '@shared/timeline/timeline';
import { isLyricSlide, type PlanItem, planItemOf } from '@/utils/autopilot/servicePlan';
import { slideTextAndReference } from '@/utils/timeline/itemTexts';
import { type NavigationKey, presentKeyOfSlide } from '@/utils/timeline/navigation/keys';
import { computeDeckBlockIds } from './deckBlocks';

const SPEECH_SECONDS = 300;
const SECONDS_PER_SUNG_LINE = 5;
const WORDS_PER_TRIGRAM = 3;

type Service = Pick<TimelineV3, 'timelineOrder' | 'slides' | 'groups'>;

interface DeckSlide {
  slideId: string;
  key: NavigationKey;
  section: string | null;
  text: string;
}

/** A song or a passage, as the song follower knows it. A song is known by the item's id. */
export interface FollowerPlanItem extends PlanItem {
  /** The slide that a song begins with. */
  startKey: NavigationKey | null;
  /** The slides of a song that have words to sing. */
  deck: DeckSlide[];
  expectedSeconds: number;
}

/** The songs and passages of a service, in their order. */
export function buildFollowerPlan(service: Service): FollowerPlanItem[] {
  const { timelineOrder, slides, groups } = service;

  return timelineOrder.flatMap((id) => {
    const item = groups.get(id) ?? slides.get(id);
    const planned = item && planItemOf(item, slides);
    if (!planned) return [];

    const passage = { startKey: null, deck: [], expectedSeconds: SPEECH_SECONDS };
    return { ...planned, ...passage, ...(planned.kind === 'song' && songPartsOf(item, slides)) };
  });
}

function songPartsOf(item: TimelineItem, slides: TimelineV3['slides']) {
  const members = isGroup(item) ? slidesOf(item.childIds, slides) : [item];
  const lyrics = members.filter(isLyricSlide);
  const deck = lyrics.map((slide) => ({
    slideId: slide.id,
    key: presentKeyOfSlide(slide),
    section: slide.metadata?.sectionLabel ?? null,
    text: slideTextAndReference(slide).text,
  }));
  const start = lyrics[0] ?? members[0];
  const lines = deck.flatMap(({ text }) => text.split('\n')).filter((line) => line.trim());

  return {
    startKey: start ? presentKeyOfSlide(start) : null,
    deck,
    expectedSeconds: lines.length * SECONDS_PER_SUNG_LINE,
  };
}

/** What the relay is to know of the service, before its words are turned into codes. */
export function followerContextOf(plan: readonly FollowerPlanItem[]): PlainFollowerContext {
  return {
    items: plan.map(({ kind, itemId, deck, expectedSeconds }, idx) => ({
      idx,
      kind,
      songId: kind === 'song' ? itemId : null,
      expectedS: expectedSeconds,
      ...(kind === 'song' && { trigrams: trigramsOf(deck) }),
    })),
    // There is nothing to follow within a song of one slide.
    decks: plan.flatMap(({ itemId, deck }) =>
      deck.length > 1 ? { songId: itemId, slides: codedDeckOf(deck) } : [],
    ),
  };
}

function codedDeckOf(deck: readonly DeckSlide[]) {
  const blockIds = computeDeckBlockIds(deck);
  return deck.map(({ key, text }, index) => ({ slideKey: key, blockId: blockIds[index] ?? 0, text }));
}

/** A line of a song runs on into the next, and so do its trigrams. */
function trigramsOf(deck: readonly DeckSlide[]): string[] {
  const words = deck.flatMap(({ text }) => tokenizeFollowerWord(text));
  const trigrams = words.map((_word, start) => words.slice(start, start + WORDS_PER_TRIGRAM));
  return [...new Set(trigrams.slice(0, 1 - WORDS_PER_TRIGRAM).map((trigram) => trigram.join(' ')))];
}

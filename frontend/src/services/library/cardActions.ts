import { convertToLiveSlide } from '@/services/live/convertToLiveSlide';
import { presentSlide } from '@/services/live/pipeline/presentSlide';
import { addDropDataToTimeline, notifyQuickAddFailed } from '@/services/timeline/drops/addToTimeline';
import { slideFromDropData } from '@/services/timeline/drops/slideFromDropData';
import { prepareVerseDropData } from '@/services/timeline/drops/verseText';
import { currentOperator } from '@/stores/live/operator';
import { notifyError, notifySuccess } from '@/stores/notifications/notify';
import { selectLiveCard } from '@/stores/timeline/view/liveCard';
import { scrollTimelineGridTo } from '@/stores/timeline/view/revealStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';
import type { DropSlideData } from '@/utils/timeline/drag/dropSlideData';

const SOURCE = 'CardQuickActions';

const ADDED_NOTICE_MS = 6000;

const log = createRendererLogger(SOURCE);

/** The card that was last asked onto the screens. */
let latestShown: DropSlideData | undefined;

async function preparedCopyOf(card: DropSlideData): Promise<DropSlideData> {
  const data = { ...card };
  await prepareVerseDropData(data);
  return data;
}

/** An item added out of sight looks like a press that did nothing. An operator who is presenting keeps their place. */
export function revealEndOfService(): void {
  const state = useUnifiedStore.getState();
  const lastId = state.timeline.timelineOrder.at(-1);
  if (!lastId) return;

  const reveal = () => scrollTimelineGridTo(lastId);
  if (selectLiveCard(state)) {
    notifySuccess('Added at the end', {
      id: 'added-at-end',
      duration: ADDED_NOTICE_MS,
      action: { label: 'See it', onClick: reveal },
    });
  } else reveal();
}

/** Appends a card to the service. Never rejects. */
export async function addCardToService(card: DropSlideData): Promise<void> {
  try {
    const data = await preparedCopyOf(card);
    const result = await addDropDataToTimeline(data, { telemetrySource: 'browser-quickadd' }, SOURCE);
    if (result.status === 'inserted') revealEndOfService();
  } catch (error) {
    log.error('Quick add failed', error);
    notifyQuickAddFailed(SOURCE);
  }
}

/** Puts a verse or a media item on the screens without adding it to the service. Never rejects. */
export async function showCardNow(card: DropSlideData): Promise<void> {
  const { picked } = useUnifiedStore.getState().live;
  latestShown = card;

  try {
    const slide = slideFromDropData(await preparedCopyOf(card));
    // The words of a verse may come only when the operator has long gone on to something else.
    if (latestShown !== card || useUnifiedStore.getState().live.picked !== picked) return;
    if (!slide) throw new Error('The card makes no slide');

    const liveSlide = await convertToLiveSlide({
      key: `ephemeral:${slide.id}`,
      slideId: slide.id,
      isChild: false,
      isGroupHeader: false,
      kind: slide.kind === 'verse' || slide.kind === 'media' ? slide.kind : 'slide',
      originalSlide: slide,
    });
    if (!liveSlide) throw new Error('One-off present failed: convertToLiveSlide returned null');

    const outcome = await presentSlide(liveSlide, undefined, { operator: currentOperator() });
    if (outcome.status === 'failed') throw new Error(outcome.reason);
  } catch (error) {
    log.error('One-off present failed', error, { kind: card.kind, presetId: card.presetId });
    notifyError("Couldn't show that", { code: 'QUICK_SHOW_FAILED', source: SOURCE });
  }
}

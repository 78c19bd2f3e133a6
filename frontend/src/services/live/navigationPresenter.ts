/*
 * Presents a slide of the service by its key and keeps the navigation position in step with it.
 * The key is looked up as a row, converted to a live slide and handed to the pipeline, and the
 * outcome of the first step that stops is the answer. The source decides how the position moves:
 * an operator's step moves it before the first wait, others after the slide is shown. Usage events
 * are sent only for slides that were shown.
 */
import { type PresentOptions, type PresentOutcome, setLivePresenter } from '@/stores/live/livePresenter';
import { currentOperator } from '@/stores/live/operator';
import { type InteractionMethod, isOperatorsStep } from '@/stores/timeline/interactionMethod';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { presetIdOf, toSlideKindLabel } from '@/utils/live/presentedTelemetry';
import { createRendererLogger } from '@/utils/logger';
import { emitTelemetry } from '@/utils/telemetry/emitTelemetry';
import type { NavigationKey } from '@/utils/timeline/navigation/keys';
import { NOTHING_WAITS } from '@/utils/timeline/navigation/place';
import {
  findPresentableByKey,
  findPresentableByKeyInAllSlides,
} from '@/utils/timeline/navigation/projection';
import { keyAfterChildrenReplaced } from '@/utils/timeline/navigation/replacedChildren';
import { convertToLiveSlide } from './convertToLiveSlide';
import { presentationsSettled, presentSlide } from './pipeline/presentSlide';

export type KeyOutcome = PresentOutcome['status'] | 'not-found' | 'convert-failed';

/** Any other source is AutoPilot. */
const METHODS: Record<string, InteractionMethod> = { operator: 'keyboard', loop: 'loop' };

const logger = createRendererLogger('navigationPresenter');

export function installLivePresenter(): void {
  setLivePresenter({ convertToLiveSlide, presentSlide, presentationsSettled });
}

/**
 * All slides are searched first, which also finds those in collapsed groups. The projection, if
 * there is one, is the fallback.
 */
function findRow(key: string) {
  const { timeline, navigation } = useUnifiedStore.getState();
  return (
    findPresentableByKeyInAllSlides(key, timeline.slides, timeline.groups) ??
    (navigation.projection && findPresentableByKey(key, navigation.projection))
  );
}

interface KeyOptions extends Pick<PresentOptions, 'isByItself'> {
  /** Leaves the operator's position where it is, so that "next" goes on from there. */
  keepsPosition?: boolean;
}

function moveTo(key: NavigationKey, slideId: string, by: InteractionMethod): void {
  const { navigation, selection } = useUnifiedStore.getState();
  selection.selectShown(slideId, isOperatorsStep(by));
  navigation.setInteractionMethod(by);
  navigation.setCurrentKey(key);
  // An operator's step clears whatever was waiting, while a step of the kind "present" notes when
  // it happened.
  if (isOperatorsStep(by)) navigation.setWaiting(NOTHING_WAITS);
  if (by === 'present') navigation.setWaiting({ autopilotSteppedAt: performance.now() });
}

/**
 * Presents a slide of the service from outside the operator's navigation, even one in a collapsed group. The operator's own
 * choice moves the position at once, so that the next key goes on from there; any other only once it is shown.
 */
export async function presentProjectionKey(
  key: string,
  source: string,
  { isByItself, keepsPosition = false }: KeyOptions = {},
): Promise<KeyOutcome> {
  // Kept from before the waits below, because the group's children may be replaced meanwhile and
  // the old timeline is needed to find the successor of the key.
  const before = useUnifiedStore.getState().timeline;
  const item = findRow(key);
  if (!item) {
    logger.error(`PresentableItem not found for key: ${key}`);
    return 'not-found';
  }

  // The source "operator" becomes "keyboard" and "loop" stays "loop"; any other word becomes
  // "present".
  const by = METHODS[source] ?? 'present';
  // The position stays moved even if the slide then cannot be converted or is superseded.
  if (isOperatorsStep(by)) moveTo(key, item.slideId, by);

  const slide = await convertToLiveSlide(item);
  if (!slide) {
    logger.error(`convertToLiveSlide returned null for key: ${key}`);
    return 'convert-failed';
  }

  // The clock starts after the conversion, so the reported duration covers the presenting alone.
  const startedAt = performance.now();
  const operator = source === 'operator' ? currentOperator() : null;
  const { status } = await presentSlide(slide, undefined, { operator, isByItself });
  // A request that was superseded ends here, so it neither sends an event nor moves the position
  // away from the newer slide.
  if (status !== 'presented') return status;

  emitTelemetry({
    kind: 'slide.presented',
    v: 1,
    props: {
      slideKind: toSlideKindLabel(item.kind),
      presetId: presetIdOf(item),
      durationMs: Math.round(performance.now() - startedAt),
      source,
      slideIndex: item.indexInGroup,
    },
  });

  if (isOperatorsStep(by) || keepsPosition) return status;
  const { timeline } = useUnifiedStore.getState();
  // If the key is gone from the current timeline, its successor among the replaced children takes
  // its place. When there is none, the position stays where it was.
  const cursorKey = findRow(key) ? key : keyAfterChildrenReplaced(key, before, timeline, item.slideId);
  if (cursorKey) moveTo(cursorKey, item.slideId, by);
  return status;
}

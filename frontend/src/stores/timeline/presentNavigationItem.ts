/*
 * Takes rows to the screens one after another through a single waiting slot. A request fills the
 * slot, ends the race of the one under way and starts the loop if none runs; the loop empties the
 * slot, converts the item, hands the slide to the presenter and answers the caller. A failed
 * presentation becomes an answer too, so it does not stop the loop. The module-level variables are
 * shared by all callers, so the order in which they are read and written around each await
 * matters.
 */
import { withTimeout } from '@shared/utils/withTimeout';
import { getLivePresenter, type PresentOutcome } from '@/stores/live/livePresenter';
import type { Operator } from '@/stores/live/operator';
import { presetIdOf, toSlideKindLabel } from '@/utils/live/presentedTelemetry';
import { createRendererLogger } from '@/utils/logger';
import { emitTelemetry } from '@/utils/telemetry/emitTelemetry';
import type { NavigationKey } from '@/utils/timeline/navigation/keys';
import type { Presentable } from '@/utils/timeline/navigation/projection';

const log = createRendererLogger('timelineNavigation');

/**
 * Measured from the end of the last presentation, not from its click: the same key 30 ms after
 * `presentedAt` is answered without a new presentation, at 50 ms it is presented again.
 */
const DOUBLE_CLICK_MS = 50;
const CONVERT_TIMEOUT_MS = 5_000;

export interface NavigationResult {
  ok: boolean;
  reason?: string;
}

interface Request {
  key: NavigationKey;
  item: Presentable;
  operator?: Operator | null;
  answer(result: NavigationResult): void;
}

let waiting: Request | null = null;
/** Ends the wait for the presentation under way. */
let overtake = () => {};
let processing: Promise<void> | null = null;
let onAir: { key: NavigationKey; slideKind: string; presetId: string | null; presentedAt: number } | null =
  null;

/** Presents one row at a time. Of the requests that arrive meanwhile, only the newest is presented. */
export function presentNavigationItem(
  key: NavigationKey,
  item: Presentable,
  operator?: Operator | null,
): Promise<NavigationResult> {
  return new Promise((answer) => {
    waiting?.answer({ ok: false, reason: 'Superseded by a newer navigation request' });
    waiting = { key, item, operator, answer };
    overtake();
    // `waiting` is filled first, so the loop reaches an await before it can end; its closing reset
    // of `processing` therefore comes after this assignment.
    processing ??= processQueue();
  });
}

/** Resolves once no request of the operator is on its way to the screens. */
export async function navigationSettled(): Promise<void> {
  // Asks again after each wait, as a new loop may have started before this one resumed.
  while (processing) await processing;
}

async function processQueue(): Promise<void> {
  while (waiting) {
    const request = waiting;
    waiting = null;
    request.answer(await present(request).catch((error: unknown) => failure(request, error)));
  }
  processing = null;
}

async function present({ key, item, operator }: Request): Promise<NavigationResult> {
  if (onAir?.key === key && performance.now() - onAir.presentedAt < DOUBLE_CLICK_MS) {
    return { ok: true, reason: 'Duplicate click debounced' };
  }

  const presenter = getLivePresenter();
  const slide = await withTimeout(presenter.convertToLiveSlide(item), CONVERT_TIMEOUT_MS, {
    message: 'convertToLiveSlide timed out',
  });
  if (!slide) return { ok: false, reason: 'Item is not presentable' };
  // A request that came during the conversion had no race to end, so it is looked for here. No
  // await lies between this check and the new `overtake`, so none can slip through.
  if (waiting) return { ok: false, reason: 'Superseded during conversion' };

  // What has been overtaken must not come back to life over whatever followed it.
  let isOver = false;
  const overtaken = new Promise<PresentOutcome>((resolve) => {
    overtake = () => resolve({ status: 'superseded' });
  });
  const startedAt = performance.now();
  const outcome = await Promise.race([
    presenter.presentSlide(slide, () => isOver || waiting !== null, { operator }),
    overtaken,
  ]);
  isOver = true;
  // An overtaken presentation carries no reason, so it is answered with `ok: true` but leaves
  // `onAir` as it was.
  if ('reason' in outcome) return { ok: false, reason: outcome.reason };

  // One that was cut short never reached the screens, so asking for it again is no double click.
  if (outcome.status === 'presented') recordPresented(key, item, Math.round(performance.now() - startedAt));
  return { ok: true };
}

function recordPresented(key: NavigationKey, item: Presentable, durationMs: number): void {
  // The dwell of the row before is measured before `onAir` is replaced; the first row has none to
  // report.
  if (onAir) {
    const { slideKind, presetId, presentedAt } = onAir;
    emitTelemetry({
      kind: 'slide.dwell',
      v: 1,
      props: { slideKind, presetId, durationMs: Math.round(performance.now() - presentedAt) },
    });
  }

  const slide = { slideKind: toSlideKindLabel(item.kind), presetId: presetIdOf(item) };
  onAir = { ...slide, key, presentedAt: performance.now() };
  emitTelemetry({
    kind: 'slide.presented',
    v: 1,
    props: { ...slide, durationMs, source: 'operator', slideIndex: item.indexInGroup },
  });
}

function failure({ key, item }: Request, error: unknown): NavigationResult {
  log.error('[PROCESS_QUEUE] Presentation failed', {
    stage: 'Queue.process.present.error',
    key,
    slideId: item.slideId,
    error,
  });
  return { ok: false, reason: error instanceof Error ? error.message : 'Presentation failed' };
}

import { create } from 'zustand';
import { emitTelemetry } from '@/utils/telemetry/emitTelemetry';
import { useUnifiedStore } from '../unifiedStore';
import { isGuideDone, markGuideStarted } from './guideMarks';
import { type GuideRequest, isCardGuide } from './guideRequests';

interface EnqueueOptions {
  /** Before everything that waits. */
  front?: boolean;
  /** After the other guides of the start, and before the rest. */
  boot?: boolean;
  /** Also when the operator has seen it. */
  force?: boolean;
}

type QueuedGuide = GuideRequest & Required<Pick<EnqueueOptions, 'boot' | 'force'>>;

interface GuideState {
  /** The one that shows. */
  active: QueuedGuide | null;
  /** Of a tour. */
  stepIndex: number;
  queue: readonly QueuedGuide[];
  /** False until the guides of the start have been queued, which go first. */
  appReady: boolean;
}

interface GuideStore extends GuideState {
  /** Answers false for a guide that the operator has seen, or that shows or waits already. */
  enqueue(request: GuideRequest, options?: EnqueueOptions): boolean;
  setAppReady(): void;
  next(): void;
  prev(): void;
  /** Closes the guide that shows, as not finished. The terms stay until they are accepted. */
  dismiss(): void;
  complete(): void;
  clearAll(): void;
}

const NO_GUIDES: GuideState = { active: null, stepIndex: 0, queue: [], appReady: false };

function placeOf({ front, boot }: EnqueueOptions, queue: readonly QueuedGuide[]): number {
  if (front) return 0;
  return boot ? queue.findLastIndex((waiting) => waiting.boot) + 1 : queue.length;
}

function recordCompletedTour({ tour }: Extract<GuideRequest, { kind: 'tour' }>): void {
  const { tours, markTourCompleted } = useUnifiedStore.getState().settings;
  const isReplay = tour.id in tours.completed;

  const props = { tourId: tour.id, stepCount: tour.steps.length, ...(isReplay && { isReplay }) };
  emitTelemetry({ kind: 'tour.completed', v: 1, props });
  if (!isReplay) markTourCompleted(tour.id, tour.version);
}

/** Everything that welcomes, asks or shows the operator something, one at a time. */
export const useGuideStore = create<GuideStore>((set, get) => {
  function startNext(): void {
    const { active, appReady, queue } = get();
    if (active || !appReady) return;

    // It may have been answered elsewhere while it waited.
    const index = queue.findIndex((guide) => guide.force || !isGuideDone(guide));
    const next = queue[index];
    if (!next) {
      if (queue.length > 0) set({ queue: [] });
      return;
    }

    markGuideStarted(next);
    set({ active: next, stepIndex: 0, queue: queue.slice(index + 1) });
    if (next.kind === 'tour') emitTelemetry({ kind: 'tour.started', v: 1, props: { tourId: next.tour.id } });
  }

  function close(): void {
    set({ active: null, stepIndex: 0 });
    startNext();
  }

  return {
    ...NO_GUIDES,

    enqueue(request, options = {}) {
      const { active, queue } = get();
      const { boot = false, force = false } = options;
      if ([active, ...queue].some((guide) => guide?.id === request.id)) return false;
      if (!force && isGuideDone(request)) return false;

      set({ queue: queue.toSpliced(placeOf(options, queue), 0, { ...request, boot, force }) });
      startNext();
      return true;
    },

    setAppReady() {
      if (get().appReady) return;
      set({ appReady: true });
      startNext();
    },

    next() {
      const { active, stepIndex, complete } = get();
      if (active?.kind !== 'tour') return;
      if (stepIndex + 1 >= active.tour.steps.length) complete();
      else set({ stepIndex: stepIndex + 1 });
    },

    prev() {
      const { active, stepIndex } = get();
      if (active?.kind === 'tour' && stepIndex > 0) set({ stepIndex: stepIndex - 1 });
    },

    dismiss() {
      const { active, stepIndex } = get();
      if (!active || active.kind === 'legal') return;

      if (active.kind === 'tour') {
        const props = { tourId: active.tour.id, atStep: stepIndex };
        emitTelemetry({ kind: 'tour.dismissed', v: 1, props });
      }
      close();
    },

    complete() {
      const { active } = get();
      if (!active) return;

      if (active.kind === 'tour') recordCompletedTour(active);
      close();
    },

    clearAll: () => set(NO_GUIDES),
  };
});

/** Whether a card shows or is about to, so that other questions had better wait. */
export function isCardInTheWay({ active, queue }: GuideState): boolean {
  return [active, ...queue].some((guide) => guide && isCardGuide(guide));
}

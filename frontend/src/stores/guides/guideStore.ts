import { errorFields } from '@shared/utils/errorName';
import { create } from 'zustand';
import { createRendererLogger } from '@/utils/logger';
import { emitTelemetry } from '@/utils/telemetry/emitTelemetry';
import { useShowStore } from '../live/showStore';
import { useUnifiedStore } from '../unifiedStore';
import { isGuideDone, markGuideStarted } from './guideMarks';
import { type GuideRequest, isCardGuide } from './guideRequests';
import { nextPress, retryPress } from './workflowPresses';

interface EnqueueOptions {
  /** Before everything that waits. */
  front?: boolean;
  /** After the other guides of the start, and before the rest. */
  boot?: boolean;
  /** Also when the operator has seen it. */
  force?: boolean;
}

type QueuedGuide = GuideRequest & Required<Pick<EnqueueOptions, 'boot' | 'force'>> & { queuedAt: number };

/** What the walk-through that runs says of its step. */
export interface WorkflowStepInfo {
  title: string;
  /** One for each step. */
  labels: readonly string[];
  advance: 'click' | 'manual';
  status: 'showing' | 'lost';
  /** Rises whenever the operator's eye is to be drawn to the step. */
  nudge: number;
}

interface GuideState {
  /** The one that shows. */
  active: QueuedGuide | null;
  /** Of a tour or a walk-through. */
  stepIndex: number;
  workflow: WorkflowStepInfo | null;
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
  retry(): void;
  nudge(): void;
  setWorkflowStep(index: number, info: Omit<WorkflowStepInfo, 'nudge'>): void;
  /** Closes the guide that shows, as not finished. The terms stay until they are accepted. */
  dismiss(): void;
  complete(): void;
  clearAll(): void;
}

const NO_GUIDES: GuideState = { active: null, stepIndex: 0, workflow: null, queue: [], appReady: false };

/** A walk-through that was asked for longer ago would come out of the blue. */
const WORKFLOW_WAIT_MS = 180_000;

const logger = createRendererLogger('GuideStore');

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
  let workflowRun: AbortController | null = null;

  function forgetWorkflow(): void {
    workflowRun = null;
    nextPress.forget();
    retryPress.forget();
  }

  async function runWorkflow(guide: Extract<QueuedGuide, { kind: 'workflow' }>): Promise<void> {
    const run = new AbortController();
    workflowRun = run;
    // By the object, since another run of the same walk-through may have taken its place.
    const isStillOn = () => get().active === guide;

    try {
      await guide.run(run.signal);
      if (isStillOn()) get().complete();
    } catch (error) {
      if (!run.signal.aborted) logger.warn(`Workflow guide "${guide.id}" failed`, errorFields(error));
      if (isStillOn()) get().dismiss();
    }
  }

  function mayStart(guide: QueuedGuide): boolean {
    if (guide.kind === 'workflow') return Date.now() - guide.queuedAt <= WORKFLOW_WAIT_MS;
    return guide.force || !isGuideDone(guide);
  }

  function startNext(): void {
    const { active, appReady, queue } = get();
    if (active || !appReady) return;

    // It may have been answered elsewhere while it waited.
    const due = queue.filter(mayStart);
    const next = due.find((guide) => !isHeldBack(guide));
    if (!next) {
      if (due.length < queue.length) set({ queue: due });
      return;
    }

    markGuideStarted(next);
    set({ active: next, stepIndex: 0, queue: due.filter((guide) => guide !== next) });
    if (next.kind === 'tour') emitTelemetry({ kind: 'tour.started', v: 1, props: { tourId: next.tour.id } });
    if (next.kind === 'workflow') void runWorkflow(next);
  }

  function close(): void {
    forgetWorkflow();
    set({ active: null, stepIndex: 0, workflow: null });
    startNext();
  }

  /** A question that is still open when a show begins comes back after it. */
  useShowStore.subscribe(({ isUnderWay }, before) => {
    if (isUnderWay === before.isUnderWay) return;

    const { active, queue } = get();
    if (active && isHeldBack(active)) {
      set({ active: null, stepIndex: 0, queue: [{ ...active, force: true }, ...queue] });
    }
    startNext();
  });

  return {
    ...NO_GUIDES,

    enqueue(request, options = {}) {
      const { active, queue } = get();
      const { boot = false, force = false } = options;
      if ([active, ...queue].some((guide) => guide?.id === request.id)) return false;
      if (!force && isGuideDone(request)) return false;

      set({
        queue: queue.toSpliced(placeOf(options, queue), 0, { ...request, boot, force, queuedAt: Date.now() }),
      });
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
      if (active?.kind === 'workflow') nextPress.press();
      if (active?.kind !== 'tour') return;
      if (stepIndex + 1 >= active.tour.steps.length) complete();
      else set({ stepIndex: stepIndex + 1 });
    },

    prev() {
      const { active, stepIndex } = get();
      if (active?.kind === 'tour' && stepIndex > 0) set({ stepIndex: stepIndex - 1 });
    },

    retry() {
      if (get().active?.kind === 'workflow') retryPress.press();
    },

    nudge() {
      const { workflow } = get();
      if (workflow) set({ workflow: { ...workflow, nudge: workflow.nudge + 1 } });
    },

    setWorkflowStep(stepIndex, info) {
      const { active, workflow } = get();
      if (active?.kind === 'workflow') set({ stepIndex, workflow: { ...info, nudge: workflow?.nudge ?? 0 } });
    },

    dismiss() {
      const { active, stepIndex } = get();
      if (!active || active.kind === 'legal') return;
      workflowRun?.abort();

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

    clearAll() {
      workflowRun?.abort();
      forgetWorkflow();
      set(NO_GUIDES);
    },
  };
});

/** Nobody asked for it, so it would take the operator's next key in the middle of a show. */
function isHeldBack({ boot, kind }: QueuedGuide): boolean {
  return (boot || kind === 'recording-consent') && useShowStore.getState().isUnderWay;
}

/** Whether a card shows or is about to, or a walk-through has the operator, so that other questions had better wait. */
export function isGuideInTheWay({ active, queue, workflow }: GuideState): boolean {
  const isCardDue = (guide: QueuedGuide | null) => guide && isCardGuide(guide) && !isHeldBack(guide);
  return workflow !== null || [active, ...queue].some(isCardDue);
}

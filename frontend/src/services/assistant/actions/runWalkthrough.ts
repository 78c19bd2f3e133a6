import { useHighlightStore } from '@/stores/assistant/highlightStore';
import { useGuideStore } from '@/stores/guides/guideStore';
import { waitForNext, waitForRetry } from '@/stores/guides/workflowPresses';
import { isAnchorShown, isStepSatisfied, waitForAnchor } from '@/utils/guides/anchors';
import type { TourDefinition, TourStep } from '@/utils/guides/tours';

/** Rejects when the signal aborts. */
function waitForClick(element: Element, signal: AbortSignal): Promise<void> {
  return new Promise((resolve, reject) => {
    element.addEventListener('click', () => resolve(), { capture: true, once: true, signal });
    signal.addEventListener('abort', () => reject(signal.reason), { once: true });
  });
}

/** Resolves once the element has left the page. */
function whenRemoved(element: Element, signal: AbortSignal): Promise<void> {
  return new Promise((resolve) => {
    const observer = new MutationObserver(() => {
      if (!element.isConnected) resolve();
    });
    observer.observe(document.body, { childList: true, subtree: true });
    signal.addEventListener('abort', () => observer.disconnect(), { once: true });
  });
}

/** Answers whether the operator has done the step, and not lost it from sight. */
async function waitForStep(element: Element, { advanceOn }: TourStep, signal: AbortSignal): Promise<boolean> {
  const step = new AbortController();
  const either = AbortSignal.any([signal, step.signal]);
  const advance = advanceOn === 'click' ? waitForClick(element, either) : waitForNext(either);

  try {
    return await Promise.race([advance.then(() => true), whenRemoved(element, either).then(() => false)]);
  } finally {
    advance.catch(() => {});
    step.abort();
  }
}

/** Leads the operator from control to control. Rejects when they stop it. */
export async function runWalkthrough({ title, steps }: TourDefinition, signal: AbortSignal): Promise<void> {
  const { showAt, clear } = useHighlightStore.getState();
  const labels = steps.map((step) => step.label ?? step.title);

  function publish(index: number, status: 'showing' | 'lost'): void {
    const advance = steps[index]?.advanceOn ?? 'manual';
    useGuideStore.getState().setWorkflowStep(index, { title: title ?? '', labels, advance, status });
  }

  /** Answers whether the step is done. */
  async function take(step: TourStep, index: number): Promise<boolean> {
    const waiting = waitForAnchor(step.anchor, { timeoutMs: step.waitForElementMs, signal });
    const element = await waiting.catch(() => null);
    signal.throwIfAborted();
    if (!element) return false;
    if (isStepSatisfied(step)) return true;

    publish(index, 'showing');
    // The box that is drawn around an input is its frame's.
    showAt(element.closest('[data-field-frame]') ?? element, 0);
    return waitForStep(element, step, signal);
  }

  try {
    let index = 0;
    for (let step = steps[0]; step; step = steps[index]) {
      if (await take(step, index)) {
        index += 1;
        continue;
      }
      publish(index, 'lost');
      clear();
      await waitForRetry(signal);
      // A dialog that was closed has to be opened again first.
      const shown = steps.slice(0, index + 1).findLastIndex(({ anchor }) => isAnchorShown(anchor));
      index = Math.max(0, shown);
    }
  } finally {
    clear();
  }
}

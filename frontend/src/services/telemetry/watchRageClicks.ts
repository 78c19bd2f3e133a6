/*
 * Keeps a short list of recent clicks and emits an event when three hit the same selector within a
 * second.
 */
import { emitTelemetry } from '@/utils/telemetry/emitTelemetry';

const WINDOW_MS = 1000;
const CLICKS = 3;

function selectorOf(element: Element): string {
  const anchor = element.closest('[data-tour]')?.getAttribute('data-tour');
  return anchor ? `[data-tour="${anchor}"]` : element.tagName.toLowerCase();
}

/** Tells where somebody clicks again and again because nothing seems to happen. */
export function watchRageClicks(): void {
  let clicks: { selector: string; at: number }[] = [];

  document.addEventListener('click', ({ target, timeStamp: at }) => {
    if (!(target instanceof Element)) return;

    const selector = selectorOf(target);
    // Clicks at 0, 400 and 900 ms count together; with the third at 1000 ms, the first has
    // expired.
    clicks = [...clicks.filter((click) => at - click.at < WINDOW_MS), { selector, at }];
    if (clicks.filter((click) => click.selector === selector).length < CLICKS) return;

    emitTelemetry({ kind: 'ux.rage_click', v: 1, props: { selector } });
    // Starts the count afresh, so a fourth click doesn't report again.
    clicks = clicks.filter((click) => click.selector !== selector);
  });
}

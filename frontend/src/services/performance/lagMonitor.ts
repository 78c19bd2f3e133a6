/*
 * Gathers main-thread stalls into two-second stretches and turns each stretch into one log line
 * and, less often, one telemetry event. The browser's observer hands its entries to
 * `recordLagSpike`, which tags them with the current activity and starts a timer for the first.
 * `flushLagReport` then empties the stretch and sums it up. The state belongs to the module, so
 * all callers share one stretch and one report limit.
 */
import { createRendererLogger } from '@/utils/logger';
import { emitTelemetry } from '@/utils/telemetry/emitTelemetry';

type Activity = 'IDLE' | 'DRAG_START' | 'DRAG_MOVE' | 'DRAG_OVER' | 'DROP';

/** A long frame or, without the last two fields, a long task. */
interface Spike {
  duration: number;
  blockingDuration?: number;
  scripts?: ReadonlyArray<{
    sourceFunctionName?: string;
    invoker?: string;
    sourceURL?: string;
    duration?: number;
  }>;
}

const SPIKE_MS = 50;
const STRETCH_MS = 2000;
const IDLE_TOLERANCE_MS = 500;
const MAX_REPORTS = 10;
const REPORT_GAP_MS = 300_000;

const logger = createRendererLogger('LagMonitor');

let activity: Activity = 'IDLE';
let stretch: Array<{ spike: Spike; activity: Activity }> = [];
const reportTimes: number[] = [];

/** What the operator is doing, so that a stall report can say whether it hit a drag. */
export const interactionActivity = {
  get: () => activity,
  set(label: Activity) {
    activity = label;
  },
};

function busiestScripts(spikes: Spike[]): Array<[name: string, ms: number]> {
  const totals = new Map<string, number>();
  for (const script of spikes.flatMap((spike) => spike.scripts ?? [])) {
    // `||` rather than `??`, so that an empty name also falls through to the next one.
    const name = script.sourceFunctionName || script.invoker || script.sourceURL || 'anonymous';
    totals.set(name, (totals.get(name) ?? 0) + (script.duration ?? 0));
  }
  return [...totals].sort((a, b) => b[1] - a[1]).slice(0, 3);
}

function flushLagReport(): void {
  const spikes = stretch.map(({ spike }) => spike);
  // Each activity appears once, in the order first seen: DRAG_START, DRAG_MOVE, DRAG_MOVE gives
  // "DRAG_START → DRAG_MOVE". Idle spikes mixed with a drag do not equal 'IDLE', so the tolerance
  // below does not apply to them.
  const during = [...new Set(stretch.map((entry) => entry.activity))].join(' → ');
  // Must happen before the early returns: `recordLagSpike` sets a timer only when the stretch is
  // empty, so a leftover spike would end all reporting.
  stretch = [];

  const total = (values: number[]) => Math.round(values.reduce((sum, value) => sum + value, 0));
  const durations = spikes.map((spike) => spike.duration);
  const figures = {
    totalLagMs: total(durations),
    spikes: spikes.length,
    worstMs: Math.round(Math.max(...durations)),
    blockingMs: total(spikes.map((spike) => spike.blockingDuration ?? 0)) || undefined,
    during,
  };
  if (during === 'IDLE' && figures.totalLagMs < IDLE_TOLERANCE_MS) return;

  const scripts = busiestScripts(spikes);
  const topScripts = scripts.map(([name, ms]) => `${name} (${Math.round(ms)}ms)`).join(', ');
  logger.warn('Main thread stalled', {
    ...figures,
    ...(topScripts ? { topScripts } : { attribution: 'unavailable (longtask fallback)' }),
  });

  const now = performance.now();
  // Limits telemetry only, as the log line is already written. With no earlier report the gap is
  // infinite, so the first one passes.
  if (reportTimes.length >= MAX_REPORTS || now - (reportTimes.at(-1) ?? -Infinity) < REPORT_GAP_MS) return;
  reportTimes.push(now);
  emitTelemetry({ kind: 'perf.degraded', v: 1, props: { ...figures, topScript: scripts[0]?.[0] } });
}

export function recordLagSpike(spike: Spike): void {
  if (spike.duration < SPIKE_MS) return;

  // Later spikes do not restart the timer, so lasting lag is still reported every stretch.
  if (stretch.length === 0) setTimeout(flushLagReport, STRETCH_MS);
  stretch.push({ spike, activity });
}

export function startLagMonitor(): void {
  // The order is a preference: long tasks are used only where long animation frames are not
  // supported.
  const type = ['long-animation-frame', 'longtask'].find((name) =>
    PerformanceObserver.supportedEntryTypes.includes(name),
  );
  if (!type) return;

  const observer = new PerformanceObserver((entries) => {
    for (const entry of entries.getEntries()) recordLagSpike(entry);
  });
  observer.observe({ type, buffered: true });
}

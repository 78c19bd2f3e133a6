import type { OutputRole } from '@shared/frames/outputRole';
import { createRendererLogger } from '@/utils/logger';

export type CycleEnd = 'all-ready' | 'timeout' | 'superseded';

interface Cycle {
  startedAt: number;
  staged: OutputRole[];
  local: OutputRole[];
  events: string[];
}

const logger = createRendererLogger('Barrier');

let cycle: Cycle | null = null;

const elapsedMs = ({ startedAt }: Cycle) => Math.round(performance.now() - startedAt);

export function beginBarrierCycle(staged: OutputRole[], local: OutputRole[]): void {
  if (cycle?.events.length) endBarrierCycle('superseded');
  cycle = { startedAt: performance.now(), staged, local, events: [] };
}

/** Notes a step on the way to the next flip, so that the log can say why an output was late. */
export function traceBarrierEvent(tag: string, data?: object): void {
  cycle?.events.push(`+${elapsedMs(cycle)}ms ${tag}${data ? ` ${JSON.stringify(data)}` : ''}`);
}

export function endBarrierCycle(reason: CycleEnd): void {
  if (!cycle) return;

  const { staged, local, events } = cycle;
  const summary = { reason, durationMs: elapsedMs(cycle), staged, local, events };
  cycle = null;

  if (reason === 'timeout') logger.error('[Barrier] cycle ended', undefined, summary);
  else logger.warn('[Barrier] cycle ended', summary);
}

/** The end of a frame id is its hash, which is enough to tell frames apart in a trace. */
export function shortFrameId(frameId: string | undefined): string {
  return frameId?.slice(-8) ?? 'none';
}

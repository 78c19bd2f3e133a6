import { cpus } from 'node:os';

/** With less of the processor than this left over, whatever runs below normal priority hardly runs at all. */
const LEFT_OVER_SHARE = 0.1;

function readProcessorTime() {
  const times = cpus().map((core) => core.times);
  const idle = times.reduce((sum, core) => sum + core.idle, 0);
  const total = times.reduce((sum, { user, nice, sys, irq }) => sum + user + nice + sys + irq, idle);
  return { idle, total };
}

/** Answers the way to ask, some time later, whether other programs have kept the processor busy all along. */
export function watchProcessor(): (elapsedMs: number) => boolean {
  const before = readProcessorTime();

  return (elapsedMs) => {
    const now = readProcessorTime();
    const total = now.total - before.total;
    // The counters advance in steps, and tell nothing before they have advanced by the time that is asked about.
    return total >= elapsedMs / 2 && now.idle - before.idle < total * LEFT_OVER_SHARE;
  };
}

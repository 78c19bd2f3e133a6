import { readdirSync, readFileSync } from 'node:fs';
import { setTimeout as delay } from 'node:timers/promises';

/** The preset pictures of a first start are drawn by then, and the browser that draws them has ended. */
const SETTLE_MS = 20_000;
const WATCH_MS = 10_000;
const TICKS_PER_SECOND = 100;

export interface Idleness {
  /** What all its processes hold, where each page of memory that several share is counted once. */
  memoryMib: number;
  /** The share of one core. */
  processorPercent: number;
}

/** The fields of `/proc/<pid>/stat` that follow the process's name. */
function statOf(pid: string): string[] {
  const stat = readFileSync(`/proc/${pid}/stat`, 'utf8');
  return stat.slice(stat.lastIndexOf(')') + 2).split(' ');
}

function withDescendants(root: string): string[] {
  const children = readdirSync('/proc').filter((name) => {
    try {
      return /^\d+$/.test(name) && statOf(name)[1] === root;
    } catch {
      return false;
    }
  });
  return [root, ...children.flatMap(withDescendants)];
}

function memoryMibOf(pid: string): number {
  const [, kib] = /^Pss:\s+(\d+)/m.exec(readFileSync(`/proc/${pid}/smaps_rollup`, 'utf8')) ?? [];
  return Number(kib) / 1024;
}

const ticksOf = (pid: string) => Number(statOf(pid)[11]) + Number(statOf(pid)[12]);
const sum = (values: number[]) => values.reduce((total, value) => total + value, 0);

/** Lets a program that has just opened come to rest, and then watches it and every process that it has started. */
export async function measureIdleness(pid: number): Promise<Idleness> {
  await delay(SETTLE_MS);
  const processes = withDescendants(String(pid));
  const before = sum(processes.map(ticksOf));
  await delay(WATCH_MS);

  const seconds = (sum(processes.map(ticksOf)) - before) / TICKS_PER_SECOND;
  return {
    memoryMib: sum(processes.map(memoryMibOf)),
    processorPercent: (seconds / (WATCH_MS / 1000)) * 100,
  };
}

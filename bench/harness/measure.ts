type Target = { atMost: number } | { atLeast: number };

const format = (value: number) =>
  Number(value.toPrecision(4)).toLocaleString('en', { maximumFractionDigits: 4 });

/** Prints a figure beside its target. A miss makes the benchmark end with a failure. */
export function report(what: string, value: number, unit: string, target?: Target): void {
  const figure = `${what}: ${format(value)} ${unit}`;
  if (!target) {
    console.log(`        ${figure}`);
    return;
  }

  const isMet = 'atMost' in target ? value <= target.atMost : value >= target.atLeast;
  const limit = 'atMost' in target ? `at most ${target.atMost}` : `at least ${target.atLeast}`;
  console.log(`  ${isMet ? 'ok  ' : 'MISS'}  ${figure} (${limit} ${unit})`);
  if (!isMet) process.exitCode = 1;
}

export async function timeMs(work: () => unknown): Promise<number> {
  const startedAt = performance.now();
  await work();
  return performance.now() - startedAt;
}

/** The times of `runs` runs, one after another. */
export async function sampleMs(runs: number, work: (run: number) => unknown): Promise<number[]> {
  const times: number[] = [];
  for (let run = 0; run < runs; run++) times.push(await timeMs(() => work(run)));
  return times;
}

/** `rank` is from 0 to 100. No values give NaN, which misses every target. */
export function percentile(values: number[], rank: number): number {
  const sorted = values.toSorted((a, b) => a - b);
  return sorted[Math.max(0, Math.ceil((rank / 100) * sorted.length) - 1)] ?? Number.NaN;
}

export function median(values: number[]): number {
  return percentile(values, 50);
}

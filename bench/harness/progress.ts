const REPORTS = 10;

/** Says at every tenth of a long run how far it has come. */
export function reportProgress(done: number, total: number, unit: string): void {
  if (done % Math.ceil(total / REPORTS) !== 0) return;

  console.log(`        ... ${done} of ${total} ${unit}, after ${Math.round(process.uptime())} s`);
}

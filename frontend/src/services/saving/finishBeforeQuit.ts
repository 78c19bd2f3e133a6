const underWay = new Set<Promise<void>>();

/** Has a quit wait for this work, as long as a quit waits for the page at all. */
export function finishBeforeQuit(work: Promise<void>): Promise<void> {
  underWay.add(work);
  return work.finally(() => underWay.delete(work));
}

export async function whenAllFinished(): Promise<void> {
  await Promise.allSettled(underWay);
}

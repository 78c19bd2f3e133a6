const underWay = new Set<Promise<void>>();
const lastSteps = new Set<() => Promise<void>>();

/** Has a quit wait for this work, as long as a quit waits for the page at all. */
export function finishBeforeQuit(work: Promise<void>): Promise<void> {
  underWay.add(work);
  return work.finally(() => underWay.delete(work));
}

/** Has a quit do this once the service is saved. Answers the function that takes it back. */
export function doBeforeQuit(step: () => Promise<void>): () => void {
  lastSteps.add(step);
  return () => lastSteps.delete(step);
}

export async function whenAllFinished(): Promise<void> {
  await Promise.allSettled(underWay);
  await Promise.allSettled([...lastSteps].map((step) => step()));
}

/** Callers that ask for one key at the same time share one run and its outcome. A later call runs afresh. */
export function createSingleFlight<Value>(): (key: string, work: () => Promise<Value>) => Promise<Value> {
  const running = new Map<string, Promise<Value>>();

  return (key, work) => {
    const run = running.get(key) ?? work().finally(() => running.delete(key));

    running.set(key, run);
    return run;
  };
}

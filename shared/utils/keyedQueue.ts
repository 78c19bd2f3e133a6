/** Runs the jobs of one key one after another, whatever their outcome. Different keys do not wait for each other. */
export function createKeyedQueue(): <Value>(key: string, job: () => Promise<Value>) => Promise<Value> {
  const tails = new Map<string, Promise<unknown>>();

  return (key, job) => {
    const result = (tails.get(key) ?? Promise.resolve()).then(job);
    const forget = () => {
      if (tails.get(key) === tail) tails.delete(key);
    };
    const tail = result.then(forget, forget);

    tails.set(key, tail);
    return result;
  };
}

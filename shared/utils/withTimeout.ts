class TimeoutError extends Error {
  override name = 'TimeoutError';
}

declare function setTimeout(callback: () => void, ms: number): unknown;
declare function clearTimeout(timer: unknown): void;

/** Gives up waiting after `ms`: with the `fallback` when there is one, else with a `TimeoutError`. */
export function withTimeout<Value, Fallback = never>(
  work: Promise<Value>,
  ms: number,
  options: { fallback: Fallback } | { message?: string } = {},
): Promise<Value | Fallback> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => {
      if ('fallback' in options) resolve(options.fallback);
      else reject(new TimeoutError(options.message ?? `Operation timed out after ${ms}ms`));
    }, ms);

    work.then(resolve, reject).finally(() => clearTimeout(timer));
  });
}

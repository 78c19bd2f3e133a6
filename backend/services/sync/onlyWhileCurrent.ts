/** The team has changed or sync was stopped: the pass must write nothing more. */
export class StaleContextError extends Error {
  override readonly name = 'StaleContextError';
}

/** Makes every asynchronous member of `target` fail once `isCurrent` no longer holds when it settles. */
export function onlyWhileCurrent<Target extends object>(target: Target, isCurrent: () => boolean): Target {
  return new Proxy(target, {
    get(_, name) {
      const member = Reflect.get(target, name);
      if (typeof member !== 'function') return member;

      return (...args: unknown[]) => {
        const result = member.apply(target, args);
        return result instanceof Promise ? result.then(assertCurrent, failStale) : result;
      };
    },
  });

  function assertCurrent<Value>(value: Value): Value {
    if (!isCurrent()) throw new StaleContextError();
    return value;
  }

  function failStale(error: unknown): never {
    throw isCurrent() ? error : new StaleContextError();
  }
}

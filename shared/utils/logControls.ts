export type LogLevel = 'debug' | 'info' | 'warn' | 'error';

/** Frequency controls for paths that fire far more often than anyone reads them. */
export interface LogControls<Level = LogLevel> {
  /** Logs the first call with this key only. */
  once(key: string, level: Level, message: string, data?: unknown): void;
  /** Logs the first call at once and, if more came within the window, one summary when it ends. */
  throttle(key: string, windowMs: number, level: Level, message: string, data?: unknown): void;
  /** Logs when the value differs from the last one seen for this key. */
  change(key: string, value: unknown, level: Level, message: string, data?: unknown): void;
}

type Emit<Level> = (level: Level, message: string, ...data: unknown[]) => void;

/** Makes one set of tables, and gives the function that makes each logger's controls over them. */
export function createLogControlTables<Level = LogLevel>(
  schedule: (run: () => void, delayMs: number) => unknown = setTimeout,
): (scope: string, emit: Emit<Level>) => LogControls<Level> {
  const emitted = new Set<string>();
  const callsInWindow = new Map<string, number>();
  const lastValues = new Map<string, unknown>();

  return (scope, emit) => {
    const scoped = (key: string) => `${scope}:${key}`;
    const log = (level: Level, message: string, data: unknown) =>
      data === undefined ? emit(level, message) : emit(level, message, data);

    return {
      once(key, level, message, data) {
        if (emitted.has(scoped(key))) return;

        emitted.add(scoped(key));
        log(level, message, data);
      },

      throttle(key, windowMs, level, message, data) {
        const id = scoped(key);
        const earlierCalls = callsInWindow.get(id) ?? 0;
        callsInWindow.set(id, earlierCalls + 1);
        if (earlierCalls > 0) return;

        log(level, message, data);
        schedule(() => {
          const calls = callsInWindow.get(id) ?? 0;
          callsInWindow.delete(id);
          if (calls > 1) log(level, `${message} (x${calls} in ${Math.round(windowMs / 1000)}s)`, data);
        }, windowMs);
      },

      change(key, value, level, message, data) {
        const id = scoped(key);
        if (lastValues.has(id) && Object.is(lastValues.get(id), value)) return;

        lastValues.set(id, value);
        log(level, message, data);
      },
    };
  };
}

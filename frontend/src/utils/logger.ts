type LogLevel = 'debug' | 'info' | 'live' | 'warn' | 'error';
type ErrorSink = (tag: string, message: string, error: unknown) => void;

export interface RendererLogger {
  debug(message: string, data?: unknown): void;
  info(message: string, data?: unknown): void;
  /** A line worth having in a problem report although nothing went wrong. */
  live(message: string, data?: unknown): void;
  warn(message: string, data?: unknown): void;
  error(message: string, error?: unknown, data?: unknown): void;
  /** Logs the first call for `key` in the life of the page. */
  once(key: string, level: LogLevel, message: string, data?: unknown): void;
  /** Logs the first call at once, and the repeats within the window as one summary. */
  throttle(key: string, windowMs: number, level: LogLevel, message: string, data?: unknown): void;
  /** Logs when `value` differs from the one last seen for `key`. */
  change(key: string, value: unknown, level: LogLevel, message: string, data?: unknown): void;
}

declare global {
  var getRecentLogs: () => string[];
}

const RING_SIZE = 50;

const recentLines: string[] = [];
const loggedOnce = new Set<string>();
const throttleWindows = new Map<string, { occurrences: number }>();
const lastValues = new Map<string, unknown>();
let rendererErrorSink: ErrorSink | undefined;

globalThis.getRecentLogs = () => recentLines;

export function getRecentRendererLogs(): string[] {
  return [...recentLines];
}

export function setRendererErrorSink(sink: ErrorSink): void {
  rendererErrorSink = sink;
}

function record(line: string): void {
  recentLines.push(`${new Date().toISOString().slice(11, 23)} ${line}`);
  if (recentLines.length > RING_SIZE) recentLines.shift();
}

function describe(data: unknown): string {
  try {
    return JSON.stringify(data);
  } catch {
    return '[Object with circular reference]';
  }
}

/** A logger that never throws and never writes to the console: notable lines go to a short ring. */
export function createRendererLogger(tag: string): RendererLogger {
  const scoped = (key: string) => `[${tag}]:${key}`;

  const logger: RendererLogger = {
    debug() {},
    info() {},

    live(message, data) {
      record(`LIVE [${tag}] ${message}${data === undefined ? '' : ` ${describe(data)}`}`);
    },

    warn(message) {
      record(`WARN [${tag}] ${message}`);
    },

    error(message, error) {
      record(`ERROR [${tag}] ${message}`);
      try {
        rendererErrorSink?.(tag, message, error);
      } catch {
        // Reporting a failure must not become a second failure.
      }
    },

    once(key, level, message, data) {
      if (loggedOnce.has(scoped(key))) return;
      loggedOnce.add(scoped(key));
      logger[level](message, data);
    },

    throttle(key, windowMs, level, message, data) {
      const open = throttleWindows.get(scoped(key));
      if (open) {
        open.occurrences += 1;
        return;
      }

      const opened = { occurrences: 1 };
      throttleWindows.set(scoped(key), opened);
      logger[level](message, data);

      setTimeout(() => {
        throttleWindows.delete(scoped(key));
        if (opened.occurrences === 1) return;
        logger[level](`${message} (x${opened.occurrences} in ${Math.round(windowMs / 1000)}s)`, data);
      }, windowMs);
    },

    change(key, value, level, message, data) {
      if (lastValues.has(scoped(key)) && Object.is(lastValues.get(scoped(key)), value)) return;
      lastValues.set(scoped(key), value);
      logger[level](message, data);
    },
  };

  return logger;
}

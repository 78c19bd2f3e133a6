import type { LogControls, LogLevel } from '@shared/utils/logControls';
import { consoleWants, createControlTables, linePrefix, printLine, serialise } from './logOutput';

export type Logger = Record<LogLevel, (...values: unknown[]) => void> & LogControls;
export type ErrorSink = (context: string, message: string, error: Error | undefined) => void;

const RECENT_BUFFER_SIZE = 50;

const recentLines: string[] = [];
const errorSinks = new Set<ErrorSink>();
const controlsFor = createControlTables();

/** A console logger whose lines carry `context`. Keep messages constant and put what varies in the data. */
export function createLogger(context: string): Logger {
  function log(level: LogLevel, ...values: unknown[]): void {
    if (!consoleWants(level)) return;

    const line = `${linePrefix(level)} [${context}] ${values.map(toText).join(' ')}`;
    recentLines.push(line);
    if (recentLines.length > RECENT_BUFFER_SIZE) recentLines.shift();

    printLine(level, line);
    if (level === 'error') forwardToSinks(context, values);
  }

  return {
    debug: (...values) => log('debug', ...values),
    info: (...values) => log('info', ...values),
    warn: (...values) => log('warn', ...values),
    error: (...values) => log('error', ...values),
    ...controlsFor(context, log),
  };
}

export const logger = createLogger('Backend');

/** The last lines that were printed, oldest first. */
export function getRecentLogLines(): string[] {
  return [...recentLines];
}

/** Hands every later error line to `sink`, until the returned function is called. */
export function addMainErrorSink(sink: ErrorSink): () => void {
  errorSinks.add(sink);
  return () => errorSinks.delete(sink);
}

function toText(value: unknown): string {
  if (value instanceof Error) return `${value.message}\n${value.stack}`;
  return typeof value === 'object' ? serialise(value, 2) : String(value);
}

function forwardToSinks(context: string, values: unknown[]): void {
  const error = values.find((value) => value instanceof Error);

  for (const sink of errorSinks) {
    try {
      sink(context, String(values[0] ?? 'unknown error'), error);
    } catch {
      // A failing reporter must not fail the code that only wanted to log.
    }
  }
}

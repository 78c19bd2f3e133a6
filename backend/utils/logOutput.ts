import { createLogControlTables, type LogLevel } from '@shared/utils/logControls';

const LEVELS: readonly LogLevel[] = ['debug', 'info', 'warn', 'error'];

/** A gate set by an environment variable, which is read at first use: by then `.env` has been loaded. */
export function createLevelGate(variable: string, fallback: LogLevel): (level: LogLevel) => boolean {
  let gate: LogLevel | undefined;

  return (level) => {
    gate ??= LEVELS.find((name) => name === process.env[variable]?.toLowerCase()) ?? fallback;
    return LEVELS.indexOf(level) >= LEVELS.indexOf(gate);
  };
}

export const consoleWants = createLevelGate('LOG_LEVEL', 'error');

export function announceConsoleLevel(): void {
  const level = LEVELS.find(consoleWants);
  if (level !== 'error') console.log(`[Logger] Level: ${level}`);
}

export function linePrefix(level: LogLevel): string {
  return `[${new Date().toISOString()}] [${level.toUpperCase()}]`;
}

/** Whoever closes the terminal must not end the show: what is printed after that goes nowhere. */
export function outliveTerminal(): void {
  for (const stream of [process.stdout, process.stderr]) stream.on('error', () => {});
  process.on('SIGHUP', () => {});
}

export function printLine(level: LogLevel, line: string): void {
  if (level === 'warn' || level === 'error') console.error(line);
  else console.log(line);
}

/** JSON where the value allows it; logging never throws. */
export function serialise(value: unknown, indent?: number): string {
  try {
    return JSON.stringify(value, null, indent) ?? String(value);
  } catch {
    return Object.prototype.toString.call(value);
  }
}

/** Frequency-control tables whose open windows never keep the process alive. */
export function createControlTables() {
  return createLogControlTables((run, delayMs) => setTimeout(run, delayMs).unref());
}

import { createLogControlTables, type LogLevel } from '@shared/utils/logControls';

const LEVELS: readonly LogLevel[] = ['debug', 'info', 'warn', 'error'];

export function levelFromEnvironment(variable: string, fallback: LogLevel): LogLevel {
  const configured = process.env[variable]?.toLowerCase();
  return LEVELS.find((level) => level === configured) ?? fallback;
}

export function passesGate(level: LogLevel, gate: LogLevel): boolean {
  return LEVELS.indexOf(level) >= LEVELS.indexOf(gate);
}

export const consoleLevel = levelFromEnvironment('LOG_LEVEL', 'error');

if (consoleLevel !== 'error' && process.env.NODE_ENV !== 'test') {
  console.log(`[Logger] Level: ${consoleLevel}`);
}

export function linePrefix(level: LogLevel): string {
  return `[${new Date().toISOString()}] [${level.toUpperCase()}]`;
}

export function printLine(level: LogLevel, line: string): void {
  if (passesGate(level, 'warn')) console.error(line);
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

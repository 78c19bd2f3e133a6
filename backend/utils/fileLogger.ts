import { mkdirSync, openSync, renameSync, statSync, writeSync } from 'node:fs';
import { join } from 'node:path';
import type { LogLevel } from '@shared/utils/logControls';
import { redactLogText } from '@shared/utils/logRedaction';
import { getAppPaths } from './appPaths';
import {
  consoleWants,
  createControlTables,
  createLevelGate,
  linePrefix,
  printLine,
  serialise,
} from './logOutput';

const MAX_LOG_BYTES = 5 * 1024 * 1024;

const fileWants = createLevelGate('LOG_FILE_LEVEL', 'warn');

/** Undefined until the first line; null once there is no file to write to. */
let logFile: { path: string; descriptor: number } | null | undefined;

function log(level: LogLevel, message: string, data?: unknown): void {
  const toFile = fileWants(level) && process.env.NODE_ENV !== 'test';
  if (!toFile && !consoleWants(level)) return;

  const details = data instanceof Error ? { error: data.message, stack: data.stack } : data;
  const line = `${linePrefix(level)} ${message}${details ? ` ${serialise(details)}` : ''}`;

  if (consoleWants(level)) printLine(level, line);
  if (toFile) appendLine(line);
}

/** Writes synchronously: these lines are few, and the ones that matter most come just before an exit. */
function appendLine(line: string): void {
  const file = startedLogFile();

  try {
    if (file) writeSync(file.descriptor, `${redactLogText(line)}\n`);
  } catch {
    logFile = null;
  }
}

function startedLogFile() {
  try {
    if (logFile === undefined) logFile = openLogFile();
  } catch {
    logFile = null;
  }
  return logFile;
}

function openLogFile() {
  const folder = process.env.KS_LOG_DIR || join(getAppPaths().userData, 'logs');
  const path = join(folder, 'main.log');
  mkdirSync(folder, { recursive: true });

  try {
    if (statSync(path).size > MAX_LOG_BYTES) renameSync(path, `${path}.old`);
  } catch {
    // There is no log yet, or it cannot be rotated this launch.
  }
  return { path, descriptor: openSync(path, 'a') };
}

/** The logger of the launch and the crash policy, and the only writer of `logs/main.log`. */
export const fileLogger = {
  debug: (message: string, data?: unknown) => log('debug', message, data),
  info: (message: string, data?: unknown) => log('info', message, data),
  warn: (message: string, data?: unknown) => log('warn', message, data),
  error: (message: string, data?: unknown) => log('error', message, data),
  /** The file that a problem report attaches; none when there is no log. */
  getLogFilePath: () => startedLogFile()?.path,
  ...createControlTables()('', log),
};

import { appendFileSync, mkdirSync, renameSync, statSync } from 'node:fs';
import { dirname, join } from 'node:path';
import type { LogLevel } from '@shared/utils/logControls';
import { getAppPaths } from './appPaths';
import { linePrefix, serialise } from './logOutput';

const MAX_BYTES = 512 * 1024;

/** Appends to `logs/update.log`, whatever the log levels: a failed update leaves no other trace. */
export function writeUpdateLog(level: LogLevel, message: string): void {
  try {
    const path = join(getAppPaths().userData, 'logs', 'update.log');
    mkdirSync(dirname(path), { recursive: true });

    rotateWhenFull(path);
    appendFileSync(path, `${linePrefix(level)} ${message}\n`);
  } catch {
    // A locked-down profile costs the line, never the update.
  }
}

const writerAt =
  (level: LogLevel) =>
  (...values: unknown[]) =>
    writeUpdateLog(level, values.map(toText).join(' '));

/** The same log, in the shape that an updater takes as its logger. */
export const updateFileLogger = {
  debug: writerAt('debug'),
  info: writerAt('info'),
  warn: writerAt('warn'),
  error: writerAt('error'),
};

function toText(value: unknown): string {
  if (value instanceof Error) return `${value.message}\n${value.stack ?? ''}`;
  if (value === undefined) return '';
  return typeof value === 'string' ? value : serialise(value);
}

function rotateWhenFull(path: string): void {
  try {
    if (statSync(path).size >= MAX_BYTES) renameSync(path, `${path}.1`);
  } catch {
    // There is no log yet, or it cannot be rotated now.
  }
}

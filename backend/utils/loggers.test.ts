/*
 * Checks the console, main and update logs by what ends up in memory or on disk. The console
 * logger keeps its recent lines, sinks and level gate at module level, so each test imports its
 * modules afresh after the reset. The console is silenced, and the file tests write to temporary
 * folders.
 */
import { readFileSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { tempFolder } from '../testing/tempFolder';

beforeEach(() => {
  vi.resetModules();
  vi.spyOn(console, 'error').mockImplementation(() => {});
});
afterEach(() => vi.useRealTimers());

it('keeps the last printed lines, and hands errors to every sink even when one throws', async () => {
  const { createLogger, addMainErrorSink, getRecentLogLines } = await import('./logger');
  const log = createLogger('Test');
  const cyclic: Record<string, unknown> = {};
  cyclic.self = cyclic;

  for (let line = 1; line <= 60; line++) log.error(`line ${line}`, cyclic);
  log.warn('below the default level');
  expect(getRecentLogLines()).toHaveLength(50);
  expect(getRecentLogLines()[0]).toMatch(/\[ERROR\] \[Test\] line 11 /);

  const sink = vi.fn();
  const error = new Error('disk');
  // This throws inside the sink, where the logger swallows it; the sink added next must still be
  // called.
  addMainErrorSink(() => expect.unreachable());
  addMainErrorSink(sink);
  log.error('Saving failed', 3, error);
  expect(sink).toHaveBeenCalledExactlyOnceWith('Test', 'Saving failed', error);
});

it('bounds floods with once, change and throttle, separately for each logger', async () => {
  const { createLogger, getRecentLogLines } = await import('./logger');
  vi.useFakeTimers();
  const log = createLogger('A');

  // NaN counts as unchanged against NaN, so `change` prints twice. The three throttled calls give
  // one line at once and a summary when the window ends, its 2500 ms shown as 3s.
  for (const value of [Number.NaN, Number.NaN, 0]) {
    log.once('key', 'error', 'once');
    log.change('key', value, 'error', `now ${value}`);
    log.throttle('key', 2500, 'error', 'flood');
  }
  createLogger('B').once('key', 'error', 'other');
  vi.advanceTimersByTime(2500);

  const messages = getRecentLogLines().map((line) => line.split('] ').at(-1));
  expect(messages).toEqual(['once', 'now NaN', 'flood', 'now 0', 'other', 'flood (x3 in 3s)']);
});

it('rotates a full main.log, and has each line on disk, redacted, when the call returns', async () => {
  const folder = tempFolder();
  const fullSize = 5 * 1024 * 1024 + 1;
  writeFileSync(join(folder, 'main.log'), Buffer.alloc(fullSize));
  vi.stubEnv('KS_LOG_DIR', folder);
  vi.stubEnv('NODE_ENV', 'production');
  const { fileLogger } = await import('./fileLogger');

  fileLogger.info('below the default level');
  fileLogger.warn('Could not open', { path: '/home/ann/x' });

  expect(statSync(join(folder, 'main.log.old')).size).toBe(fullSize);
  expect(fileLogger.getLogFilePath()).toBe(join(folder, 'main.log'));
  expect(readFileSync(join(folder, 'main.log'), 'utf8')).toMatch(
    /^\[[^\]]+\] \[WARN\] Could not open \{"path":"<path>"\}\n$/,
  );
});

it('rotates a full update.log, and writes every level to it', async () => {
  const userData = tempFolder();
  const path = join(userData, 'logs', 'update.log');
  (await import('./appPaths')).setAppPaths({ appRoot: '', userData, isPackaged: true });
  const { updateFileLogger } = await import('./updateLog');

  // Rotation is checked before a write, so this line may overfill the log, and the next call moves
  // it to `update.log.1`.
  updateFileLogger.info('x'.repeat(512 * 1024));
  updateFileLogger.debug('Found', { version: '2.0.0' });

  expect(statSync(`${path}.1`).size).toBeGreaterThan(512 * 1024);
  expect(readFileSync(path, 'utf8')).toMatch(/^\[[^\]]+\] \[DEBUG\] Found \{"version":"2.0.0"\}\n$/);
});

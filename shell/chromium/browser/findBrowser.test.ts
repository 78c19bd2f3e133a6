/*
 * Tests the browser search against a throwaway folder of fake programs, with the platform and the
 * environment replaced so that the computer's own browsers play no part. Each test installs small
 * scripts, then checks both the path found and the explanation given.
 */
import { mkdirSync, mkdtempSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { delimiter, dirname, join } from 'node:path';
import { beforeEach, expect, it, vi } from 'vitest';
import { explainMissingBrowser, findBrowser } from './findBrowser';

let folder: string;

function install(name: string, script: string): string {
  const path = join(folder, name);
  mkdirSync(dirname(path), { recursive: true });
  writeFileSync(path, `#!/bin/sh\n${script}\n`, { mode: 0o755 });
  return path;
}

beforeEach(() => {
  vi.spyOn(process, 'platform', 'get').mockReturnValue('linux');
  folder = mkdtempSync(join(tmpdir(), 'browsers-'));
  // `snaps` precedes `bin`, so a snap is met first and has to be passed over.
  vi.stubEnv('PATH', [join(folder, 'snaps'), join(folder, 'bin')].join(delimiter));
  vi.stubEnv('ORVANE_BROWSER', undefined);
});

it('passes over a snap, in whichever guise it is installed', () => {
  expect(explainMissingBrowser()).toMatch(/^There is no browser/);

  mkdirSync(join(folder, 'snaps'));
  // The first guise is a link to a program called `snap`; the next is a script that starts one.
  symlinkSync(install('usr/snap', ''), join(folder, 'snaps', 'chromium'));
  install('bin/chromium-browser', 'exec /snap/bin/chromium "$@"');
  expect(findBrowser()).toBeUndefined();
  expect(explainMissingBrowser()).toMatch(/is a snap.* Install Chrome or Edge/);

  // This script also hands over to another program, but outside `/snap`, so it counts.
  const chrome = install('bin/google-chrome', 'exec /opt/google/chrome/chrome "$@"');
  install('bin/microsoft-edge', '');
  expect(findBrowser()).toBe(chrome);
});

it('takes no other browser than the one that is named, and says what is wrong with that name', () => {
  const chrome = install('bin/google-chrome', '');
  vi.stubEnv('ORVANE_BROWSER', chrome);
  expect(findBrowser()).toBe(chrome);

  for (const [name, fault] of [
    [`${chrome}x`, 'is no program'],
    [folder, 'is no program'],
    [install('bin/named', 'exec /snap/bin/chromium'), 'is a snap'],
  ] as const) {
    // Chrome is still on the `PATH` here, yet a bad name must not fall back to it.
    vi.stubEnv('ORVANE_BROWSER', name);
    expect(findBrowser()).toBeUndefined();
    expect(explainMissingBrowser()).toContain(`ORVANE_BROWSER names ${name}, which ${fault}`);
  }
});

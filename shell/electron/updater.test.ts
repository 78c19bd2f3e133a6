/*
 * Checks when a downloaded release is announced on each platform, and whether it is installed at a
 * quit. Plain event emitters stand in for the updater library and for Electron's own updater, so
 * the tests play both parts by emitting events.
 */
import { expect, it, vi } from 'vitest';
import { createUpdater } from './updater';

/** The library and the system, as they act on a Mac and on Windows. */
const { system, library } = await vi.hoisted(async () => {
  // Hoisted code runs before the file's imports, so it has to load what it needs itself.
  const { EventEmitter } = await import('node:events');
  const system = new EventEmitter();

  class Updater extends EventEmitter {
    autoInstallOnAppQuit = false;
    setFeedURL() {}
    quitAndInstall() {}
  }
  const library = { latest: new Updater() };
  const create = class extends Updater {
    constructor() {
      super();
      // The updater is made inside configure, and this is how a test gets hold of it.
      library.latest = this;
    }
  };
  return { system, library: Object.assign(library, { create }) };
});
vi.mock('electron', () => ({ autoUpdater: system }));
vi.mock('electron-updater', () => ({
  MacUpdater: library.create,
  NsisUpdater: library.create,
  AppImageUpdater: library.create,
}));

function updaterOn(platform: NodeJS.Platform) {
  const updater = createUpdater(platform);
  const heard: string[] = [];
  updater.on('update-downloaded', (version) => heard.push(version));
  updater.on('error', ({ message }) => heard.push(message));
  updater.configure('https://updates.example', console);
  return { updater, heard };
}

it('calls a release ready on a Mac only once the system has taken it, which it may refuse', () => {
  const { heard } = updaterOn('darwin');

  // The system stays silent about 2.0.0, so the error is all that is heard.
  library.latest.emit('update-downloaded', { version: '2.0.0' });
  library.latest.emit('error', new Error('Not signed'));
  expect(heard).toEqual(['Not signed']);

  library.latest.emit('update-downloaded', { version: '3.0.0' });
  // This event carries no version; 3.0.0 is remembered from the library's event just before.
  system.emit('update-downloaded');
  expect(heard).toEqual(['Not signed', '3.0.0']);
});

it('calls it ready on Windows at once, and installs it at a quit unless that leaves no time', () => {
  const { updater, heard } = updaterOn('win32');

  library.latest.emit('update-downloaded', { version: '2.0.0' });
  expect([heard, library.latest.autoInstallOnAppQuit]).toEqual([['2.0.0'], true]);

  updater.setInstallsOnQuit(false);
  expect(library.latest.autoInstallOnAppQuit).toBe(false);
});

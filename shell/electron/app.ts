/*
 * Wraps Electron's application object as the shell's own. Its events pass through an emitter, with
 * native web contents replaced by the shell's wrappers, and the methods are then added to that
 * same emitter. Creating it has effects at once: it sets the program's name, the id on Windows and
 * a command-line switch. It must therefore be created before Electron is ready, or the switch
 * comes too late for the browser.
 */
import { join, resolve } from 'node:path';
import { app, BrowserWindow, crashReporter } from 'electron';
import type { AppEvents, ShellApp } from '../app';
import { Emitter } from '../common/Emitter';
import { RELEASING_LEVELS } from '../common/memoryPressure';
import { APP_ID } from './appId';
import { contentsOf } from './windows';

export interface ElectronHostOptions {
  /** The built program's folder. */
  appPath: string;
  version: string;
  /** A run from the project's folder is a packaged run too, unless this says otherwise. */
  isDevelopment: boolean;
}

function appEvents(): Emitter<AppEvents> {
  const events = new Emitter<AppEvents>();

  app.on('activate', () => events.emit('activate'));
  app.on('window-all-closed', () => events.emit('window-all-closed'));
  app.on('before-quit', (event) => events.emit('before-quit', event));
  app.on('will-quit', () => events.emit('will-quit'));
  app.on('second-instance', (_, argv, folder) => events.emit('second-instance', argv, folder));
  // Preventing the default tells macOS's side of Electron that the program deals with the address
  // itself.
  app.on('open-url', (event, url) => {
    event.preventDefault();
    events.emit('open-url', url);
  });
  app.on('open-file', (event, path) => {
    event.preventDefault();
    events.emit('open-file', path);
  });
  app.on('web-contents-created', (_, contents) => events.emit('web-contents-created', contentsOf(contents)));
  app.on('render-process-gone', (_, contents, details) => {
    events.emit('render-process-gone', contentsOf(contents), details);
  });
  app.on('child-process-gone', (_, details) => events.emit('child-process-gone', details));
  app.on('gpu-info-update', () => events.emit('gpu-info-update'));

  return events;
}

export function createApp({ appPath, version, isDevelopment }: ElectronHostOptions): ShellApp {
  app.setName('Orvane');
  // Windows shows notifications only for the id under which the installer made the shortcut.
  if (process.platform === 'win32') app.setAppUserModelId(app.isPackaged ? APP_ID : process.execPath);
  // Otherwise a keyboard's or a headset's play button acts on a live video.
  app.commandLine.appendSwitch('disable-features', 'HardwareMediaKeyHandling');

  // A run from the project's folder with isDevelopment false counts as packaged but not as
  // installed; with isDevelopment true it is neither.
  return Object.assign(appEvents(), {
    isPackaged: app.isPackaged || !isDevelopment,
    isInstalled: app.isPackaged,
    getVersion: () => version,
    getAppPath: () => appPath,
    getBridgeScriptPath: () => join(appPath, 'bridge-electron.cjs'),
    getPath: (name) => app.getPath(name),
    setUserDataPath: (path) => app.setPath('userData', path),
    appendCommandLineSwitch: (name) => app.commandLine.appendSwitch(name),
    // The folder comes first, because the reporter takes it when it starts.
    keepCrashDumps(folder) {
      app.setPath('crashDumps', folder);
      crashReporter.start({ uploadToServer: false });
    },
    requestSingleInstanceLock: async () => app.requestSingleInstanceLock(),
    whenReady: () => app.whenReady(),
    focus: (options) => app.focus(options),
    quit: () => app.quit(),
    exit: (status) => app.exit(status),
    relaunch: (options) => app.relaunch(options),
    getAppMetrics: async () => app.getAppMetrics(),

    // A script path is resolved because the system may later start the program from another
    // folder, where a relative path such as "." would lead elsewhere.
    setAsDefaultProtocolClient(scheme) {
      // Run through the generic executable, the registration must also name our script.
      const [, script] = process.argv;
      if (process.defaultApp && script)
        app.setAsDefaultProtocolClient(scheme, process.execPath, [resolve(script)]);
      else app.setAsDefaultProtocolClient(scheme);
    },

    getGpuFeatureStatus() {
      const { video_decode, gpu_compositing, rasterization, webgl } = app.getGPUFeatureStatus();
      return { videoDecode: video_decode, gpuCompositing: gpu_compositing, rasterization, webgl };
    },

    async releaseCaches() {
      // It can be asked of any page, and reaches them all.
      const link = BrowserWindow.getAllWindows()[0]?.webContents.debugger;
      // A debugger that is already attached belongs to someone else or to a call still under way,
      // and detaching it at the end would cut that off.
      if (!link || link.isAttached()) return;

      link.attach();
      try {
        // Each command is awaited before the next is sent, so the browser ends up at the last
        // level, "moderate", and does not stay at "critical".
        for (const level of RELEASING_LEVELS) {
          await link.sendCommand('Memory.simulatePressureNotification', { level });
        }
      } finally {
        // Left attached after a failed command, the debugger would make later calls on this window
        // return without doing anything.
        link.detach();
      }
    },
  } satisfies Omit<ShellApp, 'on' | 'once'>);
}

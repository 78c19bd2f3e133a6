/*
 * Starts the main process and keeps its long-lived objects: crash reporter, updater, settings
 * store, main window and lifecycle. `startup` creates them in an order in which each step finds
 * what it needs, then registers the IPC handlers and returns the window with the updater. The
 * handlers get one dependencies object, through which they read the state kept here and add their
 * own quit steps and fatal-exit saves. The lifecycle later calls back to run those quit steps and
 * mark the session as ended. The window is handed out through a getter, since it can be destroyed
 * at any moment.
 */
import { errorFields } from '@shared/utils/errorName';
import type { Shell } from '@shell/shell';
import type { ShellWindow } from '@shell/windows';
import { noteLastQuitWasUnclean } from '../db/sqliteSafety/startupBackup';
import { AccountSetupHandler } from '../ipc/handlers/AccountSetupHandler';
import { AppHandler } from '../ipc/handlers/AppHandler';
import type { IPCRegistry } from '../ipc/IPCRegistry';
import type { IpcDependencies } from '../ipc/setup/dependencies';
import { setupIPCRegistry } from '../ipc/setupRegistry';
import { AppLifecycle } from '../lifecycle/AppLifecycle';
import { CrashReporter } from '../lifecycle/crash/CrashReporter';
import { hasInstallMarker } from '../services/account/firstRun';
import { holdsChurchData } from '../services/account/holdsChurchData';
import { releaseSeat } from '../services/account/releaseSeat';
import { sendLastChanges } from '../services/sync/controls/syncControls';
import { syncEngines } from '../services/sync/controls/syncEngines';
import { boundTeam } from '../services/sync/library/engine/teamBindings';
import type { AutoUpdateService } from '../services/updates/AutoUpdateService';
import { startAutoUpdate } from '../services/updates/startAutoUpdate';
import { getAppPaths } from '../utils/appPaths';
import { markBoot } from '../utils/bootTiming';
import { giveBackSpareRoom } from '../utils/files/spareRoom';
import { createLogger } from '../utils/logger';
import type { SettingsStore } from '../utils/store';
import type { AppPagePolicy } from '../windows/appPagePolicy';
import { createMainWindow } from '../windows/mainWindow';
import { isDevelopment, loadMainPage } from '../windows/mainWindowLoader';
import { installApplicationMenu } from '../windows/menus/applicationMenu';
import { OutputRenderQualityController } from '../windows/outputs/OutputRenderQualityController';
import { attachOutputWindowPlacement } from '../windows/outputs/outputWindowPlacement';
import { PresentationActivity } from '../windows/outputs/presentationActivity';
import { logGpuFeatureStatus, openSettingsStore } from './bootSteps';

const log = createLogger('Application');

interface ApplicationConfig {
  shell: Shell;
  registry: IPCRegistry;
  pagePolicy: AppPagePolicy;
  /** The splash still shows. */
  isLaunching(): boolean;
  onMainWindowCreated(): void;
}

/** Holds the main process's long-lived state, and owns the order of start-up. */
export class Application {
  private readonly paths = getAppPaths();
  /**
   * Begins the session early in `startup` and ends it as the last act of `endSession`.
   */
  private readonly crashReporter: CrashReporter;
  private readonly presentationActivity: PresentationActivity;
  private readonly outputRenderQuality: OutputRenderQualityController;
  /**
   * Filled through `onQuit`, which puts a new step at the front, so the list is already in running
   * order.
   */
  private readonly quitSteps: { name: string; cleanUp(): void }[] = [];
  /**
   * Handlers receive just the signal, so they can watch for the end of the session but not bring
   * it about.
   */
  private readonly sessionEnd = new AbortController();
  /**
   * Run in the order of registration, unlike the quit steps.
   */
  private readonly fatalExitSaves: (() => void)[] = [];
  /**
   * Stays null when the store cannot be opened, and the window and handlers are then made with
   * null.
   */
  private store: SettingsStore | null = null;
  private updater: AutoUpdateService | null = null;
  /**
   * May still hold a destroyed window, so read it through `getMainWindow`.
   */
  private mainWindow: ShellWindow | null = null;
  private lifecycle: AppLifecycle | null = null;

  constructor(private readonly config: ApplicationConfig) {
    this.crashReporter = new CrashReporter(this.paths.userData, config.shell.app.getVersion());
    this.presentationActivity = new PresentationActivity(config.shell.power);
    this.outputRenderQuality = new OutputRenderQualityController(config.shell);
  }

  /** Rejects only when the program cannot open at all, or is ended meanwhile. Any other failure costs its own feature. */
  async startup(onProgress: (percent: number, message: string) => void) {
    const { shell, registry } = this.config;

    // Both must be known before any database opens.
    const wasInUseAtLaunch = hasInstallMarker(this.paths.userData) || holdsChurchData(this.paths.userData);
    // Pairs with `markSessionEnd`: a run that never gets that far is what the next launch finds
    // here.
    const { detected } = this.crashReporter.checkAndStartSession();
    noteLastQuitWasUnclean(detected);
    if (detected) log.warn('Crash detected - previous session did not exit cleanly');

    this.updater = startAutoUpdate(shell, this.paths.userData, {
      isLaunching: this.config.isLaunching,
      // The lifecycle is created further down, so it is looked up at the moment of the call. A
      // request that comes before then does nothing.
      quit: (install) => this.lifecycle?.requestQuit('update', install),
    });
    markBoot('updaterStarted');
    if (this.updater) onProgress(8, 'Checking for updates…');

    // Must come before the window, which is created with the store.
    this.store = openSettingsStore(this.paths.userData);
    if (!this.store) log.warn('Store not available, using default settings');
    // The window does not exist yet, so the menu gets a function that finds it later.
    installApplicationMenu(shell, () => this.getMainWindow());
    const mainWindow = this.createMainWindow();
    // From the same turn on that began the session: whatever ends the program from here on ends that too.
    this.lifecycle = this.createLifecycle(mainWindow);

    const deps = this.createIpcDependencies();
    // These two handlers are registered here because they need `wasInUseAtLaunch`, which the
    // shared dependencies do not carry.
    registry.register(new AppHandler(deps, wasInUseAtLaunch));
    registry.register(
      new AccountSetupHandler({
        userDataPath: this.paths.userData,
        version: deps.shell.app.getVersion(),
        wasInUseAtLaunch,
        // Read anew at each call, because the library engine may not be there yet when the handler
        // is made.
        readSyncedTeam: () => syncEngines.library && boundTeam(syncEngines.library.state),
      }),
    );
    // The window can be closed during this wait, which is why it is checked again before the
    // method returns.
    await setupIPCRegistry(registry, deps, onProgress);
    // A failure here is logged and start-up goes on, so the window still opens.
    try {
      registry.initialize();
    } catch (error) {
      log.error('Failed to initialize IPC Registry:', errorFields(error));
    }
    markBoot('ipcReady');
    onProgress(46, 'Almost ready…');

    // Rejecting here keeps the caller from going on with a window that no longer exists.
    if (mainWindow.isDestroyed()) throw new Error('The main window is gone');
    onProgress(50, 'Opening Orvane…');

    logGpuFeatureStatus(shell.app);
    markBoot('startupDone');

    return { mainWindow, updater: this.updater };
  }

  getMainWindow(): ShellWindow | null {
    // With no window yet, `?.` yields undefined, so the second branch answers the null that the
    // field holds.
    return this.mainWindow?.isDestroyed() ? null : this.mainWindow;
  }

  /** Null until there is a session to end. */
  getAppLifecycle(): AppLifecycle | null {
    return this.lifecycle;
  }

  isPresenting(): boolean {
    return this.presentationActivity.isPresenting();
  }

  /** The last work of an orderly quit. */
  private endSession(): void {
    // Aborted before the steps run, so a step that looks at the signal already finds the session
    // over.
    this.sessionEnd.abort();
    for (const { name, cleanUp } of this.quitSteps) {
      // Caught step by step: one that throws must not keep the later ones, or the session mark
      // below, from their turn.
      try {
        cleanUp();
      } catch (error) {
        log.warn('A quit step failed; the quit goes on', { step: name, ...errorFields(error) });
      }
    }

    // Last, so that a process that dies in one of the steps above still counts as crashed.
    this.crashReporter.markSessionEnd();
  }

  /**
   * Runs the saves alone, without the quit steps or the session mark, so by itself it does not
   * make the run count as cleanly ended.
   */
  saveBeforeFatalExit(): void {
    for (const save of this.fatalExitSaves) save();
  }

  /**
   * Call it after the store and updater are set: both are copied as they stand now. The window and
   * the state of the show sit behind functions and are answered fresh each time.
   */
  private createIpcDependencies(): IpcDependencies {
    return {
      shell: this.config.shell,
      paths: this.paths,
      pagePolicy: this.config.pagePolicy,
      store: this.store,
      crashReporter: this.crashReporter,
      updater: this.updater,
      outputRenderQuality: this.outputRenderQuality,
      sessionEnd: this.sessionEnd.signal,
      getMainWindow: () => this.getMainWindow(),
      loadMainPage: () => this.loadMainPage(),
      isPresenting: () => this.isPresenting(),
      isShowUnderWay: () => this.presentationActivity.isShowUnderWay(),
      noteShow: (show) => {
        const hasChanged = this.presentationActivity.noteShow(show);
        // The menu is rebuilt only when the state really changed, not at every repeated report.
        if (!hasChanged) return;
        installApplicationMenu(this.config.shell, () => this.getMainWindow(), {
          isShowUnderWay: show !== null,
        });
      },
      // Steps registered as A, B, C run as C, B, A, so something set up later, which may rely on
      // earlier parts, is taken down before them.
      onQuit: (name, cleanUp) => this.quitSteps.unshift({ name, cleanUp }),
      onFatalExit: (save) => this.fatalExitSaves.push(save),
    };
  }

  private createMainWindow(): ShellWindow {
    const { shell, pagePolicy, onMainWindowCreated } = this.config;
    const window = createMainWindow(shell, this.store, pagePolicy);
    this.mainWindow = window;
    // Called after the field is set, so a callback that asks for the main window already finds
    // this one.
    onMainWindowCreated();

    window.webContents.once('did-finish-load', () => markBoot('windowLoaded'));
    // Shares the very objects that the handlers get, so placement and handlers see the same state
    // of the outputs.
    attachOutputWindowPlacement(window, {
      shell,
      pagePolicy,
      platform: process.platform,
      presentationActivity: this.presentationActivity,
      outputRenderQuality: this.outputRenderQuality,
    });
    return window;
  }

  private loadMainPage(): void {
    // A call that comes after the window has gone does nothing.
    const window = this.getMainWindow();
    if (window) void loadMainPage(window, this.config.pagePolicy);
  }

  private createLifecycle(mainWindow: ShellWindow): AppLifecycle {
    const { shell, registry } = this.config;

    return new AppLifecycle({
      shell,
      registry,
      mainWindow,
      isDevelopment: isDevelopment(shell.app),
      // An id without a window becomes an empty list, which `flatMap` drops. With ids 3, 4 and 5,
      // where 4 is unknown and 5 destroyed, only window 3 is returned.
      getOutputWindows: () =>
        this.presentationActivity
          .openOutputWindowIds()
          .flatMap((id) => shell.windows.fromId(id) ?? [])
          .filter((window) => !window.isDestroyed()),
      isLaunching: this.config.isLaunching,
      makeRoom: () => giveBackSpareRoom(getAppPaths().userData, 'quit'),
      sendLastChanges: () => {
        // The show ends with the program, and what its service has got meanwhile is still to go up.
        this.presentationActivity.noteShow(null);
        return sendLastChanges();
      },
      releaseSeat,
      cleanUp: () => this.endSession(),
      leaveUpdateForLater: () => this.updater?.leaveForLater(),
    });
  }
}

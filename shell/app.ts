import type { CancellableEvent, Emits } from './events';
import type { PageGoneDetails, ShellWebContents } from './windows';

export type PathName = 'home' | 'appData' | 'userData' | 'temp' | 'documents' | 'downloads';

interface ChildProcessGoneDetails extends PageGoneDetails {
  type: string;
  name?: string;
}

export interface ProcessMetric {
  pid: number;
  type: string;
  /** In kilobytes. */
  memory?: { workingSetSize: number; peakWorkingSetSize: number };
  cpu?: { percentCPUUsage: number };
}

export interface GpuFeatureStatus {
  videoDecode: string;
  gpuCompositing: string;
  rasterization: string;
  webgl: string;
}

export interface AppEvents {
  activate: [];
  'window-all-closed': [];
  'before-quit': [event: CancellableEvent];
  'will-quit': [];
  'second-instance': [argv: string[], workingDirectory: string];
  'open-url': [url: string];
  'open-file': [path: string];
  'web-contents-created': [contents: ShellWebContents];
  'render-process-gone': [contents: ShellWebContents, details: PageGoneDetails];
  'child-process-gone': [details: ChildProcessGoneDetails];
  'gpu-info-update': [];
}

/** Why `whenReady` failed, in words that tell people how to mend it. */
export class UnusableHostError extends Error {
  override name = 'UnusableHostError';
}

export interface ShellApp extends Emits<AppEvents> {
  readonly isPackaged: boolean;
  /** By an installer, and not run from the project's folder. */
  readonly isInstalled: boolean;
  getVersion(): string;
  /** The built program's folder: the entry script, the bridge script, `renderer-dist/` and `data/`. */
  getAppPath(): string;
  getBridgeScriptPath(): string;
  getPath(name: PathName): string;
  setUserDataPath(path: string): void;
  appendCommandLineSwitch(name: string): void;
  /** Has every process of the program leave a dump in this folder when it crashes. None goes anywhere by itself. */
  keepCrashDumps(folder: string): void;

  /** The lock belongs to the data folder. On false, the running instance has been given our command line. */
  requestSingleInstanceLock(): Promise<boolean>;
  setAsDefaultProtocolClient(scheme: string): void;
  /** Call it once the data folder is final: the web profile lives there. */
  whenReady(): Promise<void>;

  /** Brings the program to the front; `steal` takes the focus from the active program on macOS. */
  focus(options?: { steal: boolean }): void;
  /** Emits `before-quit`, closes every window, emits `will-quit` and ends. Either of the first two can cancel. */
  quit(): void;
  /** Ends at once, with no events. */
  exit(status: number): void;
  /** Starts the program again, with these arguments after the executable, once this process has ended. */
  relaunch(options: { args: string[] }): void;

  getAppMetrics(): Promise<ProcessMetric[]>;
  getGpuFeatureStatus(): GpuFeatureStatus;
  /** Has all pages give back what they can make again, such as decoded pictures. The screens keep what they show. */
  releaseCaches(): Promise<void>;
}

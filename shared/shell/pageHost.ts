/** Called with an event record of the host's, then the arguments of the push. */
export type PushListener = (event: unknown, ...args: unknown[]) => void;

/** The page's end of the messaging with the main process. */
export interface PageMessaging {
  invoke(channel: string, ...args: unknown[]): Promise<unknown>;
  send(channel: string, ...args: unknown[]): void;
  on(channel: string, listener: PushListener): void;
  removeListener(channel: string, listener: PushListener): void;
}

/** What the desktop shell gives the bridge script, before any of the page's own code runs. */
export interface PageHost {
  readonly messaging: PageMessaging;
  /** The operating system, as Node names it. */
  readonly platform: string;
  /** The window has the desktop's own frame, with its buttons, whatever it asked for. */
  readonly hasWindowFrame: boolean;
  /** What the main process gave this window's `webPreferences.bridgeData`. */
  readonly bridgeData: string | undefined;
  /** Reads one of the main process's `KS_TRACE_*` variables. */
  getTraceFlag(name: string): string | undefined;
  /** The absolute path of a dropped or picked file. Throws, or answers the empty text, for any other file. */
  getPathForFile(file: File): string;
  /** Publishes a namespace in the page's global scope. */
  expose(name: string, namespace: object): void;
}

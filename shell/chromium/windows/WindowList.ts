/*
 * Keeps the open windows in a table by id and passes their arrival, and the death of their pages,
 * on to the app's events. Windows asked for through create and popups reported through the shared
 * context both enter by #add, so both get the same listeners. A closed window leaves the table,
 * and the callback from the constructor runs once none is left.
 */
import type { AppEvents } from '../../app';
import type { Emitter } from '../../common/Emitter';
import type { ShellWebContents, ShellWindows, WindowOptions } from '../../windows';
import { ChromiumWindow, type WindowContext } from './ChromiumWindow';

/** The program's open windows, oldest first. */
export class WindowList implements ShellWindows {
  readonly context: WindowContext;
  readonly #appEvents: Emitter<AppEvents>;
  readonly #onEmpty: () => void;
  readonly #windows = new Map<number, ChromiumWindow>();

  constructor(context: Omit<WindowContext, 'onPopup'>, appEvents: Emitter<AppEvents>, onEmpty: () => void) {
    this.context = { ...context, onPopup: (window) => this.#add(window) };
    this.#appEvents = appEvents;
    this.#onEmpty = onEmpty;
  }

  create(options: WindowOptions): ChromiumWindow {
    const window = new ChromiumWindow(options, this.context);
    this.#add(window);
    return window;
  }

  getAll(): ChromiumWindow[] {
    return [...this.#windows.values()];
  }

  fromId(id: number): ChromiumWindow | null {
    return this.#windows.get(id) ?? null;
  }

  fromWebContents(contents: ShellWebContents): ChromiumWindow | null {
    // Works because a window and its web contents carry the same id; the table is keyed by the
    // window's.
    return this.fromId(contents.id);
  }

  /** The browser gives the program's own pages what they need, and others nothing unasked. */
  setPermissionHandler(): void {}

  #add(window: ChromiumWindow): void {
    const { webContents } = window;
    this.#windows.set(window.id, window);

    webContents.on('render-process-gone', (details) => {
      this.#appEvents.emit('render-process-gone', webContents, details);
    });
    window.once('closed', () => {
      this.#windows.delete(window.id);
      // Counted a turn later, so that a window opened by another 'closed' listener still keeps
      // onEmpty from running.
      setImmediate(() => this.#windows.size === 0 && this.#onEmpty());
    });

    // Emitted after the window is in the table, so that a listener can already find it.
    this.#appEvents.emit('web-contents-created', webContents);
  }
}

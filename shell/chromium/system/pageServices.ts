import { Emitter } from '../../common/Emitter';
import type { Unsubscribe } from '../../events';
import type { PowerEvents, ShellPower, ShellTheme, ThemeEvents } from '../../system';
import { unawaited } from '../browser/DevToolsConnection';
import type { WindowList } from '../windows/WindowList';
import { watchForWakes } from './watchForWakes';

const FIRST_THEME_INTERVAL_MS = 50;
const THEME_INTERVAL_MS = 2000;
const WAKE_LOCK_INTERVAL_MS = 20_000;

const PREFERS_DARK = `matchMedia('(prefers-color-scheme: dark)').matches`;
const WAKE_LOCK = `globalThis[Symbol.for('orvane.wakeLock')]`;
const HOLD_WAKE_LOCK = `if (${WAKE_LOCK}?.released !== false) {
  navigator.wakeLock?.request().then((lock) => { ${WAKE_LOCK} = lock; }, () => {});
}`;

interface Pages {
  getAll(): readonly { webContents: { evaluate(expression: string): Promise<unknown> } }[];
}

/** The browser tells only pages of the system's colours, so the oldest window's page is asked. */
export class PageTheme extends Emitter<ThemeEvents> implements ShellTheme {
  #isDark: boolean | null = null;

  constructor(windows: Pages) {
    super();
    this.#askLater(windows);
  }

  shouldUseDarkColors(): boolean {
    return this.#isDark ?? true;
  }

  /** Often at first, so that the workspace does not open in the wrong colours. */
  #askLater(windows: Pages): void {
    const delayMs = this.#isDark === null ? FIRST_THEME_INTERVAL_MS : THEME_INTERVAL_MS;
    setTimeout(async () => {
      await this.#ask(windows);
      this.#askLater(windows);
    }, delayMs).unref();
  }

  async #ask(windows: Pages): Promise<void> {
    const [window] = windows.getAll();
    const isDark = await window?.webContents.evaluate(PREFERS_DARK).catch(() => null);
    if (typeof isDark !== 'boolean') return;

    const wasDark = this.shouldUseDarkColors();
    this.#isDark = isDark;
    if (isDark !== wasDark) this.emit('updated');
  }
}

/** Keeps the displays awake through the pages' wake locks, which the browser drops when a window is hidden. */
export class PagePower extends Emitter<PowerEvents> implements ShellPower {
  readonly #windows: WindowList;

  constructor(windows: WindowList) {
    super();
    this.#windows = windows;
    watchForWakes(() => this.emit('resume'));
  }

  preventDisplaySleep(): Unsubscribe {
    const timer = setInterval(() => this.#inEveryPage(HOLD_WAKE_LOCK), WAKE_LOCK_INTERVAL_MS).unref();

    return () => {
      clearInterval(timer);
      this.#inEveryPage(`${WAKE_LOCK}?.release()`);
    };
  }

  #inEveryPage(expression: string): void {
    for (const window of this.#windows.getAll()) unawaited(window.webContents.evaluate(expression));
  }
}

import { Emitter } from '../../common/Emitter';
import type { Unsubscribe } from '../../events';
import type { PowerEvents, ShellPower, ShellTheme, ThemeEvents } from '../../system';
import { unawaited } from '../browser/DevToolsConnection';
import type { WindowList } from '../windows/WindowList';
import { watchForWakes } from './watchForWakes';

const THEME_INTERVAL_MS = 2000;
const WAKE_LOCK_INTERVAL_MS = 20_000;

const PREFERS_DARK = `matchMedia('(prefers-color-scheme: dark)').matches`;
const WAKE_LOCK = `globalThis[Symbol.for('orvane.wakeLock')]`;
const HOLD_WAKE_LOCK = `if (${WAKE_LOCK}?.released !== false) {
  navigator.wakeLock?.request().then((lock) => { ${WAKE_LOCK} = lock; }, () => {});
}`;

/** The browser tells only pages of the system's colours, so the oldest window's page is asked. */
export class PageTheme extends Emitter<ThemeEvents> implements ShellTheme {
  #isDark = true;
  #isAsking = false;

  constructor(windows: WindowList) {
    super();
    setInterval(() => void this.#ask(windows), THEME_INTERVAL_MS).unref();
  }

  shouldUseDarkColors(): boolean {
    return this.#isDark;
  }

  async #ask(windows: WindowList): Promise<void> {
    const [window] = windows.getAll();
    if (!window || this.#isAsking) return;

    this.#isAsking = true;
    const isDark = await window.webContents.evaluate(PREFERS_DARK).catch(() => null);
    this.#isAsking = false;
    if (typeof isDark !== 'boolean' || isDark === this.#isDark) return;

    this.#isDark = isDark;
    this.emit('updated');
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

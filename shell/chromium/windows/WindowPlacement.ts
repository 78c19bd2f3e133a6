import { setTimeout as delay } from 'node:timers/promises';
import { isDeepStrictEqual } from 'node:util';
import type { Emitter } from '../../common/Emitter';
import type { ShellDisplays } from '../../displays';
import type { Rectangle, WindowEvents, WindowOptions } from '../../windows';
import type { PageTarget } from '../browser/Browser';
import { unawaited } from '../browser/DevToolsConnection';
import { type Placement, WindowFrame } from './WindowFrame';

/** The browser sends no event when the user moves a window, so it is asked: often only while things change. */
const WATCH_INTERVAL_MS = 300;
const STILL_WATCH_INTERVAL_MS = 5000;
const STILL_AFTER_MS = 3000;

/** The window manager acts on a raise some time after the browser has answered it. */
const RAISE_SETTLE_MS = 250;
const RAISE_MAX_WAIT_MS = 3000;

/** Raises happen in the order they were asked for, across windows, so that the last one keeps the focus. */
let lastRaise: Promise<unknown> = Promise.resolve();

function initialBounds(options: WindowOptions, workArea: Rectangle): Rectangle {
  // A window that is left to place itself must not reach onto the projector beside a small screen.
  const limit = options.x === undefined && !options.captureOnly ? workArea : undefined;
  const width = Math.min(options.width ?? 800, limit?.width ?? Number.POSITIVE_INFINITY);
  const height = Math.min(options.height ?? 600, limit?.height ?? Number.POSITIVE_INFINITY);
  const x = options.x ?? workArea.x + Math.max(0, Math.round((workArea.width - width) / 2));
  const y = options.y ?? workArea.y + Math.max(0, Math.round((workArea.height - height) / 2));
  return { x, y, width, height };
}

/** Where a window is and in what state, kept in step with the browser in both directions. */
export class WindowPlacement {
  bounds: Rectangle;
  normalBounds: Rectangle;
  isVisible: boolean;
  isMinimized = false;
  isMaximized = false;
  isFocused = false;
  #isThrottled: boolean;
  readonly #options: WindowOptions;
  readonly #displays: ShellDisplays;
  readonly #events: Emitter<WindowEvents>;
  readonly #attached = Promise.withResolvers<{ target: PageTarget; frame: WindowFrame }>();
  #queue: Promise<unknown> = Promise.resolve();
  #changes = 0;
  #changedAt = Number.NEGATIVE_INFINITY;
  #staysOnScreenUntilShown = false;
  #watchTimer: NodeJS.Timeout | undefined;
  #isStopped = false;
  #isReadingFocus = false;

  constructor(options: WindowOptions, displays: ShellDisplays, events: Emitter<WindowEvents>) {
    this.#options = options;
    this.#displays = displays;
    this.#events = events;
    this.bounds = initialBounds(options, displays.getPrimaryDisplay().workArea);
    this.normalBounds = this.bounds;
    this.isVisible = options.show !== false && !options.captureOnly;
    this.#isThrottled = options.webPreferences?.backgroundThrottling !== false;
  }

  attach(target: PageTarget, { isPopup }: { isPopup: boolean }): void {
    // A page's own window is on its display already; hiding it until it is shown would only make it flicker.
    this.#staysOnScreenUntilShown = isPopup;
    this.#attached.resolve({ target, frame: new WindowFrame(target, this.#options, this.#displays) });
    if (!isPopup || this.#options.width !== undefined) this.#apply();
    target.session.on('Page.frameResized', () => this.#watchClosely());
    this.#watchClosely();
  }

  stop(): void {
    this.#isStopped = true;
    clearTimeout(this.#watchTimer);
  }

  setBounds(bounds: Rectangle): void {
    this.normalBounds = bounds;
    this.#apply();
    this.#noteMaximized(false);
    this.#noteBounds(bounds);
  }

  setVisible(isVisible: boolean): void {
    this.isVisible = isVisible;
    this.#staysOnScreenUntilShown = false;
    this.#apply();
  }

  setThrottled(isThrottled: boolean): void {
    this.#isThrottled = isThrottled;
    this.#apply();
  }

  setMinimized(isMinimized: boolean): void {
    this.isMinimized = isMinimized;
    this.#apply();
  }

  setMaximized(isMaximized: boolean): void {
    this.#apply();
    this.#noteMaximized(isMaximized);
  }

  bringToFront(): void {
    const previous = lastRaise;
    this.#enqueue(async (_, { browser, session }) => {
      if (!browser.isHeadless) await previous;
      await session.send('Page.bringToFront');
    });

    const unheld = { ref: false };
    lastRaise = Promise.race([this.#queue, delay(RAISE_MAX_WAIT_MS, null, unheld)]).then(() =>
      delay(RAISE_SETTLE_MS, null, unheld),
    );
  }

  #enqueue(step: (frame: WindowFrame, target: PageTarget) => Promise<unknown>): void {
    this.#queue = this.#queue
      .then(() => this.#attached.promise)
      .then(({ frame, target }) => unlessClosed(step(frame, target)));
  }

  /** Changes made together reach the browser as one. */
  #apply(): void {
    const change = ++this.#changes;
    this.#enqueue(async (frame, { browser, session }) => {
      if (change !== this.#changes) return;

      // A page must be able to get ready, animation frames and all, before its window is shown.
      const enabled = !this.isVisible || !this.#isThrottled;
      unawaited(session.send('Emulation.setFocusEmulationEnabled', { enabled }));
      await frame.apply({ normalBounds: this.normalBounds, state: this.#wantedState(browser.isHeadless) });
    });
  }

  /** Minimising is the nearest a browser window comes to hiding. A headless one has nobody to hide from. */
  #wantedState(isHeadless: boolean): Placement['state'] {
    const mustHide = !this.isVisible && !this.#staysOnScreenUntilShown && !isHeadless;
    if (this.isMinimized || mustHide) return 'minimized';
    return this.isMaximized ? 'maximized' : 'normal';
  }

  #isStill(): boolean {
    return performance.now() - this.#changedAt > STILL_AFTER_MS;
  }

  #watchClosely(): void {
    const wasStill = this.#isStill();
    this.#changedAt = performance.now();
    if (wasStill) this.#watchLater();
  }

  #watchLater(): void {
    clearTimeout(this.#watchTimer);
    if (this.#isStopped) return;

    const intervalMs = this.#isStill() ? STILL_WATCH_INTERVAL_MS : WATCH_INTERVAL_MS;
    this.#watchTimer = setTimeout(() => {
      const change = this.#changes;
      this.#enqueue(async (frame, target) => {
        this.#watchLater();
        unawaited(this.#readFocus(target));
        const seen = await frame.read();
        // Listeners run in a turn of their own, so that an error of theirs is not taken for the browser's.
        setImmediate(() => change === this.#changes && !this.#isStopped && this.#noteSeen(seen));
      });
    }, intervalMs);
  }

  async #readFocus({ session }: PageTarget): Promise<void> {
    if (this.#isReadingFocus) return;
    this.#isReadingFocus = true;
    try {
      const { result } = await session.send('Runtime.evaluate', { expression: 'document.hasFocus()' });
      this.isFocused = this.isVisible && result.value === true;
    } finally {
      this.#isReadingFocus = false;
    }
  }

  #noteSeen({ bounds, state }: Awaited<ReturnType<WindowFrame['read']>>): void {
    if (!this.isVisible) return;
    this.isMinimized = state === 'minimized';
    if (this.isMinimized) return;

    if (state === 'normal') this.normalBounds = bounds;
    this.#noteMaximized(state === 'maximized');
    this.#noteBounds(bounds);
  }

  #noteMaximized(isMaximized: boolean): void {
    if (isMaximized === this.isMaximized) return;
    this.isMaximized = isMaximized;
    this.#events.emit(isMaximized ? 'maximize' : 'unmaximize');
  }

  #noteBounds(bounds: Rectangle): void {
    const before = this.bounds;
    this.bounds = bounds;
    if (!isDeepStrictEqual(bounds, before)) this.#changedAt = performance.now();
    if (bounds.x !== before.x || bounds.y !== before.y) this.#events.emit('move');
    if (bounds.width !== before.width || bounds.height !== before.height) this.#events.emit('resize');
  }
}

/** A window can close between any two commands, and one that cannot be placed is seen at the next reading. */
function unlessClosed(step: Promise<unknown>): Promise<unknown> {
  return step.catch(() => {});
}

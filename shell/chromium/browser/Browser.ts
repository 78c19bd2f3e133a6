import { type ChildProcess, spawn } from 'node:child_process';
import { randomUUID } from 'node:crypto';
import { writeFile } from 'node:fs/promises';
import { Readable, Writable } from 'node:stream';
import { setTimeout as delay } from 'node:timers/promises';
import type { Protocol } from 'devtools-protocol';
import { UnusableHostError } from '../../app';
import { Emitter } from '../../common/Emitter';
import { LOW_PRIORITY, lowerPriority } from '../../common/lowerPriority';
import type { PageGoneDetails, Rectangle } from '../../windows';
import { BLANK_PAGE_URL, PAGE_ORIGIN } from '../server/addresses';
import { type LoopbackServer, SECRET_COOKIE } from '../server/loopbackServer';
import { DevToolsConnection, type Session, TargetClosedError, unawaited } from './DevToolsConnection';
import { explainMissingBrowser, findBrowser } from './findBrowser';
import { OLDEST_CHROMIUM } from './oldestChromium';
import { profileSwitches, shellSwitches } from './switches';

const LAUNCH_ATTEMPTS = 10;
const LAUNCH_RETRY_MS = 500;
const OPEN_TIMEOUT_MS = 60_000;
const LOAD_POLL_MS = 10;
/** A slow computer's browser can take seconds to write its profile, and a kill would cost the operator's last choices. */
const CLOSE_TIMEOUT_MS = 20_000;

const PERMISSIONS: Protocol.Browser.PermissionType[] = [
  'audioCapture',
  'clipboardReadWrite',
  'clipboardSanitizedWrite',
  'localFonts',
  'midi',
  'midiSysex',
  'wakeLockScreen',
  'windowManagement',
];

interface TargetEvents {
  popup: [target: PageTarget];
  crashed: [details: PageGoneDetails];
  closed: [];
}

/** One window's page. It arrives paused, so that it can be prepared before any of its code runs. */
export interface PageTarget {
  id: string;
  browser: Browser;
  session: Session;
  events: Emitter<TargetEvents>;
}

export interface BrowserOptions {
  profilePath: string;
  server: LoopbackServer;
  switches: string[];
  /** For the browser and every process that it starts. */
  isLowPriority?: boolean;
}

/** A browser process of our own. It ends by itself when its pipe closes, so it never outlives this process. */
export class Browser {
  readonly session: Session;
  readonly exited: Promise<void>;
  readonly isHeadless: boolean;
  readonly #executable: string;
  readonly #options: BrowserOptions;
  readonly #process: ChildProcess;
  readonly #connection: DevToolsConnection;
  readonly #targets = new Map<string, PageTarget>();
  readonly #awaitedByUrl = new Map<string, (target: PageTarget) => void>();

  static async launch(options: BrowserOptions): Promise<Browser> {
    const executable = findBrowser();
    if (!executable) throw new UnusableHostError(explainMissingBrowser());

    // After a crash the last run's browser holds the profile for a moment, and a new one ends at once.
    for (let attempt = 1; attempt <= LAUNCH_ATTEMPTS; attempt++) {
      const browser = new Browser(executable, options);
      try {
        await browser.#prepare();
        return browser;
      } catch (error) {
        if (!(error instanceof TargetClosedError)) throw error;
        await delay(LAUNCH_RETRY_MS);
      }
    }

    throw new UnusableHostError(
      `${executable} ended before it could open a window. Restart the computer. If that does not help, update that browser or name another one in ORVANE_BROWSER.`,
    );
  }

  private constructor(executable: string, options: BrowserOptions) {
    this.#executable = executable;
    this.#options = options;
    this.isHeadless = options.switches.includes('--headless');

    const switches = [
      ...profileSwitches(options.profilePath),
      ...shellSwitches(options.server.port),
      ...options.switches,
    ];
    // Detached, so that an interrupt from the terminal reaches only us and the page still gets to save.
    this.#process = spawn(executable, switches, {
      stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'],
      detached: process.platform !== 'win32',
    });
    if (options.isLowPriority && this.#process.pid) lowerPriorityOfDetached(this.#process.pid);

    this.exited = new Promise((resolve) => {
      this.#process.once('exit', () => resolve()).once('error', () => resolve());
    });

    const [, , , output, input] = this.#process.stdio;
    if (!(output instanceof Writable && input instanceof Readable))
      throw new Error('The browser has no pipe');
    this.#connection = new DevToolsConnection(output, input);
    this.session = this.#connection.browser;

    // A turn later, so that the browser's death isn't first taken for the operator closing the window.
    void this.exited.then(() =>
      setImmediate(() => {
        for (const target of this.#targets.values()) target.events.emit('closed');
      }),
    );
  }

  /** Opens a window without the browser's own controls, on an empty page. */
  async openWindow(bounds: Rectangle): Promise<PageTarget> {
    // Each time, because the browser forgets it with its last window.
    const cookie = {
      name: SECRET_COOKIE,
      value: this.#options.server.secret,
      url: PAGE_ORIGIN,
      httpOnly: true,
    };
    await this.session.send('Storage.setCookies', { cookies: [{ ...cookie, sameSite: 'Strict' }] });

    const url = `${BLANK_PAGE_URL}?${randomUUID()}`;
    const opened = Promise.withResolvers<PageTarget>();
    this.#awaitedByUrl.set(url, opened.resolve);
    const timer = setTimeout(() => opened.reject(new Error('The browser opened no window')), OPEN_TIMEOUT_MS);

    if (this.isHeadless) {
      const { x: left, y: top, width, height } = bounds;
      this.session
        .send('Target.createTarget', { url, newWindow: true, left, top, width, height })
        .catch(opened.reject);
    } else {
      // The protocol only opens windows with tabs. A second process hands this request to the first and ends.
      const switches = [...profileSwitches(this.#options.profilePath), `--app=${url}`];
      spawn(this.#executable, switches, { stdio: 'ignore' }).once('error', opened.reject);
    }

    try {
      const target = await opened.promise;
      resume(target);
      // A navigation begun before this first one has ended can be lost to it.
      await untilLoaded(target, url);
      return target;
    } finally {
      clearTimeout(timer);
      this.#awaitedByUrl.delete(url);
    }
  }

  /** Lets the browser write the profile (local storage above all) before it ends. */
  async close(): Promise<void> {
    unawaited(this.session.send('Browser.close'));
    const timer = setTimeout(() => {
      process.emitWarning('The browser did not end in time and was killed');
      this.#process.kill('SIGKILL');
    }, CLOSE_TIMEOUT_MS);
    await this.exited;
    clearTimeout(timer);
  }

  async #prepare(): Promise<void> {
    const { session } = this;
    session.on('Target.attachedToTarget', (event) => this.#attach(event));
    session.on('Target.detachedFromTarget', (event) => this.#detach(event));
    session.on('Target.targetCrashed', ({ targetId, status, errorCode }) => {
      this.#targets.get(targetId)?.events.emit('crashed', { reason: status, exitCode: errorCode });
    });

    const filter = [{ type: 'page' }];
    const version = session.send('Browser.getVersion');
    const prepared = Promise.all([
      session.send('Browser.grantPermissions', { origin: PAGE_ORIGIN, permissions: PERMISSIONS }),
      session.send('Target.setDiscoverTargets', { discover: true, filter }),
      session.send('Target.setAutoAttach', {
        autoAttach: true,
        flatten: true,
        waitForDebuggerOnStart: true,
        filter,
      }),
    ]);
    // An old browser may refuse one of these, which says less than its version.
    unawaited(prepared);
    this.#requireVersion((await version).product);
    await prepared;
  }

  /** `product` is a name with a version, such as "Chrome/156.0.8078.159". */
  #requireVersion(product: string): void {
    const version = Number(/\/(\d+)/.exec(product)?.[1]);
    if (version >= OLDEST_CHROMIUM) return;
    throw new UnusableHostError(
      `${this.#executable} is too old: it is version ${version}, and Orvane needs ${OLDEST_CHROMIUM} or later. Update it, or name another browser in ORVANE_BROWSER.`,
    );
  }

  #attach({ sessionId, targetInfo }: Protocol.Target.AttachedToTargetEvent): void {
    const target: PageTarget = {
      id: targetInfo.targetId,
      browser: this,
      session: this.#connection.openSession(sessionId),
      events: new Emitter(),
    };
    this.#targets.set(target.id, target);

    const claim = this.#awaitedByUrl.get(targetInfo.url);
    const opener = this.#targets.get(targetInfo.openerId ?? '');
    if (claim) claim(target);
    else if (opener?.events.hasListeners('popup')) opener.events.emit('popup', target);
    else if (targetInfo.url.startsWith('devtools:')) resume(target);
    else discard(target);
  }

  #detach({ sessionId, targetId = '' }: Protocol.Target.DetachedFromTargetEvent): void {
    const target = this.#targets.get(targetId);
    this.#targets.delete(targetId);
    this.#connection.closeSession(sessionId);
    target?.events.emit('closed');
  }
}

function lowerPriorityOfDetached(pid: number): void {
  lowerPriority(pid);

  // Linux shares the processor among detached groups first, and a process's priority counts only within its own.
  if (process.platform === 'linux') writeFile(`/proc/${pid}/autogroup`, String(LOW_PRIORITY)).catch(() => {});
}

async function untilLoaded({ session }: PageTarget, url: string): Promise<void> {
  const expression = `location.href === '${url}' && document.readyState === 'complete'`;
  const deadline = Date.now() + OPEN_TIMEOUT_MS;

  while (Date.now() < deadline) {
    try {
      if ((await session.send('Runtime.evaluate', { expression })).result.value) return;
    } catch (error) {
      if (error instanceof TargetClosedError) throw error;
    }
    await delay(LOAD_POLL_MS);
  }

  throw new Error('The browser cannot reach the page server');
}

export function resume(target: PageTarget): void {
  unawaited(target.session.send('Runtime.runIfWaitingForDebugger'));
}

/** Closes a window that is still paused, without letting it load anything. */
export function discard(target: PageTarget): void {
  unawaited(target.session.send('Fetch.enable', { patterns: [{ urlPattern: '*' }] }));
  // Its opener waits inside `window.open` until the new page is resumed.
  resume(target);
  unawaited(target.browser.session.send('Target.closeTarget', { targetId: target.id }));
}

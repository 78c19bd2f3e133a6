import type { TestNumberMode } from '@shared/bridge/screens';
import { isSameBounds } from '@shared/screens/arrangement';
import { errorFields } from '@shared/utils/errorName';
import type { ShellDisplay } from '@shell/displays';
import type { Shell } from '@shell/shell';
import type { ShellWindow } from '@shell/windows';
import { getOrderedDisplays } from '../../services/displays/displayInfo';
import { createLogger } from '../../utils/logger';
import { showWithoutTakingKeys } from '../showWithoutTakingKeys';
import { buildOverlayWindow, cardBounds } from './overlayWindow';
import { overlayDataUrl } from './screenOverlayTemplates';

const AUTO_HIDE_MS = 5000;
/** A busy computer can need longer to open a card than the card then stays. */
const CARD_LOAD_MAX_MS = 30_000;

const log = createLogger('IdentifyOverlays');

interface OverlayEntry {
  window: ShellWindow;
  url: string;
  /** False once it has been hidden, even if its page had not loaded by then. */
  isWanted: boolean;
  hasShown?: boolean;
}

/**
 * The windows that show each display's number. They are built and painted ahead of time, because the first
 * paint of a transparent window takes seconds on Windows.
 *
 * Without transparent windows, an overlay would blank the screen it names. Such a host gets a small card
 * instead, which lives only while it shows.
 */
export class IdentifyOverlayPool {
  private readonly pool = new Map<number, OverlayEntry>();
  private readonly usesCards: boolean;
  private hideTimer: NodeJS.Timeout | undefined;

  constructor(
    private readonly shell: Pick<Shell, 'windows' | 'displays' | 'missingCapabilities'>,
    private readonly getMainWindow: () => ShellWindow | null,
  ) {
    this.usesCards = shell.missingCapabilities.has('transparentWindows');
  }

  /** Shows the number of one display, or without an id of all. Answers whether it did. */
  identify(mode: TestNumberMode, displayId?: number): boolean {
    const targets = this.numberedDisplays().filter(({ id }) => displayId === undefined || id === displayId);
    if (targets.length === 0) {
      log.warn('Identify: no display matched id', { displayId });
      return false;
    }

    try {
      this.hideOverlaysExcept(targets.map(({ id }) => id));
      for (const target of targets) this.showOverlay(this.ensureOverlayEntry(target, target.number, mode));
      log.info(`Identify overlays shown (${mode} mode): ${targets.length} displays`);
      return true;
    } catch (error) {
      log.warn('Failed to show identify overlays:', errorFields(error));
      return false;
    } finally {
      this.scheduleAutoHide();
    }
  }

  /** Nobody needs to identify the primary display, so a computer with one screen pays nothing. */
  prewarmOverlays(): void {
    if (this.usesCards) return;

    try {
      const [_primary, ...others] = this.numberedDisplays();
      for (const display of others) this.ensureOverlayEntry(display, display.number, 'corners');
    } catch (error) {
      log.warn('Identify pre-warm skipped:', errorFields(error));
    }
  }

  hideAllOverlays(): void {
    clearTimeout(this.hideTimer);
    this.hideOverlaysExcept([]);
  }

  destroyOverlayEntry(displayId: number): void {
    const window = this.pool.get(displayId)?.window;
    if (window && !window.isDestroyed()) window.destroy();
    this.pool.delete(displayId);
  }

  destroyOverlayPool(): void {
    clearTimeout(this.hideTimer);
    for (const displayId of this.pool.keys()) this.destroyOverlayEntry(displayId);
    log.info('All identify overlays destroyed');
  }

  private scheduleAutoHide(): void {
    const isCardOnItsWay =
      this.usesCards &&
      [...this.pool.values()].some(({ window, hasShown }) => !hasShown && !window.isDestroyed());

    clearTimeout(this.hideTimer);
    this.hideTimer = setTimeout(
      () => this.hideAllOverlays(),
      isCardOnItsWay ? CARD_LOAD_MAX_MS : AUTO_HIDE_MS,
    );
  }

  private numberedDisplays() {
    return getOrderedDisplays(this.shell.displays).map((display, index) => ({
      ...display,
      number: index + 1,
    }));
  }

  private ensureOverlayEntry(display: ShellDisplay, number: number, mode: TestNumberMode): OverlayEntry {
    const bounds = this.usesCards ? cardBounds(display.bounds) : display.bounds;
    const url = overlayDataUrl(number, this.usesCards ? 'card' : mode);

    let entry = this.pool.get(display.id);
    if (!entry || entry.window.isDestroyed()) {
      const window = buildOverlayWindow(this.shell.windows, bounds, { show: this.usesCards });
      entry = { window, url: '', isWanted: false };
      this.pool.set(display.id, entry);
    }

    // A new window may have been kept clear of the taskbar, too.
    if (!isSameBounds(entry.window.getBounds(), bounds)) entry.window.setBounds(bounds);
    if (entry.url !== url) {
      entry.window.loadURL(url).catch((error) => log.debug('An overlay did not load', errorFields(error)));
    }
    return Object.assign(entry, { url });
  }

  private showOverlay(entry: OverlayEntry): void {
    const { window } = entry;
    const show = () => {
      if (!entry.isWanted || window.isDestroyed()) return;

      showWithoutTakingKeys(this.shell, window, this.getMainWindow());
      entry.hasShown = true;
      this.scheduleAutoHide();
    };

    entry.isWanted = true;
    if (window.webContents.isLoading()) window.webContents.once('did-finish-load', show);
    else show();
  }

  private hideOverlaysExcept(targetIds: readonly number[]): void {
    for (const [displayId, entry] of this.pool) {
      if (targetIds.includes(displayId)) continue;

      entry.isWanted = false;
      if (this.usesCards) this.destroyOverlayEntry(displayId);
      else if (!entry.window.isDestroyed() && entry.window.isVisible()) entry.window.hide();
    }
  }
}

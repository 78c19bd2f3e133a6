import type { PushChannel } from '@shared/bridge/contract';
import { screenChannels } from '@shared/bridge/screens';
import type { DisplayInfo } from '@shared/screens/displayInfo';
import { errorMessage } from '@shared/utils/errorName';
import type { ShellDisplay } from '@shell/displays';
import type { Unsubscribe } from '@shell/events';
import type { Shell } from '@shell/shell';
import type { ShellWindow } from '@shell/windows';
import { pushTo } from '../../ipc/pushTo';
import { createLogger } from '../../utils/logger';
import type { IdentifyOverlayPool } from '../../windows/identify/IdentifyOverlayPool';
import { findVanishedDisplays } from './displayDiff';
import {
  buildDisplayInfo,
  generateDisplayFingerprint,
  getOrderedDisplays,
  type HardwareIds,
} from './displayInfo';
import { DisplayIdentityProbe } from './identity/DisplayIdentityProbe';
import type { SystemTools } from './systemTools';

/** Half a second is too short: it ends in the middle of a cable swap. */
const DISPLAY_SETTLE_MS = 1200;
/** Short, because a replugged projector stays dark until the page hears of it. */
const ADDED_SCREEN_MAX_WAIT_MS = 2000;
const SILENT_REMOVAL_POLL_MS = 5000;

const log = createLogger('DisplayHotplugMonitor');
const logEvent = (message: string) => log.info(`🖥️ ${message}`);

type ChangeKind = 'added' | 'removed' | 'metrics-changed';

interface MonitorDependencies {
  shell: Pick<Shell, 'displays' | 'power'>;
  system: SystemTools;
  overlays: Pick<IdentifyOverlayPool, 'prewarmOverlays' | 'destroyOverlayEntry'>;
  getMainWindow(): ShellWindow | null;
}

const settleKey = (kind: ChangeKind, displayId: number) => `${kind}:${displayId}`;

/** Turns the shell's bursts of display events into one settled announcement for each display and kind. */
export class DisplayHotplugMonitor {
  readonly identity: DisplayIdentityProbe;
  private readonly debounceTimers = new Map<string, NodeJS.Timeout>();
  private subscriptions: Unsubscribe[] = [];
  private lastKnownFingerprints = new Map<number, string>();
  private pollTimer: NodeJS.Timeout | undefined;
  /** Rises at every start and stop, so that an announcement that was waiting meanwhile is dropped. */
  private run = 0;

  constructor(private readonly deps: MonitorDependencies) {
    this.identity = new DisplayIdentityProbe({
      system: deps.system,
      getOrderedDisplays: () => this.orderedDisplays(),
      onNamesChanged: () => pushTo(deps.getMainWindow(), screenChannels.onNamesChanged),
    });
  }

  /** Only once the shell is ready: listeners attached earlier are lost without an error. */
  start(): void {
    const { displays, power } = this.deps.shell;
    this.run += 1;

    this.subscriptions = [
      displays.on('display-added', (display) => {
        logEvent(`Display added: ${display.id} (${display.bounds.width}x${display.bounds.height})`);
        this.identity.invalidateHardwareIds();
        this.settle('added', display.id, () => this.announceAddition(display));
      }),
      displays.on('display-removed', ({ id }) => {
        logEvent(`Display removed: ${id}`);
        this.identity.pruneToConnectedScreens();
        this.settle('removed', id, () => this.announceRemoval(id));
      }),
      displays.on('display-metrics-changed', (display, metrics) => {
        logEvent(`Display metrics changed: ${display.id} (${metrics.join(', ')})`);
        this.settle('metrics-changed', display.id, () => this.announceMetrics(display));
      }),
      // Screens can come back from sleep without any display event.
      power.on('resume', () => this.armSilentRemovalPoll()),
    ];

    this.armSilentRemovalPoll();
    this.deps.overlays.prewarmOverlays();
    this.identity.startLaunchProbe();
    logEvent('Display monitor started; listening for hot-plug events');
  }

  stop(): void {
    this.run += 1;
    for (const unsubscribe of this.subscriptions.splice(0)) unsubscribe();
    for (const timer of this.debounceTimers.values()) clearTimeout(timer);
    this.debounceTimers.clear();
    this.stopPoll();
    this.identity.stop();
  }

  /** An unplug is a removal and, moments later, a change of the display that stays. Neither may cancel the other. */
  private settle(kind: ChangeKind, displayId: number, announce: () => void | Promise<void>): void {
    const key = settleKey(kind, displayId);
    clearTimeout(this.debounceTimers.get(key));

    const timer = setTimeout(() => {
      this.debounceTimers.delete(key);
      void this.handleDisplayChange(kind, announce);
    }, DISPLAY_SETTLE_MS);

    this.debounceTimers.set(key, timer);
    this.armSilentRemovalPoll();
  }

  private async handleDisplayChange(kind: ChangeKind, announce: () => void | Promise<void>): Promise<void> {
    try {
      await announce();
    } catch (error) {
      log.warn('Display change handling failed', { kind, error: errorMessage(error) });
    }
  }

  private async announceAddition(added: ShellDisplay): Promise<void> {
    const { run } = this;
    this.lastKnownFingerprints.set(added.id, generateDisplayFingerprint(added));

    const hardwareIds = await this.identity.getHardwareIds(ADDED_SCREEN_MAX_WAIT_MS);
    // Since the event, the screen may have settled on another mode, or have been unplugged again.
    const display = this.orderedDisplays().find(({ id }) => id === added.id);
    if (run !== this.run || !display) return;

    this.push(screenChannels.onNewDisplayDetected, display.id, {
      display: this.describe(display, hardwareIds),
    });
  }

  private announceRemoval(displayId: number): void {
    this.deps.overlays.destroyOverlayEntry(displayId);

    // macOS can report the removal of a screen that only changed its mode.
    const survivor = this.orderedDisplays().find(({ id }) => id === displayId);
    if (survivor) {
      this.announceMetrics(survivor);
      return;
    }

    this.lastKnownFingerprints.delete(displayId);
    this.push(screenChannels.onDisplayRemoved, displayId, { displayId });
  }

  private announceMetrics(changed: ShellDisplay): void {
    const display = this.describe(changed, this.identity.cachedHardwareIds() ?? new Map());
    this.push(screenChannels.onDisplayRestored, display.id, { display });
    void this.identity.requestProbe();
  }

  private push<Payload>(channel: PushChannel<Payload>, displayId: number, payload: Payload): void {
    if (!pushTo<unknown>(this.deps.getMainWindow(), channel, payload)) {
      log.warn('Cannot send display event — main window not available');
      return;
    }

    logEvent(`Sent ${channel.name} for display ${displayId}`);
    this.deps.overlays.prewarmOverlays();
  }

  /** macOS does not always report a removal. A laptop on its own has nothing to lose, and does not poll. */
  private armSilentRemovalPoll(): void {
    if (this.pollTimer || !this.hasExternalScreen()) return;

    this.lastKnownFingerprints = this.readFingerprints();
    this.pollTimer = setInterval(() => this.pollForSilentRemovals(), SILENT_REMOVAL_POLL_MS);
  }

  private pollForSilentRemovals(): void {
    const current = this.readFingerprints();
    const vanished = findVanishedDisplays(this.lastKnownFingerprints, current);
    if (vanished.length > 0) this.identity.pruneToConnectedScreens();

    for (const id of vanished) {
      if (this.debounceTimers.has(settleKey('removed', id))) continue;

      log.warn(`🖥️ Display ${id} vanished without firing display-removed — synthesizing event`);
      void this.handleDisplayChange('removed', () => this.announceRemoval(id));
    }

    this.lastKnownFingerprints = current;
    if (!this.hasExternalScreen()) this.stopPoll();
  }

  private stopPoll(): void {
    clearInterval(this.pollTimer);
    this.pollTimer = undefined;
  }

  private hasExternalScreen(): boolean {
    const displays = this.deps.shell.displays.getAllDisplays();
    return displays.length > 1 || displays.some(({ internal }) => !internal);
  }

  private readFingerprints(): Map<number, string> {
    const displays = this.deps.shell.displays.getAllDisplays();
    return new Map(displays.map((display) => [display.id, generateDisplayFingerprint(display)]));
  }

  private describe(display: ShellDisplay, hardwareIds: HardwareIds): DisplayInfo {
    return buildDisplayInfo(display, this.orderedDisplays(), this.identity.getVendorCodes(), hardwareIds);
  }

  private orderedDisplays(): ShellDisplay[] {
    return getOrderedDisplays(this.deps.shell.displays);
  }
}

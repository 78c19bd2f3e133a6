/*
 * Answers questions about the connected displays and controls the number overlays and the output
 * render quality. The overlay pool and the hotplug monitor live as long as the handler, and the
 * monitor works with the same pool that the test number calls use. The monitor also owns the
 * identity probe behind display details and mirroring. Building the handler does not start the
 * monitor: startDisplayMonitor does, and cleanup ends both.
 */
import { screenChannels } from '@shared/bridge/screens';
import type { DisplayInfo } from '@shared/screens/displayInfo';
import { isRenderQualityLevel } from '@shared/screens/renderQuality';
import { errorFields, errorMessage } from '@shared/utils/errorName';
import { DisplayHotplugMonitor } from '../../services/displays/DisplayHotplugMonitor';
import { buildDisplayInfo, getOrderedDisplays } from '../../services/displays/displayInfo';
import { HARDWARE_ID_MAX_WAIT_MS } from '../../services/displays/identity/DisplayIdentityProbe';
import { hasSeparateSpaces } from '../../services/displays/separateSpaces';
import type { SystemTools } from '../../services/displays/systemTools';
import { createLogger } from '../../utils/logger';
import { IdentifyOverlayPool } from '../../windows/identify/IdentifyOverlayPool';
import { BaseHandler } from '../BaseHandler';
import { MAIN_WINDOW_ONLY } from '../handlerEntry';
import type { IpcDependencies } from '../setup/dependencies';

const log = createLogger('ScreenHandler');

export class ScreenHandler extends BaseHandler {
  private readonly overlays: IdentifyOverlayPool;
  private readonly monitor: DisplayHotplugMonitor;

  constructor(
    private readonly deps: Pick<IpcDependencies, 'shell' | 'getMainWindow' | 'outputRenderQuality'>,
    private readonly system: SystemTools,
  ) {
    super();

    const { shell, getMainWindow } = deps;
    this.overlays = new IdentifyOverlayPool(shell, getMainWindow);
    // The monitor is given this pool rather than one of its own, so the overlays it deals with are
    // those that identify shows.
    this.monitor = new DisplayHotplugMonitor({ shell, system, getMainWindow, overlays: this.overlays });
  }

  getName() {
    return 'ScreenHandler';
  }

  getHandlers() {
    return [
      this.handle(screenChannels.getDisplays, () => this.getDisplays()),
      this.handle(screenChannels.getSeparateSpaces, () => hasSeparateSpaces(this.system)),
      this.handle(screenChannels.getMirroring, () => this.getMirroring()),
      this.handle(
        screenChannels.showTestNumbers,
        (_event, mode, displayId) => this.overlays.identify(mode, displayId ?? undefined),
        MAIN_WINDOW_ONLY,
      ),
      this.handle(screenChannels.hideTestNumbers, () => this.hideTestNumbers(), MAIN_WINDOW_ONLY),
      this.handle(
        screenChannels.setOutputRenderQuality,
        (_event, level, displayId) => this.setOutputRenderQuality(level, displayId),
        MAIN_WINDOW_ONLY,
      ),
    ];
  }

  startDisplayMonitor(): void {
    this.monitor.start();
  }

  cleanup(): void {
    this.overlays.destroyOverlayPool();
    this.monitor.stop();
  }

  private async getDisplays(): Promise<DisplayInfo[]> {
    const { identity } = this.monitor;

    try {
      // The displays are read after this wait, not before it, so one that was plugged in or
      // removed meanwhile is reported as it is now. The vendor codes are likewise read afterwards.
      const hardwareIds = await identity.getHardwareIds(HARDWARE_ID_MAX_WAIT_MS);
      const ordered = getOrderedDisplays(this.deps.shell.displays);

      log.info(`Retrieved display information: ${ordered.length} displays`);
      // Each display is described together with the whole ordered list, so the order must be
      // settled before the first one is built.
      return ordered.map((display) =>
        buildDisplayInfo(display, ordered, identity.getVendorCodes(), hardwareIds),
      );
    } catch (error) {
      log.warn('Failed to get displays:', errorFields(error));
      // Logged and thrown on, so the caller sees a failure and does not take it for a computer
      // without displays.
      throw error;
    }
  }

  private async getMirroring(): Promise<boolean> {
    try {
      // The await keeps a rejection inside this try. Unlike the display list, a failed check is
      // answered with false, so the page cannot tell it from mirroring being off.
      return await this.monitor.identity.getMirroring(HARDWARE_ID_MAX_WAIT_MS);
    } catch (error) {
      log.warn('Could not check screen mirroring', { error: errorMessage(error) });
      return false;
    }
  }

  private hideTestNumbers(): true {
    this.overlays.hideAllOverlays();
    return true;
  }

  private setOutputRenderQuality(level: unknown, displayId: number | undefined): boolean {
    // Both arguments are checked before anything is set, so a refused call leaves the quality as
    // it was and answers false.
    if (!isRenderQualityLevel(level)) {
      log.warn('Rejected invalid output render quality level', { level });
      return false;
    }
    // Only undefined means that no display was named. NaN, Infinity and null are refused here
    // instead of falling through to the default.
    if (displayId !== undefined && !Number.isFinite(displayId)) {
      log.warn('Rejected invalid displayId for output render quality', { displayId });
      return false;
    }

    // Compared with undefined and not by truth, so a display with id 0 gets its own level: (level,
    // 0) sets that display, and (level) alone sets the default.
    if (displayId === undefined) this.deps.outputRenderQuality.setDefaultLevel(level);
    else this.deps.outputRenderQuality.setDisplayLevel(displayId, level);
    return true;
  }
}

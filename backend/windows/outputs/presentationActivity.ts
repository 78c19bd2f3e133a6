import { isShowUnderWay, type Show } from '@shared/live/show';
import { errorFields } from '@shared/utils/errorName';
import type { Unsubscribe } from '@shell/events';
import type { ShellPower } from '@shell/system';
import { notifyPresentationEnded } from '../../services/sync/mediaSyncHooks';
import { createLogger } from '../../utils/logger';

const log = createLogger('PresentationActivity');

/**
 * A presentation is live while an output window is open. Meanwhile the displays are kept awake: a long
 * sermon without a key press must not blank the projector.
 */
export class PresentationActivity {
  private readonly openIds = new Set<number>();
  private show: Show | null = null;
  private releaseBlocker: Unsubscribe | undefined;

  constructor(private readonly power: Pick<ShellPower, 'preventDisplaySleep'>) {}

  outputWindowOpened(windowId: number): void {
    if (!this.isPresenting()) this.blockDisplaySleep();
    this.openIds.add(windowId);
  }

  outputWindowClosed(windowId: number): void {
    if (this.openIds.delete(windowId) && !this.isPresenting()) this.allowDisplaySleep();
  }

  isPresenting(): boolean {
    return this.openIds.size > 0;
  }

  /** The page knows who shows what. Answers whether a show has begun or ended with this. */
  noteShow(show: Show | null): boolean {
    const wasUnderWay = this.show !== null;
    this.show = show;
    if (wasUnderWay && !show) notifyPresentationEnded();
    return wasUnderWay !== (show !== null);
  }

  isShowUnderWay(now = Date.now()): boolean {
    return isShowUnderWay(this.show, now);
  }

  openOutputWindowIds(): number[] {
    return [...this.openIds];
  }

  private blockDisplaySleep(): void {
    try {
      this.releaseBlocker = this.power.preventDisplaySleep();
      log.info('Display sleep blocker changed', { active: true });
    } catch (error) {
      log.error('Failed to block display sleep for the presentation:', errorFields(error));
    }
  }

  private allowDisplaySleep(): void {
    try {
      this.releaseBlocker?.();
      log.info('Display sleep blocker changed', { active: false });
    } catch (error) {
      log.error('Failed to release the display sleep blocker:', errorFields(error));
    }
    this.releaseBlocker = undefined;
  }
}

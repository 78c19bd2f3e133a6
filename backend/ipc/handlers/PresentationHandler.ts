/*
 * Hands the show that the main window reports to the activity service, null included. The main
 * window limit is set on that one channel; a preset broadcast is answered with a fixed success.
 */
import { presentChannels, projectorChannels } from '@shared/bridge/presentation';
import type { Show } from '@shared/live/show';
import { BaseHandler } from '../BaseHandler';
import { MAIN_WINDOW_ONLY } from '../handlerEntry';

export class PresentationHandler extends BaseHandler {
  constructor(private readonly activity: { noteShow(show: Show | null): void }) {
    super();
  }

  getName() {
    return 'PresentationHandler';
  }

  getHandlers() {
    return [
      this.handle(projectorChannels.broadcastPresets, () => ({ success: true }) as const),
      this.handle(
        presentChannels.reportShow,
        (_event, show) => this.activity.noteShow(show),
        MAIN_WINDOW_ONLY,
      ),
    ];
  }
}

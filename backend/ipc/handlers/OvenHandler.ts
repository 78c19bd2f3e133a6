import type { OvenWindow } from '@backend/services/thumbnails/oven/OvenWindow';
import { OvenCaptureError } from '@backend/services/thumbnails/oven/renderProtocol';
import { createLogger } from '@backend/utils/logger';
import { ovenChannels } from '@shared/bridge/thumbnails';
import type { IpcEvent } from '@shell/messaging';
import { BaseHandler } from '../BaseHandler';
import type { HandlerEntry } from '../handlerEntry';

const log = createLogger('PresetThumbnailOven');

/** Passes on what the oven's page reports. Any other page, an earlier oven's too, is not heard. */
export class OvenHandler extends BaseHandler {
  constructor(private readonly oven: OvenWindow) {
    super();
  }

  getName(): string {
    return 'OvenHandler';
  }

  getHandlers(): HandlerEntry[] {
    return [
      this.handle(ovenChannels.reportPageReady, (event) => this.pageOf(event, 'page-ready')?.markListening()),
      this.handle(ovenChannels.reportReady, (event, requestId) =>
        this.pageOf(event, 'render-ready')?.replies.resolve(requestId),
      ),
      this.handle(ovenChannels.reportClipComplete, (event, requestId, clip) =>
        this.pageOf(event, 'clip-complete')?.replies.resolve(requestId, clip),
      ),
      this.handle(ovenChannels.reportError, (event, requestId, message, code) => {
        const error = new OvenCaptureError(message || 'Oven reported render-error', code || undefined);
        this.pageOf(event, 'render-error')?.replies.reject(requestId, error);
      }),
    ];
  }

  private pageOf({ sender }: IpcEvent, report: string) {
    const page = this.oven.pageOf(sender);
    if (!page) log.warn(`Ignoring ${report} from non-oven sender`);
    return page;
  }
}

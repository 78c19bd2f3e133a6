/*
 * Connects reports from the oven's page to the requests that wait for them. Each report is first
 * matched to its page by sender, then to a request by id, and settles that request in the page's
 * render or clip protocol. Reports from an unknown sender or without a request id are logged and
 * dropped. The handlers are not limited to the main window, since the oven's page is another one.
 */
import type { OvenPage } from '@backend/services/thumbnails/oven/OvenPage';
import type { OvenWindow } from '@backend/services/thumbnails/oven/OvenWindow';
import { ovenLog as log } from '@backend/services/thumbnails/oven/ovenLog';
import { extractClipBytesPayload, OvenCaptureError } from '@backend/services/thumbnails/oven/renderProtocol';
import { ovenChannels } from '@shared/bridge/thumbnails';
import type { IpcEvent } from '@shell/messaging';
import { BaseHandler } from '../BaseHandler';
import type { HandlerEntry } from '../handlerEntry';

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
        this.replierOf(event, 'render-ready', requestId)?.protocol.resolve(requestId),
      ),

      this.handle(ovenChannels.reportClipComplete, (event, requestId, reply) => {
        const page = this.replierOf(event, 'clip-complete', requestId);
        if (!page) return;

        const clip = extractClipBytesPayload(requestId, reply);
        // The extraction hands back an error as a value instead of throwing it, so a bad payload
        // rejects the waiting clip at once rather than leaving it pending.
        if (clip instanceof OvenCaptureError) page.clipProtocol.reject(requestId, clip);
        else page.clipProtocol.resolve(requestId, clip);
      }),

      this.handle(ovenChannels.reportError, (event, requestId, message, code) => {
        const page = this.replierOf(event, 'render-error', requestId);
        const error = new OvenCaptureError(message || 'Oven reported render-error', code || undefined);
        // An error report does not say which protocol its request belongs to, so both are tried in
        // turn. For a clip's id the first reject finds nothing, the second settles it, and no
        // warning is written. An unknown page was already logged by replierOf.
        if (!page || page.protocol.reject(requestId, error) || page.clipProtocol.reject(requestId, error))
          return;

        log.warn('render-error for an unknown/already-settled requestId', { requestId });
      }),
    ];
  }

  private pageOf({ sender }: IpcEvent, report: string): OvenPage | undefined {
    const page = this.oven.pageOf(sender);
    if (!page) log.warn(`Ignoring ${report} from non-oven sender`);
    return page;
  }

  private replierOf(event: IpcEvent, report: string, requestId: string): OvenPage | undefined {
    const page = this.pageOf(event, report);
    // With no page the warning has been written by pageOf, so it returns without a second one.
    if (!page || requestId) return page;

    log.warn(`${report} missing requestId, ignoring`);
    return undefined;
  }
}

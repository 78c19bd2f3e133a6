/*
 * Lets the page start, feed and stop a listening session, and passes its slide context and verse
 * decisions on to the autopilot. The microphone belongs either to this page's session or to a
 * phone, and sources.active tells which. A watch on the page ends the session when the page goes
 * away. The same judged context that feeds the live client can also be encoded into timeline
 * codes, unless publishing is switched off.
 */
import { encodeContextBody } from '@backend/services/autopilot/codes/encodeContext';
import type { Autopilot } from '@backend/services/autopilot/createAutopilot';
import { judgeContext } from '@backend/services/autopilot/judgeContext';
import { createLogger } from '@backend/utils/logger';
import { HASH_FORMAT_VERSION } from '@cloud/autopilot/protocol';
import { listeningChannels } from '@shared/bridge/ai';
import type { ShellWindow } from '@shell/windows';
import { BaseHandler } from '../BaseHandler';
import { type HandlerEntry, MAIN_WINDOW_ONLY } from '../handlerEntry';
import { createPageGoneWatch } from '../pageGoneWatch';
import { quietRejection } from '../quietRejection';

const quietly = quietRejection(createLogger('LiveScriptureHandler'), 'AutoPilot request rejected');

/** Listening to a service, as the page controls it. */
export class LiveScriptureHandler extends BaseHandler {
  protected override readonly options = MAIN_WINDOW_ONLY;

  constructor(
    private readonly autopilot: Pick<Autopilot, 'client' | 'session' | 'sources'>,
    private readonly getMainWindow: () => ShellWindow | null,
  ) {
    super();
  }

  getName(): string {
    return 'LiveScriptureHandler';
  }

  getHandlers(): HandlerEntry[] {
    const { session, client, sources } = this.autopilot;
    const channels = listeningChannels;
    const watchPage = createPageGoneWatch(() => session.endWithPage());

    return [
      this.command(channels.startPipeline, () => {}),
      this.command(channels.stopPipeline, () => {}),
      this.handle(channels.startListening, async () => {
        // The phone's session is the seat's only one.
        if (sources.active === 'mobile-mic') return;

        // The watch is set before the start is awaited, so a page that goes away while the session
        // is still starting is noticed too.
        watchPage(this.getMainWindow());
        await session.start();
      }),
      this.handle(channels.stopListening, (_event, reason) => session.stop(reason)),
      this.handle(channels.sendAudioChunk, (_event, bytes) => session.sendAudio(bytes)),
      this.command(channels.setAutopilotContext, (context) => {
        const { slides, hints } = judgeContext(context);
        client.updateContext(slides, hints);
      }),
      this.wrapHandler(channels.recordNavigation, (_event, book, chapter, verse) => {
        // A phone's session does not show in session.isListening, so both are asked before a
        // navigation is turned away.
        if (!session.isListening && sources.active !== 'mobile-mic') return this.failure('no-session');
        sources.uplink.recordNavigation(book, chapter, verse);
        return this.success();
      }),
      this.command(channels.resolveVerseConfirm, (promptId, decision) =>
        sources.uplink.sendVerseConfirmResolve(promptId, decision),
      ),
      this.handle(channels.getTimelineSsotConfig, () => ({ publishEnabled: isPublishingOn() })),
      this.wrapHandler(channels.encodeTimelineCodes, (_event, { hashKey, hashKeyId, ...context }) => {
        // hashKey and hashKeyId are split off above, so judgeContext sees the context alone. The
        // key goes to the encoder, and its id is handed back for the page to pair with the codes.
        if (!isPublishingOn()) return this.success({ enabled: false as const });

        const { slides, hints } = judgeContext(context);
        return this.success({
          enabled: true as const,
          ...encodeContextBody(slides, hints, hashKey),
          hashKeyId,
          hashFormatVersion: HASH_FORMAT_VERSION,
        });
      }),
    ].map(quietly);
  }
}

function isPublishingOn(): boolean {
  // Read afresh on each call. Only the exact text false switches publishing off: unset, 0 or FALSE
  // all leave it on.
  return process.env.TIMELINE_SSOT_PUBLISH !== 'false';
}

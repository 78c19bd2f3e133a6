/*
 * Links the page to the autopilot's input sources: it switches the microphone, passes messages to
 * the uplink and encodes the song follower's context. The sources and liveItem objects are shared
 * with the autopilot, so a change made here is seen there as well. Each finished entry passes
 * through quietly before the registry gets it.
 */
import { encodeFollowerContext } from '@backend/services/autopilot/codes/encodeContext';
import type { Autopilot } from '@backend/services/autopilot/createAutopilot';
import { hasCompanionScope } from '@backend/services/cloud/companionScope';
import { createLogger } from '@backend/utils/logger';
import { inputSourceChannels, songFollowerChannels } from '@shared/bridge/ai';
import type { Result } from '@shared/bridge/contract';
import { BaseHandler } from '../BaseHandler';
import type { HandlerEntry } from '../handlerEntry';
import { quietRejection } from '../quietRejection';

const quietly = quietRejection(createLogger('InputSourceHandler'), 'Input source request rejected');

/** Which microphone is listened to, and what the page tells the session that listens. */
export class InputSourceHandler extends BaseHandler {
  constructor(private readonly autopilot: Pick<Autopilot, 'sources' | 'liveItem'>) {
    super();
  }

  getName(): string {
    return 'InputSourceHandler';
  }

  getHandlers(): HandlerEntry[] {
    const { sources, liveItem } = this.autopilot;
    const follower = songFollowerChannels;

    return [
      this.wrapHandler(inputSourceChannels.set, (_event, source, force) => {
        // Choosing the phone needs a companion scope, and force does not get past this check. The
        // switch is never attempted in that case.
        if (source === 'mobile-mic' && !hasCompanionScope()) {
          // The page may show the phone already.
          sources.confirm();
          // The source still in use goes along with the failure, so the page can correct what it
          // shows.
          return { ...this.failure('no_seat_selected'), active: sources.active };
        }
        sources.switchTo(source, force);
        return this.success({ active: sources.active });
      }),
      this.wrapHandler(inputSourceChannels.get, () => this.success({ active: sources.active })),
      this.command(inputSourceChannels.stopRemote, () => sources.stopRemoteMic()),
      this.command(inputSourceChannels.sessionAliveAck, (promptId) =>
        sources.uplink.sendSessionAliveAck(promptId),
      ),

      this.handle(follower.encodeFollowerContext, (_event, context) => {
        // The uplink's own key comes first. The key sent by the page is a fallback, considered
        // only while the phone microphone is active.
        const key =
          sources.uplink.getHashKey() ?? (sources.active === 'mobile-mic' ? seatKey(context) : null);
        // Without a key nothing is encoded, and the page gets enabled: false rather than an error.
        const coded = key && encodeFollowerContext(context, key);
        return coded ? { enabled: true, ...coded } : { enabled: false };
      }),
      this.wrapHandler(follower.sendFollowerContext, (_event, body) =>
        this.sent(sources.uplink.sendFollowerContext(body)),
      ),
      this.wrapHandler(follower.sendFollowerManual, (_event, body) =>
        this.sent(sources.uplink.sendFollowerManual(body)),
      ),
      this.wrapHandler(follower.sendFollowerStop, () => this.sent(sources.uplink.sendFollowerStop())),
      this.command(follower.sendLiveItem, (kind) => {
        // Stored before the sync call, so whatever the sync reads from liveItem is already the new
        // kind.
        liveItem.kind = kind;
        sources.uplink.syncLiveItem();
      }),
    ].map(quietly);
  }

  /**
   * The uplink reports an unsent message by returning false, not by throwing, so it is turned into
   * a failure record here.
   */
  private sent(isSent: boolean): Result {
    return isSent ? this.success() : this.failure('not_sent');
  }
}

/**
 * Both parts must be present and non-empty; a key without its id, or an id without its key, counts
 * as no key.
 */
function seatKey({ hashKey, hashKeyId }: { hashKey?: string; hashKeyId?: string }) {
  return hashKey && hashKeyId ? { hashKey, hashKeyId } : null;
}

/*
 * Follows a session that a phone holds with the relay, through a RelayLink of its own. On each
 * opening resume() reports "active" and sends again the follower context it has kept and the live
 * item. Frames that arrive are checked for their team, then routed to the source's own handlers
 * and after them to the caller's sink. A lost connection is always retried; when the link gives
 * up, or the relay says that the source has left, end() reports it. Closing the link is left to
 * the caller, through stop().
 */
import { createLogger } from '@backend/utils/logger';
import type { ClientFrame, FollowerManual } from '@cloud/autopilot/clientFrames';
import type { FollowerContextBody } from '@cloud/autopilot/context';
import { SEAT_EVENTS_PATH } from '@cloud/autopilot/protocol';
import { parseJsonRecord } from '@shared/utils/parseJsonRecord';
import { FollowerUplink } from '../relay/FollowerUplink';
import { type LiveItem, LiveItemUplink } from '../relay/LiveItemUplink';
import { RelayLink } from '../relay/RelayLink';
import type { RelayUplink } from '../relay/RelayUplink';
import { relaySocketAddress } from '../relay/relayAddress';
import { type FrameSink, routeServerMessage } from '../relay/routeServerMessage';
import type { SeatScope } from '../relay/UnifiedPipelineClient';

interface RemoteMicOptions {
  scope: SeatScope;
  getToken(): Promise<string | null>;
  liveItem: LiveItem;
  /** Takes what the relay says, and how the connection fares as "status". */
  sink: FrameSink;
}

const log = createLogger('RemoteMicSource');

/**
 * What the relay understands of a phone's microphone. The session is the phone's: it may go on while this connection is
 * lost, so nothing is asked or told anew after a reconnect but what can have been lost on the way.
 */
export class RemoteMicSource implements RelayUplink {
  private readonly link: RelayLink;
  private readonly follower: FollowerUplink;
  private readonly liveItem: LiveItemUplink;
  /**
   * The last context sent since the relay asked for one. It outlives a reconnect and is dropped by
   * sendFollowerStop().
   */
  private followerContext: FollowerContextBody | null = null;
  /**
   * Stays true while the link reconnects, so isActivelyStreaming() also needs the time of the last
   * frame.
   */
  private hasPhone = false;

  constructor(private readonly options: RemoteMicOptions) {
    const { sink } = options;
    // The link is looked up at the call, as it is created after the uplinks that use this.
    const send = (frame: ClientFrame) => this.link.send(frame);
    this.follower = new FollowerUplink(send);
    this.liveItem = new LiveItemUplink(options.liveItem, (kind) => send({ type: 'live_item', kind }));
    this.link = new RelayLink(
      {
        getAddress: () => this.getAddress(),
        opened: () => this.resume(),
        received: (text) => this.receive(text),
        keepaliveFrame: () => ({ type: 'keepalive', ts: Date.now() }),
        // Holds for the first connection too: unlike the local microphone, a failed start is tried
        // again until the link gives up.
        lost: () => 'retry',
        retrying: () => sink.status?.({ status: 'reconnecting' }),
        gaveUp: () => this.end('lost'),
      },
      log,
    );
  }

  start(): void {
    this.link.start();
  }

  stop(): void {
    // No status is told here, so whoever stops the source has to know it already.
    this.hasPhone = false;
    this.link.stop();
  }

  /** Whether the relay has been heard lately, and no phone has left. */
  isActivelyStreaming(): boolean {
    // With the last frame 14 seconds old this is still true, at 15 seconds it is false, even if
    // the link has not yet reported its loss. SourceManager relies on it to refuse an unforced
    // switch.
    return this.hasPhone && this.link.isFresh;
  }

  refreshToken(token: string): void {
    // Dropped when the socket is not open, which costs nothing: the next connection asks
    // getToken() itself.
    this.link.send({ type: 'auth_refresh', token });
  }

  /** Asks the phone to turn its microphone off. */
  stopRemoteMic(): void {
    this.link.send({ type: 'mic_stop', by: 'desktop' });
  }

  recordNavigation(book: string, chapter: number, verse?: number): void {
    // Not remembered for a replay: a move made while disconnected is lost to the relay.
    this.link.send({ type: 'nav', book, chapter, verse });
  }

  sendVerseConfirmResolve(promptId: string, decision: 'confirm' | 'deny'): void {
    this.link.send({ type: 'verse_confirm_resolve', promptId, decision, by: 'desktop' });
  }

  sendSessionAliveAck(promptId: string): void {
    this.link.send({ type: 'session_alive_ack', promptId, by: 'desktop' });
  }

  syncLiveItem(): void {
    this.liveItem.sync();
  }

  /** The phone's session goes by the seat's key, which the page knows. */
  getHashKey(): null {
    return null;
  }

  /** Kept for the next connection, unless the relay has never asked. */
  sendFollowerContext(body: FollowerContextBody): boolean {
    // Kept whether or not the frame goes out, so a context given during an outage goes up in
    // resume().
    if (this.follower.isAsked) this.followerContext = body;
    return this.follower.sendContext(body);
  }

  sendFollowerManual(body: FollowerManual): boolean {
    return this.follower.sendManual(body);
  }

  sendFollowerStop(): boolean {
    // Without this the next reconnect would send the old context and start the following again.
    this.followerContext = null;
    return this.follower.sendStop();
  }

  /**
   * Runs for each attempt. The client id holds the process id, so it is the same across reconnects
   * of one run of the program.
   */
  private async getAddress(): Promise<string> {
    const { scope, getToken } = this.options;
    const token = await getToken();
    if (!token) throw new Error('No token available');

    const address = relaySocketAddress(SEAT_EVENTS_PATH, {
      token,
      team_id: scope.teamId,
      seat_id: scope.seatId,
      client_id: `desktop-main-${process.pid}`,
      include_transcripts: 'true',
    });
    if (!address) throw new Error('No relay is set');
    return address;
  }

  /**
   * isAsked and the live item are not reset here, as the phone's session may have gone on and the
   * relay need not ask again.
   */
  private resume(): void {
    this.hasPhone = true;
    log.info('Connected to the seat');
    this.options.sink.status?.({ status: 'active' });

    // Comes from before the loss or from during it, and the relay may have missed it either way.
    if (this.followerContext) this.follower.sendContext(this.followerContext);
    this.liveItem.resend();
  }

  private receive(text: string): void {
    const message = parseJsonRecord(text);
    if (!message) return;

    const { sink, scope } = this.options;
    const { team_id: teamId } = message;
    // Only a frame that names a different team is dropped. One without a team_id, or with one that
    // is no string, goes on to the routing.
    if (typeof teamId === 'string' && teamId !== scope.teamId) {
      log.warn("Dropped another church's frame");
      return;
    }

    // Built per frame and placed before the caller's sink, so isAsked is set by the time the sink
    // hears of the request.
    const ownSink: FrameSink = {
      source_left: () => this.end('error'),
      error: ({ message }) => sink.status?.({ status: 'error', message }),
      follower_context_needed: () => {
        this.follower.isAsked = true;
      },
      live_item_needed: () => this.liveItem.answer(),
    };
    routeServerMessage(message, ownSink, sink);
  }

  private end(status: 'error' | 'lost'): void {
    // Must precede the status: on "error" or "lost" SourceManager switches to "off" without force,
    // and a phone that still counted as streaming would make it refuse.
    this.hasPhone = false;
    this.options.sink.status?.({ status });
  }
}

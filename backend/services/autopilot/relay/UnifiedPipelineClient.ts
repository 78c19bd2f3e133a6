/*
 * Runs the listening session for sound from this computer over one RelayLink. startSession() fixes
 * the scope, starts the link and returns a promise that the first opening, a loss or endSession()
 * settles. On each opening beginRelaySession() sends session_start with the stored context, under
 * a new key where hashing is on. Frames that arrive go first to the client's own handlers, then to
 * the caller's sink. When the link drops, judgeLoss() picks a retry or an end, and cleanUp() is
 * the common way out. The context and the last navigation outlive a session; the key does not.
 */
import { randomBytes } from 'node:crypto';
import { createLogger } from '@backend/utils/logger';
import type { ClientFrame, FollowerManual } from '@cloud/autopilot/clientFrames';
import type { FollowerContextBody, PlainHint, PlainSlide } from '@cloud/autopilot/context';
import {
  CLOSE_INACTIVITY_SHUTOFF,
  HASH_FORMAT_VERSION,
  MIC_STREAM_PATH,
  SESSION_CAPS,
} from '@cloud/autopilot/protocol';
import { parseJsonRecord } from '@shared/utils/parseJsonRecord';
import { encodeContextBody, type HashKey } from '../codes/encodeContext';
import { FollowerUplink } from './FollowerUplink';
import { type LiveItem, LiveItemUplink } from './LiveItemUplink';
import { type AfterLoss, RelayLink } from './RelayLink';
import type { RelayUplink } from './RelayUplink';
import { relaySocketAddress } from './relayAddress';
import { type FrameSink, routeServerMessage } from './routeServerMessage';

/** The seat that is listened for. */
export interface SeatScope {
  teamId: string;
  seatId: string;
}

interface PipelineOptions {
  getScope(): SeatScope;
  getToken(): Promise<string | null>;
  liveItem: LiveItem;
  /** Takes what the relay says, and how the connection fares as "status". */
  sink: FrameSink;
}

/**
 * Counted from the first sending, as a replay does not renew sentAt: a move sent 9 minutes before
 * a reconnect is replayed, but not on another reconnect 2 minutes later.
 */
const NAV_REPLAY_MAX_AGE_MS = 10 * 60_000;

const log = createLogger('UnifiedPipelineClient');

/**
 * Listening with this computer's microphone: sound goes up, and what was understood comes back. Every connection is a
 * new session for the relay, which is told everything again, under a new key.
 */
export class UnifiedPipelineClient implements RelayUplink {
  private readonly link: RelayLink;
  private readonly follower: FollowerUplink;
  private readonly liveItem: LiveItemUplink;

  private context: { slides: PlainSlide[]; hints: PlainHint[] } = { slides: [], hints: [] };
  private lastNav: { frame: ClientFrame; sentAt: number } | null = null;
  private hashKey: HashKey | null = null;
  private scope: SeatScope = { teamId: '', seatId: '' };
  /** Settles the start, until the first connection stands. */
  private starting: PromiseWithResolvers<boolean> | null = null;
  /** Since when nobody has had to say that the microphone is still wanted. */
  private wantedSince: number | null = null;
  /**
   * Set by the relay's shutoff frame or by the close code, whichever comes first, and cleared only
   * by the next startSession().
   */
  private isShutOff = false;

  constructor(private readonly options: PipelineOptions) {
    // Looks the link up when called, since the uplinks are built before the link exists.
    const send = (frame: ClientFrame) => this.link.send(frame);
    this.follower = new FollowerUplink(send);
    this.liveItem = new LiveItemUplink(options.liveItem, (kind) => send({ type: 'live_item', kind }));
    this.link = new RelayLink(
      {
        getAddress: () => this.getAddress(),
        opened: () => this.beginRelaySession(),
        received: (text) => this.receive(text),
        keepaliveFrame: () => ({ type: 'keepalive' }),
        lost: (error, code) => this.judgeLoss(error, code),
        retrying: () => options.sink.status?.({ status: 'reconnecting', message: 'Reconnecting…' }),
        gaveUp: () => {
          // Comes before the status, so that a sink that starts again at once does not have its
          // new session cleaned away.
          this.cleanUp();
          options.sink.status?.({ status: 'error', message: 'Detection paused — tap to resume.' });
        },
      },
      log,
    );
  }

  /**
   * Answers whether the relay listens now, which it does not when the session was ended meanwhile. The first connection
   * is not tried twice: the operator sees it fail, and can start again.
   */
  async startSession(): Promise<boolean> {
    // Settles a start that is still under way with false. It runs before the scope check, so a
    // start that throws there has still ended the old session.
    this.endSession();
    this.scope = this.options.getScope();
    if (!this.scope.teamId || !this.scope.seatId) {
      throw new Error('Unified pipeline not configured (missing companion scope/token)');
    }

    this.isShutOff = false;
    this.wantedSince = Date.now();
    // Must be set before the link starts: while it stands, judgeLoss() takes a loss for a failed
    // start and does not retry.
    this.starting = Promise.withResolvers();
    const { promise } = this.starting;
    this.link.start();
    return promise;
  }

  /** What the relay was told of the service stays, for the next session. */
  endSession(): void {
    // Goes out only on an open socket, so it has to come before cleanUp(), which closes it.
    this.link.send({ type: 'session_end' });
    this.cleanUp();
  }

  sendAudio(bytes: Uint8Array<ArrayBuffer>): void {
    // Nothing is buffered: sound that comes while the socket is not open is dropped.
    this.link.sendBinary(bytes);
  }

  /** Whatever the connection is like now, the relay gets to know it. */
  updateContext(slides: PlainSlide[], hints: PlainHint[]): void {
    // Stored before the check, because without an open socket the next session_start is what
    // carries it up.
    this.context = { slides, hints };
    if (!this.link.isOpen) return;

    this.link.send({ type: 'update_context', ...this.keyFields(false), ...this.contextBody() });
    log.info('Context updated', { slides: slides.length, hints: hints.length });
  }

  recordNavigation(book: string, chapter: number, verse?: number): void {
    const frame: ClientFrame = { type: 'nav', book, chapter, verse };
    // A move made while disconnected is not sent later, and the older one stays the one to replay.
    if (this.link.send(frame)) this.lastNav = { frame, sentAt: Date.now() };
  }

  sendSessionAliveAck(promptId: string): void {
    // An answer that did not go out must not restart the count, or the next session_start would
    // report too short a time.
    if (this.link.send({ type: 'session_alive_ack', promptId, by: 'desktop' })) this.wantedSince = Date.now();
  }

  sendVerseConfirmResolve(promptId: string, decision: 'confirm' | 'deny'): void {
    this.link.send({ type: 'verse_confirm_resolve', promptId, decision, by: 'desktop' });
  }

  /** That of the open session. */
  getHashKey(): HashKey | null {
    return this.hashKey;
  }

  sendFollowerContext(body: FollowerContextBody): boolean {
    return this.follower.sendContext(body);
  }

  sendFollowerManual(body: FollowerManual): boolean {
    return this.follower.sendManual(body);
  }

  sendFollowerStop(): boolean {
    return this.follower.sendStop();
  }

  syncLiveItem(): void {
    this.liveItem.sync();
  }

  /**
   * Runs for each attempt of the link, so the token is asked for anew while the scope stays that
   * of startSession(). A throw counts as a loss.
   */
  private async getAddress(): Promise<string> {
    const token = await this.options.getToken();
    if (!token) throw new Error('Unified pipeline: no auth token available');

    const address = relaySocketAddress(MIC_STREAM_PATH, {
      token,
      team_id: this.scope.teamId,
      seat_id: this.scope.seatId,
      include_verses: 'true',
      include_transcripts: 'true',
    });
    if (!address) throw new Error('Unified pipeline not configured');
    return address;
  }

  private beginRelaySession(): void {
    this.closeUplinks();
    // Has to precede session_start, as keyFields() and contextBody() both read it. 32 bytes give a
    // key of 64 hex characters, 8 bytes an id of 16.
    this.hashKey = isHashingOn()
      ? { hashKey: randomBytes(32).toString('hex'), hashKeyId: randomBytes(8).toString('hex') }
      : null;

    // The elapsed time spans reconnects: 5 minutes after the start, with no answer sent since, it
    // is 300000. A clock that was set back gives 0, not a negative number.
    this.link.send({
      type: 'session_start',
      ...this.keyFields(true),
      ...this.contextBody(),
      caps: SESSION_CAPS,
      onTimeElapsedMs: this.wantedSince === null ? 0 : Math.max(0, Date.now() - this.wantedSince),
    });
    if (this.lastNav && Date.now() - this.lastNav.sentAt < NAV_REPLAY_MAX_AGE_MS) {
      this.link.send(this.lastNav.frame);
    }

    log.info('Connected to the relay');
    this.options.sink.status?.({ status: 'connected' });
    this.starting?.resolve(true);
    this.starting = null;
  }

  private receive(text: string): void {
    const message = parseJsonRecord(text);
    if (!message) return;

    const { sink } = this.options;
    // These run before the caller's handler for the same frame, so isShutOff is already set when
    // the sink hears of a shutoff.
    const ownSink: FrameSink = {
      error: ({ message }) => sink.status?.({ status: 'error', message }),
      session_shutoff: () => {
        this.isShutOff = true;
      },
      follower_context_needed: () => {
        this.follower.isAsked = true;
      },
      live_item_needed: () => this.liveItem.answer(),
    };
    routeServerMessage(message, ownSink, sink);
  }

  private judgeLoss(error: Error, code?: number): AfterLoss {
    // Before the first opening the code of the loss does not matter: the caller of startSession()
    // gets the error.
    if (this.starting) {
      this.starting.reject(error);
      this.starting = null;
      this.cleanUp();
      return 'stay-closed';
    }

    // Reached without a shutoff frame before it, this close is reported here; after one, the sink
    // has already heard.
    if (code === CLOSE_INACTIVITY_SHUTOFF && !this.isShutOff) {
      this.isShutOff = true;
      this.options.sink.session_shutoff?.({ reason: 'inactivity' });
    }
    if (!this.isShutOff) return 'retry';

    log.info('Closed by the relay for inactivity');
    this.cleanUp();
    return 'stay-closed';
  }

  /**
   * Stopping the link raises its run, so no retry follows when this is called from within
   * judgeLoss(). A start that is still pending resolves to false instead of failing.
   */
  private cleanUp(): void {
    this.link.stop();
    this.closeUplinks();
    this.hashKey = null;
    this.wantedSince = null;
    this.starting?.resolve(false);
    this.starting = null;
  }

  /**
   * Also called at each opening, since what one session asked for does not hold for the next.
   */
  private closeUplinks(): void {
    this.follower.isAsked = false;
    this.liveItem.reset();
  }

  /** The key itself goes up once, at the start of the session. */
  private keyFields(withKey: boolean) {
    if (!this.hashKey) return {};
    const { hashKey, hashKeyId } = this.hashKey;
    return { ...(withKey && { hashKey }), hashKeyId, hashFormatVersion: HASH_FORMAT_VERSION };
  }

  private contextBody() {
    const { slides, hints } = this.context;
    // Uses the key whose id keyFields() puts in the same frame. Without a key the context goes up
    // in plain.
    return this.hashKey ? encodeContextBody(slides, hints, this.hashKey.hashKey) : this.context;
  }
}

function isHashingOn(): boolean {
  // Only the exact text 'false' turns it off: unset, '0' and 'FALSE' leave it on. It is read at
  // each opening.
  return process.env.TIMELINE_HASHING !== 'false';
}

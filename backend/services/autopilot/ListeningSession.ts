import type { ActivityClient } from '@backend/services/activity/ActivityClient';
import type { SessionTranscriptLogger } from '@backend/services/sessionTranscripts/SessionTranscriptLogger';
import { createLogger } from '@backend/utils/logger';
import type { ListeningStatus } from '@shared/autopilot/listening';
import { listeningChannels } from '@shared/bridge/ai';
import { errorMessage, errorName } from '@shared/utils/errorName';
import type { UnifiedPipelineClient } from './relay/UnifiedPipelineClient';
import type { TellPages } from './tellPages';
import type { VerseIngest } from './verses/VerseIngest';

interface ListeningOptions {
  client: Pick<UnifiedPipelineClient, 'startSession' | 'endSession' | 'sendAudio' | 'updateContext'>;
  transcript: Pick<SessionTranscriptLogger, 'start'>;
  verses: Pick<VerseIngest, 'reset'>;
  activity: Pick<ActivityClient, 'enqueue' | 'startAutoFlush' | 'stopAutoFlush'>;
  tellPages: TellPages;
}

/** What a transcript is labelled with. */
export const SESSION_LABEL = 'smart';

const PROVIDER = 'unified-pipeline';
const STOP_REASON = /^[a-z0-9][a-z0-9-]{0,47}$/;

const log = createLogger('ListeningSession');

/** One stretch of listening with this computer's microphone, and its status, which the page shows. */
export class ListeningSession {
  private state: ListeningStatus = { status: 'idle' };
  /** Rises with every start and stop, so that an overtaken start changes nothing. */
  private run = 0;
  private listeningSince: number | null = null;
  private endTranscript: (reason: string) => void = () => {};

  constructor(private readonly options: ListeningOptions) {}

  get isListening(): boolean {
    return this.state.status === 'listening';
  }

  /** How it went is told as the status. */
  async start(): Promise<void> {
    const { client, transcript } = this.options;
    this.run += 1;
    const { run } = this;
    this.setState({ status: 'connecting', provider: PROVIDER });

    try {
      const isOpen = await client.startSession();
      if (run !== this.run) return;
      if (!isOpen) return this.setState({ status: 'idle' });

      this.endTranscript = transcript.start(SESSION_LABEL);
      this.setListening();
      this.reportStart();
    } catch (error) {
      log.error('Listening could not start', { error: errorName(error) });
      if (run === this.run) this.setState({ status: 'error', message: errorMessage(error) });
    }
  }

  stop(reason = ''): void {
    const { client, verses } = this.options;
    this.run += 1;

    const knownReason = STOP_REASON.test(reason) ? reason : 'user-stopped';
    this.endTranscript(knownReason);
    verses.reset();
    client.endSession();
    // The next session must not go by the slides of this one.
    client.updateContext([], []);
    this.setState({ status: 'idle' });
    this.reportEnd(knownReason);
  }

  /** The page that held the microphone is gone. The relay would go on waiting for a sound, and keep the seat busy. */
  endWithPage(): void {
    if (this.state.status !== 'idle') this.stop('page-gone');
  }

  sendAudio(bytes: Uint8Array<ArrayBuffer>): void {
    if (this.isListening) this.options.client.sendAudio(bytes);
  }

  /** What the relay, or the connection to it, says of itself. */
  noteRelayStatus(status: string, message?: string): void {
    const { status: current } = this.state;
    log.info('Relay status', status);

    if (status === 'error') {
      this.setState({ status: 'error', message: message ?? 'AutoPilot pipeline error' });
    } else if (status === 'reconnecting' && current !== 'idle' && current !== 'error') {
      this.setState({ status: 'reconnecting', message });
    } else if (status === 'connected' && current === 'reconnecting') {
      this.setListening();
    }
  }

  private reportStart(): void {
    const { activity } = this.options;
    this.listeningSince = Date.now();
    activity.enqueue({
      event_type: 'session_start',
      source: 'desktop',
      metadata: { session_type: 'stt', provider: PROVIDER },
    });
    activity.startAutoFlush();
  }

  private reportEnd(reason: string): void {
    if (this.listeningSince === null) return;

    const { activity } = this.options;
    const seconds = Math.round((Date.now() - this.listeningSince) / 1000);
    this.listeningSince = null;
    activity.enqueue({
      event_type: 'session_end',
      source: 'desktop',
      metadata: { session_type: 'stt', duration_seconds: seconds, reason },
    });
    activity.stopAutoFlush();
  }

  private setListening(): void {
    this.setState({ status: 'listening', provider: PROVIDER, fallbackReady: false });
  }

  private setState(state: ListeningStatus): void {
    this.state = state;
    this.options.tellPages(listeningChannels.onLiveScriptureStatus, state);
  }
}

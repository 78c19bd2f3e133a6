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
    } catch (error) {
      log.error('Listening could not start', { error: errorName(error) });
      if (run === this.run) this.setState({ status: 'error', message: errorMessage(error) });
    }
  }

  stop(reason = ''): void {
    const { client, verses } = this.options;
    this.run += 1;

    this.endTranscript(STOP_REASON.test(reason) ? reason : 'user-stopped');
    verses.reset();
    client.endSession();
    // The next session must not go by the slides of this one.
    client.updateContext([], []);
    this.setState({ status: 'idle' });
  }

  sendAudio(bytes: Uint8Array): void {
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

  private setListening(): void {
    this.setState({ status: 'listening', provider: PROVIDER, fallbackReady: false });
  }

  private setState(state: ListeningStatus): void {
    this.state = state;
    this.options.tellPages(listeningChannels.onLiveScriptureStatus, state);
  }
}

import { ListeningSession } from '@backend/services/autopilot/ListeningSession';
import { pushRelayFrames } from '@backend/services/autopilot/pushRelayFrames';
import { UnifiedPipelineClient } from '@backend/services/autopilot/relay/UnifiedPipelineClient';
import type { TellPages } from '@backend/services/autopilot/tellPages';
import { VerseIngest } from '@backend/services/autopilot/verses/VerseIngest';
import type { BibleDatabase } from '@backend/services/bible/BibleDatabase';
import { getCompanionScope } from '@backend/services/cloud/companionScope';
import { getIdToken } from '@backend/services/cloud/tokenSource';
import { SessionTranscriptLogger } from '@backend/services/sessionTranscripts/SessionTranscriptLogger';
import { sessionTranscriptsDir } from '@backend/services/sessionTranscripts/transcriptFormat';
import { listeningChannels } from '@shared/bridge/ai';
import { LiveScriptureHandler } from '../handlers/LiveScriptureHandler';
import type { IPCRegistry } from '../IPCRegistry';
import { pushToAll } from '../pushTo';
import type { IpcDependencies } from './dependencies';

/** Lets the page have the relay listen to the service. */
export function registerAutopilotChannels(
  registry: IPCRegistry,
  { shell, paths, onQuit }: IpcDependencies,
  bibles: BibleDatabase,
): void {
  const tellPages: TellPages = (channel, payload) => pushToAll(shell.windows, channel, payload);
  const transcript = new SessionTranscriptLogger(sessionTranscriptsDir(paths.userData));
  const verses = new VerseIngest({ bibles, transcript, tellPages });

  const client = new UnifiedPipelineClient({
    getScope: getCompanionScope,
    getToken: getIdToken,
    liveItem: { kind: null },
    sink: {
      ...pushRelayFrames(tellPages),
      verse: (verse) => verses.ingest(verse),
      transcript(chunk) {
        const { text, isFinal, confidence, provider } = chunk;
        transcript.logTranscript({ text, isFinal, confidence, provider, timestamp: Date.now() });
        if (isFinal) verses.followReading(text);
        tellPages(listeningChannels.onTranscript, chunk);
      },
      ears_frame: (frame) => tellPages(listeningChannels.onEarsFrame, frame),
      status: ({ status, message }) => session.noteRelayStatus(status, message),
    },
  });
  const session = new ListeningSession({ client, transcript, verses, tellPages });

  registry.register(new LiveScriptureHandler(session, client));
  onQuit('listening', () => {
    transcript.stop('cleanup');
    client.endSession();
  });
}

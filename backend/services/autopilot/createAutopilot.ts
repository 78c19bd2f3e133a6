/*
 * Wires the relay client, the listening session, the verse intake, the transcript and the input
 * sources into one object. Frames from the relay enter through a sink: the local client and each
 * phone source have their own, both built on a common one that notes verse questions and passes
 * frames to the pages. The two share one transcript logger, one verse intake and one live item.
 * Parts refer to each other through callbacks, so the order in which they are created matters.
 */
import type { ActivityClient } from '@backend/services/activity/ActivityClient';
import type { BibleDatabase } from '@backend/services/bible/BibleDatabase';
import { getCompanionScope } from '@backend/services/cloud/companionScope';
import { getLastingIdToken } from '@backend/services/cloud/tokenSource';
import { SessionTranscriptLogger } from '@backend/services/sessionTranscripts/SessionTranscriptLogger';
import type { ServerFrames } from '@cloud/autopilot/serverFrames';
import type { InputSource } from '@shared/autopilot/listening';
import { inputSourceChannels, listeningChannels } from '@shared/bridge/ai';
import { ListeningSession, SESSION_LABEL } from './ListeningSession';
import { pushRelayFrames } from './pushRelayFrames';
import type { LiveItem } from './relay/LiveItemUplink';
import type { FrameSink } from './relay/routeServerMessage';
import { UnifiedPipelineClient } from './relay/UnifiedPipelineClient';
import { RemoteMicSource } from './sources/RemoteMicSource';
import { SourceManager } from './sources/SourceManager';
import type { TellPages } from './tellPages';
import { VerseIngest } from './verses/VerseIngest';

interface AutopilotOptions {
  bibles: BibleDatabase;
  transcriptsDir: string;
  activity: ActivityClient;
  tellPages: TellPages;
}

export type Autopilot = ReturnType<typeof createAutopilot>;

/** Everything that listens to a service, by this computer's microphone or by a phone's. */
export function createAutopilot({ bibles, transcriptsDir, activity, tellPages }: AutopilotOptions) {
  // The client, the phone sources and the caller hold this same object, so its kind has to be
  // changed in place; a new object would not reach them.
  const liveItem: LiveItem = { kind: null };
  const transcript = new SessionTranscriptLogger(transcriptsDir);
  const verses = new VerseIngest({ bibles, transcript, activity, tellPages });

  const writeDown = ({ text, isFinal, confidence, provider }: ServerFrames['transcript']) => {
    transcript.logTranscript({ text, isFinal, confidence, provider, timestamp: Date.now() });
    // Partial chunks are logged but do not count as speech heard. The pages get no words with this
    // signal, so it can serve the phone as well.
    if (isFinal && text.trim()) tellPages(listeningChannels.onSpeechHeard, undefined);
  };
  const pushed = pushRelayFrames(tellPages);
  // The two confirm handlers must come after the spread to replace the pushed ones. They note the
  // frame for the verses first and then call the pushed handler themselves, or the pages would not
  // hear of it.
  const commonSink: FrameSink = {
    ...pushed,
    verse_confirm(question) {
      verses.noteQuestion(question);
      pushed.verse_confirm?.(question);
    },
    verse_confirm_resolved(answer) {
      verses.noteAnswer(answer);
      pushed.verse_confirm_resolved?.(answer);
    },
  };

  const client = new UnifiedPipelineClient({
    getScope: getCompanionScope,
    getToken: getLastingIdToken,
    liveItem,
    sink: {
      ...commonSink,
      verse: (verse) => verses.ingest(verse),
      transcript(chunk) {
        writeDown(chunk);
        // Partial text may still change, so only final chunks are followed as a reading.
        if (chunk.isFinal) verses.followReading(chunk.text);
        tellPages(listeningChannels.onTranscript, chunk);
      },
      ears_frame: (frame) => tellPages(listeningChannels.onEarsFrame, frame),
      // The session is declared further down, since it needs the client. This works because the
      // name is read when a status arrives, and would throw if the client reported one while being
      // constructed.
      status: ({ status, message }) => session.noteRelayStatus(status, message),
    },
  });
  const session = new ListeningSession({ client, transcript, verses, activity, tellPages });

  // Null while no phone transcript is open.
  let endPhoneTranscript: ((reason: string) => void) | null = null;
  const sources = new SourceManager({
    local: client,
    // Goes through the session and not straight to the client, so that the transcript, the verses
    // and the page's status are ended too.
    endLocalSession: () => session.stop('input-source-switch'),
    // The scope is read once for each phone source, while the local client is given the function
    // to ask again.
    createPhone: (onStatus) =>
      new RemoteMicSource({
        scope: getCompanionScope(),
        getToken: getLastingIdToken,
        liveItem,
        // What a phone hears is written down, and else stays out of sight.
        sink: {
          ...commonSink,
          verse: (verse) => verses.ingest(verse, 'mobile'),
          transcript: writeDown,
          status: ({ status }) => onStatus(status),
        },
      }),
    phoneLost: () => tellPages(inputSourceChannels.onPhoneLost, undefined),
    announce(source: InputSource) {
      tellPages(inputSourceChannels.subscribe, source);

      if (source === 'mobile-mic') {
        // A repeated announcement of the phone keeps the transcript that is already open.
        endPhoneTranscript ??= transcript.start(SESSION_LABEL);
      } else {
        // Turning listening off and moving to another source end the transcript with different
        // reasons. Without an open one nothing is called.
        endPhoneTranscript?.(source === 'off' ? 'phone-mic-off' : 'phone-mic-left');
        endPhoneTranscript = null;
      }
    },
  });

  return {
    client,
    session,
    sources,
    liveItem,
    /** Before the program ends. */
    cleanUp(): void {
      // Ends the transcript and the connection directly, so no idle status goes to the pages and
      // no session end is queued as activity.
      transcript.stop('cleanup');
      client.endSession();
    },
  };
}

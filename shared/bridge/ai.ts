import { followerManualSchema, liveItemKindSchema } from '@cloud/autopilot/clientFrames';
import {
  type CodedFollowerContext,
  type CodedHint,
  type CodedSlide,
  followerContextBodySchema,
  type PlainFollowerContext,
  type PlainHint,
  type PlainSlide,
} from '@cloud/autopilot/context';
import { MAX_AUDIO_CHUNK_BYTES } from '@cloud/autopilot/protocol';
import type { ServerFrames } from '@cloud/autopilot/serverFrames';
import { z } from 'zod';
import {
  INPUT_SOURCES,
  type InputSource,
  type ListeningStatus,
  type VerseGroupPayload,
  type VersePayload,
} from '../autopilot/listening';
import { isRecord } from '../utils/isRecord';
import { type Failure, invoke, push, type Result, refusing, send } from './contract';

/** The slides and the likely verses of a service. An entry without its fields is left out. */
export interface AutopilotContext {
  slides: PlainSlide[];
  hints: PlainHint[];
}

/** A seat's own key, under which a phone's session is told of the service. */
interface SeatHashKey {
  hashKey: string;
  hashKeyId: string;
}

const hashKey = z.string().min(1);

/** Listening with this computer's microphone, and whatever is heard by it or by a phone. */
export const listeningChannels = {
  /** Both only answer, for a page that takes the pipeline for something to be started apart from listening. */
  startPipeline: invoke('ai:start-pipeline').returns<Result>(),
  stopPipeline: invoke('ai:stop-pipeline').returns<Result>(),
  /** How it goes comes as `onLiveScriptureStatus`. */
  startListening: invoke('ai:start-listening').returns(),
  /** `reason` is a few words joined by hyphens, as in "mic-open-failed". */
  stopListening: invoke('ai:stop-listening', z.string().optional().catch(undefined)).returns(),
  /** 16 kHz, mono, signed 16-bit samples. What comes while nobody listens is dropped. */
  sendAudioChunk: send('ai:audio-chunk', z.instanceof(Uint8Array).refine(isAudioChunk)),
  setAutopilotContext: invoke(
    'ai:set-autopilot-context',
    z.custom<AutopilotContext>(isRecord, 'ai:set-autopilot-context: payload must be { slides, hints }'),
  ).returns<Result>(),
  /** The operator opened a verse or a chapter. `error` is "no-session" while nobody listens. */
  recordNavigation: invoke(
    'ai:record-navigation',
    refusing('invalid-book', z.string().regex(/\S/)),
    refusing('invalid-chapter', z.number().min(1)),
    refusing('invalid-verse', z.int().min(1).optional()),
  ).returns<Result>(),
  resolveVerseConfirm: invoke(
    'ai:resolve-verse-confirm',
    refusing('invalid-promptId', z.string().min(1)),
    refusing('invalid-decision', z.enum(['confirm', 'deny'])),
  ).returns<Result>(),

  getTimelineSsotConfig: invoke('ai:timeline-ssot-config').returns<{ publishEnabled: boolean }>(),
  /** Codes the service for the seat's document, where a phone's session finds it. */
  encodeTimelineCodes: invoke(
    'ai:encode-timeline-codes',
    refusing(
      'ai:encode-timeline-codes: payload must be { slides, hints, hashKey, hashKeyId }',
      z.custom<AutopilotContext & SeatHashKey>(
        (value) =>
          z
            .object({
              slides: z.array(z.unknown()),
              hints: z.array(z.unknown()),
              hashKey,
              hashKeyId: hashKey,
            })
            .safeParse(value).success,
      ),
    ),
  ).returns<
    Result<
      | { enabled: false }
      | {
          enabled: true;
          slides: CodedSlide[];
          hints: CodedHint[];
          hashKeyId: string;
          hashFormatVersion: number;
        }
    >
  >(),

  onLiveScriptureStatus: push<ListeningStatus>('ai:live-scripture-status'),
  onVerseDetected: push<VersePayload>('ai:verse-detected'),
  onVerseGroupDetected: push<VerseGroupPayload>('ai:verse-group-detected'),
  /** The whole group, larger than it was. */
  onVerseGroupUpdated: push<VerseGroupPayload>('ai:verse-group-updated'),
  /** Somebody was understood, by whichever microphone. It brings no words. */
  onSpeechHeard: push('ai:speech-heard'),
  onTranscript: push<ServerFrames['transcript']>('ai:transcript'),
  onEarsFrame: push<ServerFrames['ears_frame']>('ai:ears-frame'),
  onSlideCommand: push<ServerFrames['slide_command']>('ai:slide-command'),
  onVerseList: push<ServerFrames['verse_list']['verses']>('ai:verse-list'),
  onChaosEvent: push<ServerFrames['chaos_event']>('ai:chaos-event'),
  onVerseConfirm: push<ServerFrames['verse_confirm']>('ai:verse-confirm'),
  onVerseConfirmResolved: push<ServerFrames['verse_confirm_resolved']>('ai:verse-confirm-resolved'),
  onBookPending: push<ServerFrames['book_pending']>('ai:book-pending'),
  onBookPendingResolved: push<ServerFrames['book_pending_resolved']>('ai:book-pending-resolved'),
  /** Answered by `inputSourceAPI.sessionAliveAck`. */
  onConfirmAlive: push<ServerFrames['confirm_alive']>('ai:confirm-alive'),
  onSessionShutoff: push<ServerFrames['session_shutoff']>('ai:session-shutoff'),
};

/** The song follower: it hears which song is sung, and asks for the songs of the service first. */
export const songFollowerChannels = {
  onFollowerContextNeeded: push<ServerFrames['follower_context_needed']>('ai:follower-context-needed'),
  onFollowerCommand: push<ServerFrames['follower_command']>('ai:follower-command'),
  onFollowerState: push<ServerFrames['follower_state']>('ai:follower-state'),
  /** Turns the songs' words into codes. Not enabled while there is no session to code them for. */
  encodeFollowerContext: invoke(
    'ai:encode-follower-context',
    z.custom<PlainFollowerContext & Partial<SeatHashKey>>(isRecord, 'Expected a record'),
  ).returns<{ enabled: false } | ({ enabled: true } & CodedFollowerContext)>(),
  /** `ok` tells whether it went out, which it does only after `onFollowerContextNeeded`. */
  sendFollowerContext: invoke(
    'ai:follower-context',
    refusing('invalid_follower_context', followerContextBodySchema),
  ).returns<Result>(),
  sendFollowerManual: invoke(
    'ai:follower-manual',
    refusing('invalid_follower_manual', followerManualSchema),
  ).returns<Result>(),
  sendFollowerStop: invoke('ai:follower-stop').returns<Result>(),
  /** What is on the screens: during a song, the relay records silence. */
  sendLiveItem: invoke(
    'ai:live-item',
    refusing('invalid_live_item_kind', liveItemKindSchema),
  ).returns<Result>(),
};

/** `inputSourceAPI`: which microphone is listened to. */
export const inputSourceChannels = {
  /** `active` is the source in force afterwards, which need not be the one asked for. */
  set: invoke(
    'inputSource:set',
    refusing('invalid_source', z.enum(INPUT_SOURCES)),
    z.literal(true).optional().catch(undefined),
  ).returns<Result<{ active: InputSource }> | (Failure & { active: InputSource })>(),
  get: invoke('inputSource:get').returns<Result<{ active: InputSource }>>(),
  subscribe: push<InputSource>('inputSource:changed'),
  /** Listening has ended because the phone could not be reached. Its microphone may still be on. */
  onPhoneLost: push('inputSource:phoneLost'),
  /** Asks the phone to turn its microphone off. */
  stopRemote: invoke('inputSource:stopRemote').returns<Result>(),
  /** "Keep going", in answer to `onConfirmAlive`. */
  sessionAliveAck: invoke(
    'inputSource:sessionAliveAck',
    refusing('invalid_prompt_id', z.string().min(1)),
  ).returns<Result>(),
};

function isAudioChunk({ length }: Uint8Array): boolean {
  return length > 0 && length <= MAX_AUDIO_CHUNK_BYTES;
}

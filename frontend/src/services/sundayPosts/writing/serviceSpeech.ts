/*
 * Asks for the words spoken in a service and reduces the reply to runs, a count of cut chunks and
 * whether speech was unavailable. The request carries a time window, kept within the longest that
 * may be asked for, and the spans in which songs or verses were on screen. An earlier service can
 * bring its own spans, or say that it has no speech at all.
 */
import type { ServiceSpeech, ServiceSpeechRequest, SpokenRun } from '@shared/bridge/sundayPosts';
import type { AiredEntry, ServiceRecord } from '@shared/serviceRecord/serviceRecord';
import { MAX_SPEECH_WINDOW_MS } from '@shared/sundayPosts/limits';
import { isScriptureKind, isSongKind } from '@shared/timeline/slideKinds';
import type { PastServiceDraft } from './weekDraftTypes';

type ScreenSpan = ServiceSpeechRequest['screenSpans'][number];

/** When songs and verses were on screen: each until the next slide. */
function screenSpansOf({ aired, snapshot }: ServiceRecord, endMs: number): ScreenSpan[] {
  // A slide's own kind may not tell that it belongs to a song or a scripture item, so the kind of
  // its item is looked up as well.
  const kindOfItem = new Map(snapshot?.items.map(({ id, kind }) => [id, kind]));
  const kindOf = ({ kind, groupId, ref }: AiredEntry): ScreenSpan['kind'] => {
    const groupKind = groupId ? kindOfItem.get(groupId) : undefined;
    if (isSongKind(kind) || groupKind === 'song') return 'song';
    return isScriptureKind(kind) || ref || groupKind === 'scripture' ? 'verse' : undefined;
  };

  // Sorted first, since each span ends where the next entry begins.
  const inOrder = aired.toSorted((a, b) => a.at - b.at);
  return inOrder.flatMap((entry, index) => {
    const kind = kindOf(entry);
    const endsAt = inOrder[index + 1]?.at ?? endMs;
    // Other slides give no span but still end the one before. The end is never earlier than the
    // start, even for an entry later than the end of the service.
    return kind ? [{ startMs: entry.at, endMs: Math.max(entry.at, endsAt), kind }] : [];
  });
}

/** A morning and an evening in one record can be longer than may be asked for. Then the longest sitting is. */
function speechWindowOf({ startedAt, endedAt, sittings }: ServiceRecord): { fromMs: number; toMs: number } {
  const whole = { fromMs: startedAt, toMs: endedAt ?? startedAt };
  if (whole.toMs - whole.fromMs <= MAX_SPEECH_WINDOW_MS) return whole;

  const lengthOf = (sitting: (typeof sittings)[number]) => sitting.endedAt - sitting.startedAt;
  // Without any sittings the window starts with the service. Either way it is cut at the end, so
  // the opening is what remains.
  const longest = sittings.toSorted((a, b) => lengthOf(b) - lengthOf(a))[0] ?? {
    startedAt,
    endedAt: whole.toMs,
  };
  return {
    fromMs: longest.startedAt,
    toMs: Math.min(longest.endedAt, longest.startedAt + MAX_SPEECH_WINDOW_MS),
  };
}

interface SpeechReply extends Partial<ServiceSpeech> {
  ok: boolean;
}

export type ReadServiceSpeech = (request: ServiceSpeechRequest) => Promise<SpeechReply>;

export interface HeardSpeech {
  runs: readonly SpokenRun[];
  cutChunks: number;
  /** Asked for, and not to be had. */
  isUnavailable: boolean;
}

const SILENCE: HeardSpeech = { runs: [], cutChunks: 0, isUnavailable: false };

/** The sermon's words. Without the check against the library's songs there are none. */
export async function hearService(
  record: ServiceRecord,
  past: PastServiceDraft | null,
  readServiceSpeech: ReadServiceSpeech,
): Promise<HeardSpeech> {
  // Having no speech is not a failure here: the reader is not called and nothing is reported as
  // unavailable.
  if (past && !past.hasSpeech) return SILENCE;

  const window = speechWindowOf(record);
  const reply = await readServiceSpeech({
    ...window,
    screenSpans: past?.screenSpans ?? screenSpansOf(record, record.endedAt ?? record.startedAt),
    ...(past && { pastService: true, extraLyricRunKeys: past.extraLyricRunKeys }),
  });
  // Runs that came without the lyric check are thrown away too, because sung words could then pass
  // for spoken ones.
  if (!reply.ok || reply.lyricCheck === 'unavailable' || !reply.runs)
    return { ...SILENCE, isUnavailable: true };
  return { runs: reply.runs, cutChunks: reply.cutChunks ?? 0, isUnavailable: false };
}

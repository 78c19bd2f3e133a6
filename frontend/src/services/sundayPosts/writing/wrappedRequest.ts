/*
 * Builds the request for Sunday wrapped from the speech of the service, and keeps the maps that
 * the reply is later checked against. Runs are split into sentences, cleaned, filtered and
 * numbered, and each verse is tied to the sentence spoken nearest to its airing. The maps and the
 * request come from the same entries, so an id or reference in the reply can be looked up exactly
 * as it was sent.
 */
import { SOCIAL_WRAPPED_LIMITS as LIMITS, type WrappedRequest } from '@cloud/postWriter';
import type { SpokenRun } from '@shared/bridge/sundayPosts';
import { findOverlap } from '@shared/sundayPosts/wordOverlap';
import {
  cleanSpokenSentence,
  type SpokenSentence,
  wholeSentences,
} from '@/utils/sundayPosts/writing/spokenSentences';
import type { GatheredContent, GatheredVerse } from './gatherPostSources';
import { sentChurchName } from './gatherWeekRequest';
import { count, type WeekDraftInput, type WrappedReport } from './weekDraftTypes';

/** A request with what its answer is checked against. */
export interface BuiltWrappedRequest {
  request: WrappedRequest;
  sentences: ReadonlyMap<string, SpokenSentence>;
  verses: ReadonlyMap<string, GatheredVerse>;
}

/** The whole sermon in numbered sentences. Null when there is nothing to ask, which the report then explains. */
export function buildWrappedRequest(
  { wrapped: plan, record, options, churchName }: WeekDraftInput,
  content: GatheredContent,
  runs: readonly SpokenRun[],
  report: WrappedReport,
): BuiltWrappedRequest | null {
  if (!plan) return null;

  // Set before the early returns, so each of them leaves 'not_sent' behind. Without a plan the
  // report is left as it came.
  report.status = 'not_sent';
  if (!content.quotesAllowed) return null;

  const usable = runs.flatMap((run) => sendableSentences(run, content, report));
  // The limit keeps the beginning: what is over it is the end of the speech, and the number left
  // out goes into the report.
  const sent = usable.slice(0, LIMITS.sentences);
  if (usable.length > sent.length) {
    count(report.dropped, 'sentence_over_request_limit', usable.length - sent.length);
  }
  if (sent.length === 0) return null;

  // Ids run from s1 without gaps over the sentences that are sent, not over those that were
  // spoken.
  const sentences = new Map(sent.map((sentence, index) => [`s${index + 1}`, sentence]));
  // The cut comes before the map, so a repeated reference uses up a place, and its later entry
  // wins.
  const verses = new Map(
    content.verses.map((verse) => [verse.reference, verse] as const).slice(0, LIMITS.verses),
  );
  const name = sentChurchName(churchName);
  report.status = 'ok';
  report.sentencesSent = sentences.size;

  return {
    sentences,
    verses,
    request: {
      sentences: [...sentences].map(([id, { text }]) => ({ id, text })),
      verses: [...verses.values()].map(({ reference, translation }) => {
        const airedAt = record.aired.find(({ ref }) => ref === reference)?.at;
        // Compared with undefined because 0 is a valid airing time.
        const nearSentence = airedAt === undefined ? undefined : nearestSentence(sentences, airedAt);
        return { ref: reference, version: translation, ...(nearSentence && { nearSentence }) };
      }),
      writingStyle: options.writingStyle,
      ...(name && { churchName: name }),
      guestSpeaker: false,
      want: plan.want,
      ...(plan.maxFrames !== undefined && { maxFrames: plan.maxFrames }),
    },
  };
}

function sendableSentences(
  run: SpokenRun,
  { overlap }: GatheredContent,
  report: WrappedReport,
): SpokenSentence[] {
  const drop = (reason: string) => count(report.dropped, `sentence_${reason}`);

  return wholeSentences(run, drop).flatMap((sentence) => {
    const text = cleanSpokenSentence(sentence.text);
    if (!text) return [];

    // Judged on the cleaned text, which is also what is sent. Text that cleaning leaves empty was
    // passed over above without a count.
    const problem = /[\r\n]/.test(text)
      ? 'multi_line'
      : text.length > LIMITS.sentenceChars
        ? 'too_long'
        : findOverlap(text, overlap);
    if (problem) drop(problem);
    return problem ? [] : [{ ...sentence, text }];
  });
}

function nearestSentence(sentences: ReadonlyMap<string, SpokenSentence>, timeMs: number): string | undefined {
  let nearest: string | undefined;
  let distance = Number.POSITIVE_INFINITY;
  for (const [id, { atMs }] of sentences) {
    // On a tie the earlier entry stays: with sentences at 1000 and 3000 and a verse at 2000, the
    // first is taken.
    if (Math.abs(atMs - timeMs) >= distance) continue;
    nearest = id;
    distance = Math.abs(atMs - timeMs);
  }
  return nearest;
}

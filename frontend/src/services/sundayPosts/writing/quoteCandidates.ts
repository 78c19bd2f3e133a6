/*
 * Picks the sentences of a sermon that are offered to the writer as quotes. Each run is split into
 * sentences, which are cleaned and tested one by one; of those that pass, repeats are merged and
 * the rest is thinned to the request limit. Whatever falls out on the way is counted by reason in
 * the counts that the caller hands in. Spoken order is kept throughout, since every step filters
 * the list and none sorts it.
 */
import { SOCIAL_POST_REQUEST_LIMITS, type WeekRequest } from '@cloud/postWriter';
import type { SpokenRun } from '@shared/bridge/sundayPosts';
import { findOverlap, type OverlapSources } from '@shared/sundayPosts/wordOverlap';
import { countsOf } from '@shared/utils/collections/counting';
import { holdsScriptureReference } from '@/utils/sundayPosts/writing/citedReferences';
import {
  cleanSpokenSentence,
  holdsBottomLineMarker,
  isOnlyBottomLineMarker,
  quoteShapeProblem,
  sentenceKey,
  wholeSentences,
} from '@/utils/sundayPosts/writing/spokenSentences';
import { type Counts, count } from './weekDraftTypes';

type QuoteCandidate = WeekRequest['quoteCandidates'][number];
type Sentence = Omit<QuoteCandidate, 'id'>;

const MAX_CANDIDATES = SOCIAL_POST_REQUEST_LIMITS.quoteCandidates;

/** The sentences of a sermon that could be quoted, in the order in which they were said. */
export function quoteCandidatesOf(
  runs: readonly SpokenRun[],
  overlap: OverlapSources,
  dropped: Counts,
): QuoteCandidate[] {
  const drop = (reason: string, by?: number) => count(dropped, `candidate_${reason}`, by);
  const sentences = runs.flatMap((run) => quotableSentences(run, overlap, drop));

  const timesSaid = countsOf(sentences.map(({ text }) => sentenceKey(text)));
  // A later saying overwrites an earlier one under the same key, so the last is kept. A sentence
  // said three times stays once, at its last place, and two are counted as dropped.
  const lastSaid = new Map(sentences.map((sentence) => [sentenceKey(sentence.text), sentence]));
  const distinct = sentences.filter((sentence) => lastSaid.get(sentenceKey(sentence.text)) === sentence);
  if (distinct.length < sentences.length) drop('repeated_earlier', sentences.length - distinct.length);

  const candidates = distinct.map((sentence): Sentence => {
    const isRepeated = (timesSaid.get(sentenceKey(sentence.text)) ?? 0) > 1;
    // Takes the place of a 'flagged' emphasis, since a sentence carries only one.
    return isRepeated ? { ...sentence, emphasis: 'repeated' } : sentence;
  });
  const sent = withinLimit(candidates);
  if (sent.length < candidates.length) drop('over_request_limit', candidates.length - sent.length);
  // Ids are given after the thinning, so they run from q1 without gaps.
  return sent.map((sentence, index) => ({ id: `q${index + 1}`, ...sentence }));
}

function quotableSentences(
  run: SpokenRun,
  overlap: OverlapSources,
  drop: (reason: string) => void,
): Sentence[] {
  // Starts anew with each run, so a marker at the end of one run does not flag the first sentence
  // of the next.
  let isAnnounced = false;

  return wholeSentences(run, drop).flatMap(({ text: spoken, lowConfidence }) => {
    const text = cleanSpokenSentence(spoken);
    const isMarked = holdsBottomLineMarker(text);
    const isFlagged = isMarked || isAnnounced;
    // Set before the sentence is tested, so that a sentence that is nothing but a marker is
    // dropped and still flags the one after it.
    isAnnounced = isMarked;

    const problem = problemOf(text, overlap);
    if (problem) {
      drop(problem);
      return [];
    }
    return [
      {
        text,
        ...(lowConfidence && { lowConfidence: true as const }),
        ...(isFlagged && { emphasis: 'flagged' as const }),
      },
    ];
  });
}

/**
 * The order decides which reason is counted, as only the first problem is given. The overlap
 * search comes last and its result, if there is one, is itself the reason.
 */
function problemOf(text: string, overlap: OverlapSources): string | null {
  if (isOnlyBottomLineMarker(text)) return 'bottom_line_marker';
  const shape = quoteShapeProblem(text);
  if (shape) return shape;
  return holdsScriptureReference(text) ? 'scripture_reference' : findOverlap(text, overlap);
}

/** The emphasised ones first, and then others from all over the sermon. */
function withinLimit(candidates: readonly Sentence[]): Sentence[] {
  const emphasised = candidates.filter(({ emphasis }) => emphasis);
  const others = candidates.filter(({ emphasis }) => !emphasis);
  // Emphasised sentences may fill the whole limit; the others share only the places they leave.
  const kept = new Set([
    ...spread(emphasised, MAX_CANDIDATES),
    ...spread(others, Math.max(0, MAX_CANDIDATES - emphasised.length)),
  ]);
  // Goes back to the full list, because the set holds the emphasised ones first and not in spoken
  // order.
  return candidates.filter((candidate) => kept.has(candidate));
}

/**
 * Keeps an item where the running share reaches the next whole number. With 10 items and room for
 * 4, these are the 3rd, 5th, 8th and 10th. A limit of zero keeps none.
 */
function spread<Item>(items: readonly Item[], most: number): Item[] {
  if (items.length <= most) return [...items];
  return items.filter(
    (_item, index) =>
      Math.floor(((index + 1) * most) / items.length) > Math.floor((index * most) / items.length),
  );
}

/*
 * Checks what the writer sent back, one story frame or the recap at a time, and turns it into a
 * picture source or a reason for refusing it. The form is checked with zod first, then the
 * sentence ids that the words rest on, then the words themselves: shape, overlap with other texts,
 * and length. Verses are looked up in what the request was built from, so the writer's own wording
 * of a verse is not used.
 */
import type { SocialPostType, WrappedFrameKind } from '@cloud/postWriter';
import { WRAPPED_FRAME_KINDS } from '@cloud/postWriter';
import { findOverlap, type OverlapReason, type OverlapSources } from '@shared/sundayPosts/wordOverlap';
import { isRecord } from '@shared/utils/isRecord';
import { z } from 'zod';
import { MAX_POINT_CHARS, MAX_POINTS } from '@/utils/sundayPosts/records/postDesign';
import { type PostSource, sermonLineOf } from '@/utils/sundayPosts/writing/postSource';
import { type Counts, count, type WeekDraftInput } from './weekDraftTypes';
import type { BuiltWrappedRequest } from './wrappedRequest';

const MAX_CAPTION_CHARS = 2200;
const SERMON_NOTE = 'From the sermon';

/**
 * A verse has no entry, since it is built from the gathered text and skips the checks for the
 * writer's words.
 */
const TYPE_OF_KIND: Record<Exclude<WrappedFrameKind, 'verse'>, SocialPostType> = {
  message: 'takeaway',
  point: 'takeaway',
  quote: 'quote',
  close: 'question',
};

const frameSchema = z.object({
  kind: z.enum(WRAPPED_FRAME_KINDS),
  words: z.string(),
  line: z.string().nullish(),
  reference: z.string().nullish(),
});

const recapSchema = z.object({ message: z.string(), caption: z.string(), points: z.array(z.string()) });

type WrappedFrame = z.infer<typeof frameSchema>;

export interface FrameChecks {
  built: BuiltWrappedRequest;
  overlap: OverlapSources;
  credit: { line: string; isChurchName: boolean };
  capacity: WeekDraftInput['storyCapacity'];
  fitsStory: WeekDraftInput['fitsStory'];
}

export type Checked<Problem extends string = string> = { source: PostSource } | { reason: Problem };

/**
 * Counts code points, not UTF-16 units: an emoji such as 😀 is 1 here, where length gives 2.
 */
const charactersIn = (text: string) => [...text].length;

/** Each word that was said, in whatever alphabet. */
function normalized(text: string): string {
  // The spaces at both ends make a search match whole words: " grace " is not found in " graceful
  // words ". “God’s love!” becomes " god's love ", so case, punctuation and curly apostrophes make
  // no difference to a quote.
  const words =
    text
      .toLowerCase()
      .replace(/[‘’]/g, "'")
      .match(/[\p{L}\p{M}\p{N}']+/gu) ?? [];
  return ` ${words.join(' ')} `;
}

function shapeProblem(text: string): 'shape' | null {
  // Refuses blank text, line breaks, and en and em dashes. A plain hyphen passes.
  return text.trim() === '' || /[\r\n\u2028\u2029–—]/.test(text) ? 'shape' : null;
}

/** The sentences that the writer says its words rest on, or null when it names any that was not sent. */
function supportOf(value: unknown, { sentences }: BuiltWrappedRequest) {
  // Read from the raw value, because zod strips keys that its schema doesn't name, and support is
  // not in the schemas above.
  const ids: unknown = isRecord(value) ? value.support : undefined;
  if (!Array.isArray(ids)) return null;

  // An unknown id adds nothing, so the lengths differ: of s1 and s999 with s999 unknown, 1 is
  // found for 2 ids and the answer is null. An empty list gives an empty list, and the caller
  // decides whether that will do.
  const found = ids.flatMap((id) => sentences.get(String(id)) ?? []);
  return found.length === ids.length ? found : null;
}

/** Reads a story frame as it came. Nothing of it is mended. */
export function readStoryFrame(
  value: unknown,
  isFull: () => boolean,
  checks: FrameChecks,
): (Extract<Checked, { source: PostSource }> & { frame: WrappedFrameKind }) | { reason: string } {
  const frame = frameSchema.safeParse(value);
  if (!frame.success) return { reason: 'wrapped_malformed' };

  const { kind } = frame.data;
  const support = supportOf(value, checks.built);
  // A verse may name no sentences, but it must still carry the list.
  if (!support || (support.length === 0 && kind !== 'verse')) return { reason: 'wrapped_unknown_support' };
  // Tested after form and support, so a bad frame is counted under its own fault even when the
  // stories are full.
  if (isFull()) return { reason: 'wrapped_over_limit' };

  const checked =
    kind === 'verse'
      ? verseFrame(frame.data, checks)
      : checkStoryFrame({ ...frame.data, kind }, support, checks);
  return 'source' in checked ? { ...checked, frame: kind } : { reason: `wrapped_${checked.reason}` };
}

function verseFrame({ reference }: WrappedFrame, { built, fitsStory }: FrameChecks): Checked {
  const verse = built.verses.get(reference ?? '');
  if (!verse) return { reason: 'unknown_verse' };

  const source: PostSource = {
    type: 'verse',
    words: verse.text,
    reference: `${verse.reference} (${verse.translation})`,
  };
  return fitsStory(source) ? { source } : { reason: 'too_long' };
}

/** A frame of the writer's words. A quote must be word for word what was said. */
function checkStoryFrame(
  { kind, words: written, line: writtenLine }: WrappedFrame & { kind: Exclude<WrappedFrameKind, 'verse'> },
  support: readonly { text: string; lowConfidence: boolean }[],
  { overlap, credit, capacity }: FrameChecks,
): Checked<'shape' | 'quote_not_verbatim' | 'too_long' | OverlapReason> {
  const type = TYPE_OF_KIND[kind];
  const words = written.trim();
  const line = writtenLine?.trim() ?? '';
  if (shapeProblem(words) || (line && shapeProblem(line))) return { reason: 'shape' };

  // Joined in the order the writer named them, so a quote may run from one sentence into the next.
  const said = normalized(support.map(({ text }) => text).join(' '));
  const quoted = normalized(words);
  // Text of punctuation alone leaves no words to compare, so it is refused as well.
  if (kind === 'quote' && (quoted.trim() === '' || !said.includes(quoted)))
    return { reason: 'quote_not_verbatim' };

  const repeated = findOverlap(words, overlap) ?? findOverlap(line, overlap);
  if (repeated) return { reason: repeated };

  const text = line ? `${words}\n${line}` : words;
  // The line and its line break count too: 40 characters of words and 10 of line make 51.
  if (charactersIn(text) > capacity(type)) return { reason: 'too_long' };
  return {
    source: {
      type,
      words: text,
      reference: credit.line,
      ...(credit.isChurchName && { referenceIsChurchLine: true }),
      ...(kind === 'quote' && support.some(({ lowConfidence }) => lowConfidence) && { lowConfidence: true }),
      ...(type === 'takeaway' && { sourceNote: SERMON_NOTE }),
    },
  };
}

/** The recap of the sermon, with the points that are fit to stand under it. */
export function readRecap(
  value: unknown,
  { built, overlap }: FrameChecks,
  { weekday, capacity }: WeekDraftInput,
  dropped: Counts,
): { source: PostSource; caption: string } | { reason: string } {
  const recap = recapSchema.safeParse(value);
  if (!recap.success) return { reason: 'malformed' };
  // Unlike a verse frame, a recap with an empty support list is refused.
  if (!supportOf(value, built)?.length) return { reason: 'unknown_support' };

  const message = recap.data.message.trim();
  const caption = recap.data.caption.trim();
  const problem = shapeProblem(message) ?? findOverlap(message, overlap);
  if (problem) return { reason: problem };
  // Measured by the capacity for posts, not the one for stories that the frames use.
  if (charactersIn(message) > capacity('recap')) return { reason: 'too_long' };
  if (!caption || charactersIn(caption) > MAX_CAPTION_CHARS) return { reason: 'caption' };
  const repeated = findOverlap(caption, overlap);
  if (repeated) return { reason: repeated };

  const points = recap.data.points
    .map((point) => point.trim())
    .slice(0, MAX_POINTS)
    .filter((point) => {
      const fault =
        charactersIn(point) > MAX_POINT_CHARS
          ? 'too_long'
          : (shapeProblem(point) ?? findOverlap(point, overlap));
      if (fault) count(dropped, `wrapped_recap_point_${fault}`);
      return !fault;
    });
  // A reference that was not among the request's verses is ignored, and the sermon line stands in
  // its place.
  const named =
    isRecord(value) && typeof value.reference === 'string' ? built.verses.get(value.reference) : undefined;

  return {
    caption,
    source: {
      type: 'recap',
      words: message,
      reference: named?.reference ?? sermonLineOf(weekday),
      sourceNote: SERMON_NOTE,
      ...(points.length > 0 && { points }),
    },
  };
}

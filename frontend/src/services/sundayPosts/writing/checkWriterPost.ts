/*
 * Checks one post from the writer and turns it into a draft item, or gives the reason for dropping
 * it. The value is first read for its basic shape, then matched to its source, and then held to
 * the rules on type, repeated use, length and overlap. Quotes and songs get their final words in a
 * further step, while a question has no source in the map and is made into one from its own text.
 * Nothing here throws for bad input or changes the sources; only the quote counters are written
 * to.
 */
import {
  SOCIAL_PICTURE_MAX_SUBJECTS,
  SOCIAL_PICTURE_MOODS,
  SOCIAL_PICTURE_OCCASIONS,
  SOCIAL_PICTURE_SUBJECTS,
  SOCIAL_POST_TYPES,
  SOCIAL_QUESTION_SOURCE_ID,
  SOCIAL_SCRIPTURE_TRANSLATIONS,
} from '@cloud/postWriter';
import { SUNDAY_POST_ALT_TEXT_MAX } from '@cloud/sundayPosts';
import { formatReference } from '@shared/bible/passage';
import { parseReference } from '@shared/bible/referenceParser';
import { type VerseCredit, verseCreditText } from '@shared/sundayPosts/verseCredit';
import { findOverlap, type OverlapSources } from '@shared/sundayPosts/wordOverlap';
import { isRecord } from '@shared/utils/isRecord';
import { z } from 'zod';
import type { PictureBrief } from '@/utils/sundayPosts/picture/pickBackground';
import { holdsScriptureReference } from '@/utils/sundayPosts/writing/citedReferences';
import type { PostSource } from '@/utils/sundayPosts/writing/postSource';
import { applyQuoteEdit } from '@/utils/sundayPosts/writing/quoteEdit';
import { songLineRule } from '@/utils/sundayPosts/writing/songLine';
import type { DraftItem } from './draftItem';
import { type Counts, count } from './weekDraftTypes';

const QUESTION_LINE = 'A question for this week';

/**
 * Loose, so that optional fields such as quoteText, pictureLine, scripture and picture come
 * through. They stay unknown and are checked where they are used.
 */
const postSchema = z.looseObject({
  type: z.string(),
  sourceId: z.string(),
  caption: z.string(),
  altText: z.string(),
});

type ReceivedPost = z.infer<typeof postSchema>;

interface PostChecks {
  sources: ReadonlyMap<string, PostSource>;
  overlap: OverlapSources;
  /**
   * Only read here. The caller has to add the id of a post that it keeps, or the duplicate check
   * finds nothing.
   */
  usedSourceIds: ReadonlySet<string>;
  quoteNotes: Counts;
  capacity: { question: number; song: number };
}

/**
 * A failure carries its source once one is known, so malformed posts, unknown sources and broken
 * questions come without it.
 */
export type CheckedPost = { ok: true; item: DraftItem } | { ok: false; reason: string; source?: PostSource };

/** Holds a post of the writer to its sources. The first thing wrong with it is the reason that it is dropped. */
export function checkWriterPost(value: unknown, checks: PostChecks): CheckedPost {
  const read = postSchema.safeParse(value);
  if (!read.success) return { ok: false, reason: 'malformed' };

  const post = read.data;
  const question = post.type === 'question' ? questionSource(post, checks) : null;
  if (question && 'reason' in question) return { ok: false, reason: question.reason };

  const source = question?.source ?? checks.sources.get(post.sourceId);
  if (!source) return { ok: false, reason: 'unknown_source' };

  const problem = problemOf(post, source, checks);
  if (problem) return { ok: false, reason: problem, source };

  const words = wordsFor(post, source, checks);
  if ('reason' in words) return { ok: false, reason: words.reason, source };

  // The types were found equal in problemOf, so the lookup mainly narrows the string to a known
  // type.
  const type = SOCIAL_POST_TYPES.find((known) => known === post.type) ?? source.type;
  // The raw picture is taken out of the rest, so that only the cleaned brief can reach the item.
  const { picture: _picture, ...rest } = post;
  const picture = cleanBrief(post.picture);
  return {
    ok: true,
    item: { post: { ...rest, type, ...(picture && { picture }) }, source: words.source, alternate: false },
  };
}

function problemOf(
  post: ReceivedPost,
  source: PostSource,
  { overlap, usedSourceIds }: PostChecks,
): string | null {
  if (source.type !== post.type) return 'wrong_type';
  // All questions share one sourceId, so a second question is a duplicate once that id is in the
  // set.
  if (usedSourceIds.has(post.sourceId)) return 'duplicate_source';
  // Spreading counts code points, so an emoji made of a surrogate pair counts as one and not two.
  if ([...post.altText].length > SUNDAY_POST_ALT_TEXT_MAX) return 'alt_text_too_long';
  return findOverlap(post.caption, overlap) ?? findOverlap(post.altText, overlap);
}

function wordsFor(
  post: ReceivedPost,
  source: PostSource,
  checks: PostChecks,
): { source: PostSource } | { reason: string } {
  if (source.type === 'quote') return quoteSource(post, source, checks);
  if (source.type !== 'song') return { source };

  // A refusal gets a prefix: a line that fails for "title" is reported as song_line_title.
  const line = songLineRule(source, post.pictureLine, checks.overlap, checks.capacity.song);
  return 'source' in line ? line : { reason: `song_line_${line.reason}` };
}

function quoteSource(
  post: ReceivedPost,
  source: PostSource,
  { overlap, quoteNotes }: PostChecks,
): { source: PostSource } | { reason: string } {
  const quoteText = typeof post.quoteText === 'string' ? post.quoteText : null;
  const { words, edit } = applyQuoteEdit(source.words, quoteText, overlap);
  // Checks the words that will be used, after the edit was taken or rejected, and not the writer's
  // raw text.
  const repeated = findOverlap(words, overlap);
  if (repeated) return { reason: repeated };
  if (edit !== 'none') count(quoteNotes, `quote_edit_${edit}`);

  if (post.scripture === undefined || post.scripture === null) return { source: { ...source, words } };

  // Counted and flagged even if no credit can be read below. The quote then keeps its plain
  // reference, but is still marked for a scripture check.
  count(quoteNotes, 'quote_scripture_check');
  const credit = creditOf(post.scripture);
  return {
    source: {
      ...source,
      words,
      scriptureCheck: true,
      ...(credit && { verseCredit: credit, reference: `${source.reference} ${verseCreditText(credit)}` }),
    },
  };
}

/** The verse that the writer takes a quote for. One that is not surely a verse is left to the person who reviews it. */
function creditOf(scripture: unknown): VerseCredit | null {
  const { reference, translation } = isRecord(scripture) ? scripture : {};
  const parsed = parseReference(typeof reference === 'string' ? reference : '');
  // A reference that was parsed with less than full confidence gives no credit.
  if (!parsed.success || parsed.reference.confidence < 1) return null;

  const code = SOCIAL_SCRIPTURE_TRANSLATIONS.find((known) => known === translation && known !== 'unknown');
  // One sentence is from one place, so of several whole chapters only the first is named.
  const { verseEnd, endChapter } = parsed.reference;
  // "Matthew 5-7" has no end verse, so its end chapter is dropped and "Matthew 5" remains. "Romans
  // 8:38 - 9:2" has one and keeps both chapters.
  const address = { ...parsed.reference, endChapter: verseEnd === undefined ? undefined : endChapter };
  return { reference: formatReference(address), ...(code && { translation: code }) };
}

const QUOTE_MARKS = /["“”„‟«»]/;
/**
 * Finds bare domains too, so "See grace.church for more?" counts as a link although it has no
 * scheme.
 */
const LINK = /https?:\/\/|\bwww\.\S|\b[a-z\d-]+\.(?:com|org|net|edu|gov|io|co|us|church|info|me|ly)\b/i;

function questionSource(
  { sourceId, questionText }: ReceivedPost,
  { overlap, capacity }: PostChecks,
): { source: PostSource } | { reason: string } {
  const text = typeof questionText === 'string' ? questionText.trim() : '';
  // The order decides the reason, since the first broken rule is the one reported. An empty text
  // breaks no_text and no_mark, and is reported as question_no_text.
  const rules: [string, boolean][] = [
    ['source', sourceId !== SOCIAL_QUESTION_SOURCE_ID],
    ['no_text', text === ''],
    ['multi_line', /[\r\n\u2028\u2029]/.test(text)],
    ['no_mark', !text.endsWith('?')],
    ['quote_marks', QUOTE_MARKS.test(text)],
    ['reference', holdsScriptureReference(text)],
    ['link', LINK.test(text)],
    ['symbol', /[@#]/.test(text)],
    ['digit', /\d/.test(text)],
    ['too_long', [...text].length > capacity.question],
  ];

  // The overlap search runs only when no rule is broken.
  const broken = rules.find(([, isBroken]) => isBroken)?.[0] ?? findOverlap(text, overlap);
  if (broken) return { reason: `question_${broken}` };
  return { source: { type: 'question', words: text, reference: QUESTION_LINE } };
}

/** What is known of the writer's idea of the picture; undefined when nothing is. */
function cleanBrief(value: unknown): PictureBrief | undefined {
  if (!isRecord(value)) return undefined;

  const mood = SOCIAL_PICTURE_MOODS.find((known) => known === value.mood);
  const occasion = SOCIAL_PICTURE_OCCASIONS.find((known) => known === value.occasion);
  // Anything but an array counts as no subjects. Doubles and unknown names go before the cut, so
  // they take no place from valid ones: sky, cat, sky, ocean leaves sky and ocean.
  const named: unknown[] = Array.isArray(value.subjects) ? value.subjects : [];
  const subjects = [...new Set(named)]
    .flatMap((name) => SOCIAL_PICTURE_SUBJECTS.find((known) => known === name) ?? [])
    .slice(0, SOCIAL_PICTURE_MAX_SUBJECTS);

  // Fields without a known value are left out instead of set to undefined, so that counting the
  // keys shows whether anything is left.
  const brief = {
    ...(mood && { mood }),
    ...(subjects.length > 0 && { subjects }),
    ...(occasion && { occasion }),
  };
  return Object.keys(brief).length > 0 ? brief : undefined;
}

/*
 * Answers the three kinds of writing request by fixed rules and keeps no state, so equal requests
 * get equal replies. For a week, postsByType makes a list of posts for each type and writeWeek
 * deals them out in rounds. writeWrapped builds frames and a recap around sentences of a fitting
 * length, and rewritePost collects captions across the styles until it has enough. The wording
 * comes from captions, while the ids point back to the request's own sources or to the fixed ids
 * for the question and the sermon's title.
 */
import {
  type RewriteReply,
  type RewriteRequest,
  SOCIAL_QUESTION_SOURCE_ID,
  SOCIAL_REWRITE_MAX_OPTIONS,
  SOCIAL_SERMON_TITLE_SOURCE_ID,
  SOCIAL_WRITING_STYLES,
  type SocialPostType,
  type WeekReply,
  type WeekRequest,
  type WrappedReply,
  type WrappedRequest,
} from '@cloud/postWriter';
import { captionFor, pick, QUESTIONS, songLineFor } from './captions';

const USAGE = { model: 'rules', words: 0 };
/**
 * Both bounds count as fitting.
 */
const QUOTE_WORDS = { min: 6, max: 25 };

/**
 * The open index takes the details that only some types have, such as picture, pictureLine or
 * questionText.
 */
interface WrittenPost {
  type: SocialPostType;
  sourceId: string;
  caption: string;
  altText: string;
  [detail: string]: unknown;
}

/** One post for each source that the church wants posts of. */
function postsByType(request: WeekRequest): WrittenPost[][] {
  const { writingStyle, hashtags, recentSongLines } = request;
  // The turn is a post's place within its own type, which varies the words from one to the next.
  // What is in more is spread last and would win over the common fields.
  const post = (type: SocialPostType, sourceId: string, turn: number, more: object = {}): WrittenPost => ({
    type,
    sourceId,
    caption: captionFor(type, turn, writingStyle, hashtags),
    altText: 'Words over a quiet landscape.',
    ...more,
  });
  // What the preacher dwelt on comes first.
  const quotes = request.quoteCandidates.toSorted((a, b) => Number(!a.emphasis) - Number(!b.emphasis));

  // Lists are made for all types, wanted or not, and the return picks from them. Emphasised quotes
  // sort as 0 and the others as 1, and the sort is stable, so each group keeps the request's
  // order. There is one question, chosen by the number of quotes: 4 quotes give 4 % 3, the second
  // question.
  const written: Record<SocialPostType, WrittenPost[]> = {
    quote: quotes.map(({ id }, turn) => post('quote', id, turn, { picture: { mood: 'uplifting' } })),
    verse: request.verses.map(({ id }, turn) => post('verse', id, turn, { picture: { mood: 'calm' } })),
    song: request.songs.map(({ id, title }, turn) =>
      post('song', id, turn, { pictureLine: songLineFor(title, turn, recentSongLines) }),
    ),
    takeaway: request.slidePoints.map(({ id }, turn) => post('takeaway', id, turn)),
    question: [
      post('question', SOCIAL_QUESTION_SOURCE_ID, 0, { questionText: pick(QUESTIONS, quotes.length) }),
    ],
    recap: request.sermonTitle ? [post('recap', SOCIAL_SERMON_TITLE_SOURCE_ID, 0)] : [],
  };
  // The order of postTypes is kept, and it decides who comes first in each round of writeWeek.
  return request.postTypes.map((type) => written[type]);
}

/** A week of posts of changing kinds, and as many spares. */
export function writeWeek(request: WeekRequest): WeekReply {
  const byType = postsByType(request);
  // The 0 covers a request without types, which then gets no posts.
  const longest = Math.max(0, ...byType.map(({ length }) => length));
  // Takes one post of each type per round, so that kinds alternate. Quotes q1, q2, q3 and a verse
  // v1 come out as q1, v1, q2, q3; a list that has run out adds an empty array, which flatMap
  // drops.
  const posts = Array.from({ length: longest }, (_, turn) =>
    byType.flatMap((list) => list[turn] ?? []),
  ).flat();

  // With postsPerWeek at 3, the first three are the week and the next five at most are the spares.
  // Too few sources make the spares run short first.
  return {
    success: true,
    usage: USAGE,
    posts: posts.slice(0, request.postsPerWeek),
    alternates: posts.slice(request.postsPerWeek, 2 * request.postsPerWeek + 2),
    dropped: { byRule: {} },
  };
}

/** Stories and a recap, each of which rests on a sentence of the sermon. */
export function writeWrapped({
  sentences,
  verses,
  want,
  maxFrames = 0,
  writingStyle,
}: WrappedRequest): WrappedReply {
  const quotable = sentences.filter(({ text }) => {
    const words = text.split(' ').length;
    return words >= QUOTE_WORDS.min && words <= QUOTE_WORDS.max;
  });
  // Without a sentence of fitting length the first of all stands in as support, and with no
  // sentences support is empty. The quote has no such fallback, so its frame is then left out.
  const [first = sentences[0]] = quotable;
  const [verse] = verses;
  const quote = quotable.at(-1);
  const support = first ? [first.id] : [];

  const frames = [
    { kind: 'message', words: 'Something to hold on to this week', support },
    ...(verse ? [{ kind: 'verse', words: '', reference: verse.ref, support: [] }] : []),
    { kind: 'point', words: 'Start small, and start today', support },
    ...(quote ? [{ kind: 'quote', words: quote.text, support: [quote.id] }] : []),
    { kind: 'close', words: 'What will you take into next week?', support },
  ];
  const recap = {
    message: 'What stayed with us from Sunday',
    caption: captionFor('recap', 0, writingStyle),
    points: ['Start small, and start today', 'Bring someone along'],
    support,
    reference: verse?.ref ?? null,
  };
  // Frames are cut from the end: with all five present and maxFrames at 3, the message, verse and
  // point remain. Without maxFrames there are none. When no recap is wanted, the key is absent
  // altogether.
  return {
    success: true,
    usage: USAGE,
    status: 'ok',
    dropped: { byRule: {} },
    frames: want.stories ? frames.slice(0, maxFrames) : [],
    ...(want.recap && { recap }),
  };
}

/** Wordings that were neither there before nor offered yet. */
export function rewritePost(request: RewriteRequest): RewriteReply {
  const { postType, mode, writingStyle, caption, pictureText, song, avoid = [] } = request;
  const known = new Set([caption, pictureText, ...avoid]);
  // Gives undefined when no line or question is left, and the option then keeps the present
  // pictureText. With fewer left than options, the words repeat.
  const wordsFor = (turn: number) =>
    song
      ? songLineFor(song.title, turn, [...known])
      : pick(
          QUESTIONS.filter((text) => !known.has(text)),
          turn,
        );

  // The church's own style first.
  const styles = [writingStyle, ...SOCIAL_WRITING_STYLES.filter((style) => style !== writingStyle)];
  // Each style offers three captions. Known and doubled ones are dropped before the cut to the
  // maximum, so they take no place from a usable one.
  const options = styles
    .flatMap((style) => [0, 1, 2].map((turn) => captionFor(postType, turn, style)))
    .filter((text, position, all) => !known.has(text) && all.indexOf(text) === position)
    .slice(0, SOCIAL_REWRITE_MAX_OPTIONS)
    .map((text, turn) => ({
      caption: text,
      ...(mode === 'words-and-caption' && { pictureText: wordsFor(turn) ?? pictureText }),
    }));
  return { success: true, usage: USAGE, options };
}

/*
 * Tests draftWeekPosts from end to end with made-up answers in place of the speech reader and both
 * writer calls. The helper draft runs it once and returns the result together with the requests
 * that were made. The first group looks at those requests, the second at how the writer's posts
 * are checked, replaced or dropped, and the last at the stories and recap of Sunday wrapped. The
 * sermon is shared, and its sentences are chosen so that some may be quoted and others may not.
 */
import type { WeekReply, WeekRequest, WrappedReply, WrappedRequest } from '@cloud/postWriter';
import { weekRequestSchema, wrappedRequestSchema } from '@cloud/postWriter';
import type { ServiceSpeechRequest } from '@shared/bridge/sundayPosts';
import { describe, expect, it, test, vi } from 'vitest';
import { contentWith, draftInput, LYRIC, record, sermonOf, TEN, timeline, VERSE } from '../testing/sunday';
import { draftWeekPosts, type WeekDraft } from './draftWeekPosts';

const SPOKEN = 'Hope is not a feeling that passes with the night.';
const SPARE = 'Grace finds you long before you find the door.';
/**
 * Only SPOKEN and SPARE can be quoted, and they become q1 and q2. The others fall out for naming a
 * reference, for overlapping a lyric and for being too short.
 */
const SERMON = sermonOf(
  SPOKEN,
  'John 3:16 says it better than I can today.',
  'We will sing of mercy all the day long.',
  SPARE,
  'Amen.',
);

/**
 * A post that passes the common checks, so that a test changes only the field it is about.
 */
const post = (type: string, sourceId: string, more: object = {}) => ({
  type,
  sourceId,
  caption: 'See you on Sunday.',
  altText: 'Words on a hill',
  ...more,
});

interface Answers {
  posts?: object[];
  alternates?: object[];
  reply?: WeekReply;
  wrapped?: WrappedReply;
  runs?: ReturnType<typeof sermonOf>;
}

/**
 * Without arguments the writer succeeds with no posts and the wrapped call fails. A given reply
 * takes the place of posts and alternates.
 */
async function draft(answers: Answers = {}, input = draftInput(), content = contentWith()) {
  const asked: { week?: WeekRequest; wrapped?: WrappedRequest; speech?: ServiceSpeechRequest } = {};
  const { posts = [], alternates = [], wrapped = { success: false }, runs = SERMON } = answers;
  const reply: WeekReply = answers.reply ?? { success: true, posts, alternates, dropped: { byRule: {} } };

  const result = await draftWeekPosts(input, {
    content,
    finalCopy: {
      librarySongs: content.listLibrarySongs,
      churchTranslations: () => ['KJV'],
      canReadTranslation: (code) => code === 'KJV',
      fetchVerseText: content.fetchVerseText,
      // Always false, so this lookup never marks a post's words as Bible text.
      appearsInPublicDomainBible: async () => false,
    },
    readServiceSpeech: async (request) => {
      asked.speech = request;
      return { ok: true, runs, cutChunks: 2 };
    },
    designSocialPosts: async (request) => {
      // Parsing throws on a request that breaks the shared schema, so each test that gets this far
      // also checks its form.
      asked.week = weekRequestSchema.parse(request);
      return reply;
    },
    designSocialWrapped: async (request) => {
      asked.wrapped = wrappedRequestSchema.parse(request);
      return wrapped;
    },
  });
  return { result, asked };
}

/**
 * Gives the status instead of words when the draft did not succeed, which makes a failed
 * comparison easy to read.
 */
const wordsOf = (result: WeekDraft) =>
  result.status === 'ok' ? result.accepted.map(({ source }) => source.words) : result.status;

describe('what the writer is sent', () => {
  it('is titles, references and sentences, but no lyric, no verse and nothing that was sung or cited', async () => {
    const { asked, result } = await draft();

    expect(asked.week).toMatchObject({
      churchName: 'Grace Chapel',
      sermonTitle: 'Hope That Holds',
      songs: [{ id: 's1', title: 'Come Thou Fount' }],
      verses: [{ id: 'v1', reference: 'John 3:16', pointId: 'p1' }],
      slidePoints: [{ text: 'Hope is a person' }, { text: 'Hope has a future' }],
      quoteCandidates: [{ text: SPOKEN }, { text: SPARE }],
    });
    // Searches the whole request as text, so that a forbidden word is found in whatever field it
    // might turn up.
    expect(JSON.stringify(asked.week)).not.toMatch(/blessing|begotten|mercy|nobody sang/);
    // One count for each of the three sentences of the sermon that may not be quoted.
    expect(result.report).toMatchObject({
      cutChunks: 2,
      candidatesDropped: {
        candidate_scripture_reference: 1,
        candidate_lyric_overlap: 1,
        candidate_too_short: 1,
      },
    });
  });

  it('says where the song and the verse were, so that their speech is cut', async () => {
    const { asked } = await draft();
    expect(asked.speech).toMatchObject({
      fromMs: TEN,
      screenSpans: [
        { startMs: TEN + 60_000, kind: 'song' },
        { startMs: TEN + 25 * 60_000, endMs: TEN + 30 * 60_000, kind: 'verse' },
      ],
    });
  });

  test.each([
    ['something aired whose words are unknown', { record: { ...record, uncheckedAirings: 1 } }],
    ['the sermon cannot be read', {}],
  ])('has no quotes when %s', async (_case, changes) => {
    // The first case has a readable sermon but an airing that could not be checked. The second has
    // a normal record and no speech at all.
    const { asked } = await draft({ runs: 'record' in changes ? SERMON : [] }, draftInput(changes));
    expect(asked.week?.quoteCandidates).toEqual([]);
  });

  it('asks for the longest sitting alone when the whole record is too long', async () => {
    const hour = 3_600_000;
    // One hour, then a two-hour sitting that starts eight hours after the first began. The record
    // spans ten hours, and only the second sitting is asked for.
    const sittings = [
      { startedAt: TEN, endedAt: TEN + hour },
      { startedAt: TEN + 8 * hour, endedAt: TEN + 10 * hour },
    ];
    const long = { ...record, sittings, endedAt: TEN + 10 * hour };

    const { asked } = await draft({}, draftInput({ record: long }));
    expect(asked.speech).toMatchObject({ fromMs: TEN + 8 * hour, toMs: TEN + 10 * hour });
  });

  it.each([
    ['Porque de tal manera amó Dios al mundo, que ha dado a su Hijo unigénito', []],
    ['This is how God loved the world: he gave his one and only Son', ['John 3:16']],
  ])('offers a verse in the language that was shown: %s', async (content, offered) => {
    const slides = new Map(timeline.slides);
    slides.set('verse', { id: 'verse', kind: 'verse', presetId: '', content });
    // Entries with a reference get a licensed version called LOCAL, so the text on the slide is
    // what shows the language.
    const aired = record.aired.map((entry) =>
      entry.ref ? { ...entry, version: 'LOCAL', licensed: true } : entry,
    );
    const live = contentWith({ timeline: { ...timeline, slides } });

    const { asked } = await draft({}, draftInput({ record: { ...record, aired } }), live);
    expect(asked.week?.verses.map(({ reference }) => reference)).toEqual(offered);
  });

  it('offers no verse whose words cannot be known', async () => {
    // The slide is taken away and both fetches below answer null, so no words of the verse can be
    // had from anywhere.
    const bare = { ...timeline, slides: new Map([...timeline.slides].filter(([id]) => id !== 'verse')) };
    const aired = record.aired.map((entry) =>
      entry.ref ? { ...entry, version: 'NIV', licensed: true } : entry,
    );
    const content = contentWith({
      timeline: bare,
      fetchVerseText: async () => null,
      fetchChapterText: async () => null,
    });

    const { asked, result } = await draft({}, draftInput({ record: { ...record, aired } }), content);
    // The verse is not lost silently: it is missing from the request but counted in the report.
    expect([asked.week?.verses, result.report.skipped.versesNotChecked]).toEqual([[], 1]);
  });
});

describe('what comes back', () => {
  it('keeps the spoken words when a tidied quote says something else', async () => {
    // Leaves out "not", which turns the meaning round. The edit is rejected, but the post itself
    // stays with the words as spoken.
    const quoteText = 'Hope is a feeling that passes with the night.';
    const { result } = await draft({ posts: [post('quote', 'q1', { quoteText })] });

    expect(wordsOf(result)).toEqual([SPOKEN]);
    expect(result.report.quoteNotes).toEqual({ quote_edit_rejected: 1 });
  });

  it('has a spare quote for one whose caption repeats a song', async () => {
    // The first quote fails on its caption and not on its words, and is still replaced as a whole
    // by q2.
    const posts = [post('quote', 'q1', { caption: `We sang: ${LYRIC}!` }), post('takeaway', 'p1')];
    const { result } = await draft({ posts, alternates: [post('quote', 'q2')] });

    // The spare stands where the dropped quote was, before the takeaway.
    expect(wordsOf(result)).toEqual([SPARE, 'Hope is a person']);
    expect(result.report).toMatchObject({
      postsDropped: { lyric_overlap: 1 },
      quoteNotes: { quote_replaced: 1 },
    });
  });

  // Each post breaks one rule, and the second value is the exact reason that the report must
  // count. "We sang a song" fails because it does not name the song's title.
  it.each([
    [{ type: 'quote' }, 'malformed'],
    [post('quote', 'q9'), 'unknown_source'],
    [post('song', 'q1'), 'wrong_type'],
    [post('takeaway', 'p1', { altText: VERSE }), 'verse_overlap'],
    [post('song', 's1', { pictureLine: 'We sang a song' }), 'song_line_title'],
    [post('question', 'week', { questionText: 'Where does hope hold you' }), 'question_no_mark'],
    [post('question', 'week', { questionText: 'See grace.church for more?' }), 'question_link'],
    [post('question', 'week', { questionText: 'What are your 3 hopes?' }), 'question_digit'],
  ])('drops %j', async (bad, reason) => {
    const { result } = await draft({ posts: [bad] });
    expect([result.status, result.report.postsDropped]).toEqual(['nothing_to_post', { [reason]: 1 }]);
  });

  it('uses each source once, and knows only so much of a picture', async () => {
    // "gloomy" and "cat" are not known, and "sky" is named twice. Two subjects are left, in the
    // order in which they were named.
    const picture = { mood: 'gloomy', subjects: ['sky', 'cat', 'sky', 'ocean', 'path'], occasion: 'easter' };
    const line = { pictureLine: 'We sang Come Thou Fount together', picture };
    // The same post twice: the first uses up s1, so the second is a duplicate.
    const { result } = await draft({ posts: [post('song', 's1', line), post('song', 's1', line)] });

    expect(result).toMatchObject({
      accepted: [
        {
          post: { picture: { subjects: ['sky', 'ocean'], occasion: 'easter' } },
          source: { words: line.pictureLine, boldTitle: 'Come Thou Fount' },
        },
      ],
      report: { postsDropped: { duplicate_source: 1 } },
    });
  });

  // A range within or across chapters keeps its verses, but of several whole chapters only the
  // first is named.
  it.each([
    ['Romans 8:28', 'Romans 8:28'],
    ['Romans 8:38 - 9:2', 'Romans 8:38-9:2'],
    ['Matthew 5-7', 'Matthew 5'],
  ])('names the place that a quote is from: %s', async (reference, named) => {
    const scripture = { reference, translation: 'NIV' };
    const { result } = await draft({ posts: [post('quote', 'q1', { scripture })] });
    expect(result).toMatchObject({
      accepted: [{ source: { scriptureCheck: true, reference: `Grace Chapel (${named}, NIV)` } }],
    });
  });

  // A refusal by the writer keeps its code, whereas a successful answer without posts is an
  // outcome of its own.
  it.each([
    [{ reply: { success: false, code: 'filtered' } as const }, { status: 'failed', code: 'filtered' }],
    [{ posts: [] }, { status: 'nothing_to_post' }],
  ])('ends the draft: %j', async (answers, expected) => {
    expect((await draft(answers)).result).toMatchObject(expected);
  });
});

test('without the songs nothing can be checked, and nothing is asked', async () => {
  const { result, asked } = await draft({}, draftInput(), contentWith({ libraryReady: async () => false }));
  expect([result, asked]).toMatchObject([{ status: 'failed', code: 'unavailable' }, {}]);
});

describe('Sunday wrapped', () => {
  const plan = { want: { stories: true, recap: true }, maxFrames: 3 };
  // The second point has 91 characters and is too long. The fourth is there to show that it does
  // not come through either.
  const recap = {
    message: 'Hope holds us',
    caption: 'Sunday in a minute',
    points: ['Hope is a person', 'x'.repeat(91), 'Grace comes first', 'A fourth'],
    support: ['s1'],
  };
  const frame = (kind: string, words: string, more: object = {}) => ({
    kind,
    words,
    support: ['s1'],
    ...more,
  });

  // The changes are spread last, so a test can override the success, the frames or the recap of
  // the reply.
  async function wrap(frames: object[], changes: object = {}, fitsStory = () => true) {
    vi.spyOn(console, 'warn').mockImplementation(() => {});
    const wrapped: WrappedReply = { success: true, frames, recap, ...changes };
    const input = draftInput({ wrapped: plan, fitsStory });
    const { result, asked } = await draft({ wrapped }, input);
    // The wrapped part is a promise of its own on the result and has to be awaited separately. The
    // week counts as ok here although the writer sent no posts for it.
    return { asked, ends: result.status === 'ok' ? await result.wrapped : null };
  }

  it('is sent the sermon in sentences, and takes the recap over from the week', async () => {
    const { asked, ends } = await wrap([]);

    // The sentence that overlaps the lyric is left out. The one that names John 3:16 and the short
    // "Amen." stay, although neither may be a quote in the week.
    expect(asked.wrapped).toMatchObject({
      sentences: [
        { id: 's1', text: SPOKEN },
        { text: expect.stringContaining('John') },
        { text: SPARE },
        { text: 'Amen.' },
      ],
      verses: [{ ref: 'John 3:16', version: 'KJV', nearSentence: 's1' }],
    });
    // With the recap made by the wrapped call, the week must not ask for one as well.
    expect(asked.week).toMatchObject({ postsPerWeek: 2 });
    expect(asked.week?.postTypes).not.toContain('recap');
    expect(ends).toMatchObject({
      recap: { source: { words: 'Hope holds us', points: ['Hope is a person', 'Grace comes first'] } },
      report: { status: 'ok', recap: true, dropped: { wrapped_recap_point_too_long: 1 } },
    });
  });

  // Nine frames go in and three come out, which is the limit in the plan. The first quote passes
  // although its punctuation differs from the spoken sentence, while the second leaves out "not"
  // and the third was never said.
  it('keeps only frames that rest on what was said', async () => {
    const { ends } = await wrap([
      frame('quote', 'Hope is not a feeling, that passes with the night'),
      frame('quote', 'Hope is a feeling that passes with the night.'),
      frame('quote', 'Надежда держит нас всегда'),
      frame('message', 'Hope holds', { support: ['s99'] }),
      frame('point', 'Hope holds — always'),
      frame('verse', '', { reference: 'John 3:16', support: [] }),
      frame('verse', '', { reference: 'John 3:17', support: [] }),
      frame('close', 'Where does hope hold you?'),
      frame('message', 'One too many'),
    ]);

    expect(ends?.stories.map(({ frame: kind, item }) => [kind, item.source.type])).toEqual([
      ['quote', 'quote'],
      ['verse', 'verse'],
      ['close', 'question'],
    ]);
    // The six drops add up with the three kept frames to all nine. The last message has nothing
    // wrong with it but its place after the limit was reached.
    expect(ends?.report.dropped).toMatchObject({
      wrapped_quote_not_verbatim: 2,
      wrapped_unknown_support: 1,
      wrapped_shape: 1,
      wrapped_unknown_verse: 1,
      wrapped_over_limit: 1,
    });
  });

  it('drops a verse that is too long for a story', async () => {
    const { ends } = await wrap(
      [frame('verse', '', { reference: 'John 3:16', support: [] })],
      {},
      () => false,
    );
    // fitsStory answers false here, so the verse is known and was shown but still has no place in
    // a story.
    expect(ends?.report.dropped).toMatchObject({ wrapped_too_long: 1 });
  });

  // In the first case the call itself fails. In the second it succeeds and even carries a recap,
  // but its status says that there is nothing to post, and the recap is not used.
  it.each([
    [
      { success: false, code: 'busy' },
      { status: 'failed', code: 'busy' },
    ],
    [{ status: 'nothing_to_post' }, { status: 'nothing_to_post' }],
  ])('ends in its report: %j', async (changes, report) => {
    expect((await wrap([], changes)).ends).toMatchObject({ recap: null, stories: [], report });
  });
});

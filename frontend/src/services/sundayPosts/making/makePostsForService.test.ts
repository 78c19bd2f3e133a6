/*
 * Runs makePostsForService from start to end against a church kept in memory. startChurch builds
 * all the dependencies around a map of posts, a set of begun weeks, and lists of the progress and
 * of what the writer was asked. The posts outlast a run, so a second call on the same church shows
 * what happens to a week that is finished, interrupted or remade. The dependencies are handed back
 * as the same object the runs use, so a test can swap one between two runs.
 */
import type { NewSundayPost } from '@cloud/sundayPosts';
import { describe, expect, it, test, vi } from 'vitest';
import { parseSundayPostsOptions, type SundayPostsOptions } from '@/utils/sundayPosts/records/postOptions';
import { parseSundayPostsSettings } from '@/utils/sundayPosts/records/postSettings';
import { SundayPostsApiError } from '@/utils/sundayPosts/records/SundayPostsApiError';
import { parseSundayPost, type SundayPost } from '@/utils/sundayPosts/records/sundayPost';
import type { PostSource } from '@/utils/sundayPosts/writing/postSource';
import { record } from '../testing/sunday';
import type { WeekDraft } from '../writing/draftWeekPosts';
import type { WrappedResult } from '../writing/sundayWrapped';
import { emptyWeekReport, type WeekDraftInput } from '../writing/weekDraftTypes';
import type { MakingDependencies } from './MakingDependencies';
import { makePostsForService } from './makePostsForService';
import { PostPictureError } from './PostPictureError';
import { isAtServiceTime } from './serviceTests';

const SERVICE = 'service-2026-03-01';
const HOUR = 3_600_000;
const ENDED = record.endedAt ?? 0;

/**
 * The words double as the source id, so two items with the same words also share their source.
 */
const itemOf = (type: PostSource['type'], words: string, alternate = false) => ({
  post: { type, sourceId: words, caption: '', altText: '' },
  source: { type, words, reference: type === 'song' ? '' : 'Grace Chapel' },
  alternate,
});

/**
 * One more than the four posts of the default week, with the spare marked as alternate. The two
 * quotes stand side by side, so the layout has to part them.
 */
const FIVE = [
  itemOf('quote', 'One'),
  itemOf('quote', 'Two'),
  itemOf('verse', 'Three'),
  itemOf('takeaway', 'Four'),
  itemOf('quote', 'Five', true),
];

const wrappedWith = (recap: boolean, stories: number): WrappedResult => ({
  recap: recap ? itemOf('recap', 'What stayed') : null,
  stories: Array.from({ length: stories }, (_, index) => ({
    frame: 'point',
    item: itemOf('takeaway', `Story ${index + 1}`),
  })),
  report: emptyWeekReport().wrapped,
});

interface Sunday {
  options?: Partial<Omit<SundayPostsOptions, 'more'>> & { more?: Partial<SundayPostsOptions['more']> };
  /**
   * Either changes to a good draft, or a complete draft of another status that is returned as it
   * is.
   */
  draft?: Partial<Extract<WeekDraft, { status: 'ok' }>> | Exclude<WeekDraft, { status: 'ok' }>;
  deps?: Partial<MakingDependencies>;
}

/** A church in the web API, with one computer that makes its posts. */
function startChurch({ options = {}, draft = {}, deps = {} }: Sunday = {}) {
  const posts = new Map<string, SundayPost>();
  const stages: string[] = [];
  const begun = new Set<string>();
  const asked: WeekDraftInput[] = [];
  // An object, so that a test can change the team while a run is going on.
  const church = { teamId: 'grace' as string | null };
  // Stories are off unless a test turns them on; the default week has feed posts only.
  const more = { storySize: false, ...options.more };
  const settings = parseSundayPostsSettings({
    enabled: true,
    speakerConfirmed: true,
    enabledAt: '2026-02-01T00:00:00Z',
    timeZone: 'UTC',
    options: parseSundayPostsOptions({ postsPerWeek: 4, ...options, more }),
  });
  // Raises the revision with each change and answers 404 for a post that is gone.
  const change = (id: string, changes: Partial<SundayPost>) => {
    const post = posts.get(id);
    if (!post) throw new SundayPostsApiError({ status: 404, code: null });
    const changed = { ...post, ...changes, rev: post.rev + 1 };
    posts.set(id, changed);
    return changed;
  };

  const all: MakingDependencies = {
    teamId: () => church.teamId,
    churchName: () => 'Grace Chapel',
    churchHasLogo: () => false,
    // The clock stands still one hour after the service ended, unless a test sets it.
    now: () => ENDED + HOUR,
    getSettings: async () => settings,
    computerServices: () => null,
    isWeekBegun: async (_team, service) => begun.has(service),
    noteWeekBegun: async (_team, service, isBegun) =>
      void (isBegun ? begun.add(service) : begun.delete(service)),
    // The service id is ignored, because the map holds the posts of a single service.
    listServicePosts: async () => [...posts.values()],
    async createPost(_team, post: NewSundayPost) {
      // An id that is taken is answered with created: false and the post that has it. A run
      // recognises another computer by this.
      const existing = posts.get(post.id);
      if (existing) return { created: false, post: existing };
      // Created at the end of the service, so at the usual clock the posts are 60 minutes old,
      // beyond the 20 minutes in which another computer may still be at work on them.
      const stamps = { status: 'draft', rev: 1, createdAt: new Date(ENDED).toISOString(), updatedAt: '' };
      const created = parseSundayPost({ ...post, ...stamps });
      posts.set(post.id, created);
      return { created: true, post: created };
    },
    updateAltText: async (_team, { id }, altText) => change(id, { altText }),
    uploadPicture: async (_team, id) => change(id, { pictureUrl: `https://pictures/${id}` }),
    removePost: async (_team, id) => void posts.delete(id),
    upsertPost: vi.fn(),
    dropPost: vi.fn(),
    // The end of a run is reported without progress, and shows up in the list as 'over'.
    reportProgress: (_service, progress) =>
      stages.push(progress ? `${progress.stage} ${progress.done}/${progress.total}` : 'over'),
    renderPicture: async ({ words }) => ({
      bytes: new TextEncoder().encode(words),
      mimeType: 'image/jpeg',
      width: 1080,
      height: 1350,
    }),
    listBackgrounds: () => [],
    listPastPictures: async () => [],
    async draftWeek(input) {
      asked.push(input);
      if ('status' in draft && draft.status !== 'ok') return draft as WeekDraft;
      return {
        status: 'ok',
        accepted: FIVE,
        wrapped: null,
        report: emptyWeekReport(),
        ...draft,
      } as WeekDraft;
    },
    ...deps,
  };
  const make = (...args: [chosen?: Parameters<typeof makePostsForService>[2], of?: typeof record]) =>
    makePostsForService(args[1] ?? record, all, args[0]);
  // Gives place, words and day of the month in the order of creation: an id ending in post-1 that
  // is due on 2026-03-02 becomes 'post-1' and '02'.
  const week = () =>
    [...posts.values()].map(({ id, pictureText, dueAt }) => [
      id.replace(`${SERVICE}-`, ''),
      pictureText,
      dueAt.slice(8, 10),
    ]);
  return { church, posts, stages, asked, begun, make, week, deps: all };
}

const chosen = { startAfterMs: ENDED + HOUR, startIsKnown: true, draft: null };

describe('the posts of a service', () => {
  it('are laid out over the days until the next one, with no two of a kind in a row and a picture each', async () => {
    const { make, week, posts, stages } = startChurch();

    expect(await make()).toMatchObject({ outcome: 'made', serviceId: SERVICE, made: 4, picturesNotSaved: 0 });
    // 'Three' moves in between the quotes 'One' and 'Two', and the alternate 'Five' is not needed.
    expect(week()).toEqual([
      ['post-1', 'One', '02'],
      ['post-2', 'Three', '03'],
      ['post-3', 'Two', '05'],
      ['post-4', 'Four', '06'],
    ]);
    expect([...posts.values()].every(({ pictureUrl }) => pictureUrl)).toBe(true);
    // Progress is reported once before the first picture and once after each, so four pictures
    // give five entries.
    expect(stages).toEqual(['writing 0/4', ...[0, 1, 2, 3, 4].map((done) => `pictures ${done}/4`), 'over']);
  });

  it('have a recap in the last place, and stories on the days up to Saturday', async () => {
    const { make, week } = startChurch({
      options: { more: { storySize: true } },
      draft: { wrapped: Promise.resolve(wrappedWith(true, 7)) },
    });

    // Four feed posts and six stories. Seven stories were offered, but there is one a day from
    // Monday the 2nd to Saturday the 7th.
    expect(await make()).toMatchObject({ outcome: 'made', made: 10 });
    const made = week();
    // The recap takes the place that 'Four' has in a week without one.
    expect(made.slice(0, 4).map(([, words]) => words)).toEqual(['One', 'Three', 'Two', 'What stayed']);
    expect(made.slice(4).map(([id, , day]) => [id, day])).toEqual(
      ['02', '03', '04', '05', '06', '07'].map((day, index) => [`story-${index + 1}`, day]),
    );
  });

  it('go out on the next day when a service was picked that was held on a day of its own', async () => {
    const { make, week } = startChurch();
    // Wednesday 4 March, as months count from 0: held from 18 to 20 o'clock, with posts allowed
    // from 21 o'clock.
    const [startedAt, endedAt, startAfterMs] = [18, 20, 21].map((hour) => Date.UTC(2026, 2, 4, hour));
    const vigil = { ...record, startedAt: startedAt ?? 0, endedAt: endedAt ?? 0 };

    // One post instead of the four in the settings, due on Thursday the 5th.
    expect(await make({ ...chosen, startAfterMs: startAfterMs ?? 0 }, vigil)).toMatchObject({ made: 1 });
    expect(week().map(([, , day]) => day)).toEqual(['05']);
  });

  it('are made once: neither again, nor beside another run, nor on top of another computer’s', async () => {
    const { make, asked, deps } = startChurch();
    // Both calls start before either has finished, so the second has to notice the first without
    // any post being there yet.
    const [first, second] = await Promise.all([make(), make()]);
    expect([first.outcome, second.outcome]).toEqual(['made', 'in_progress']);
    expect(await make()).toMatchObject({ outcome: 'already_made', made: 0 });
    // Three runs so far, and the writer was paid once.
    expect(asked).toHaveLength(1);

    // The other computer looked before there were any.
    vi.spyOn(deps, 'listServicePosts').mockResolvedValueOnce([]);
    // The empty list lets the run get as far as creating, where the first id turns out to be
    // taken.
    expect(await make()).toMatchObject({ outcome: 'other_computer', made: 0 });
  });

  it('get the pictures that a closed computer has left out, once it cannot be at it any more', async () => {
    const { make, posts, deps } = startChurch();
    await make();
    // Setting a key that is already in the map keeps its position, so changing the posts while
    // going through them ends normally.
    for (const post of posts.values()) posts.set(post.id, { ...post, pictureUrl: null });

    // Two readings of the clock fall one minute after the posts were created, which is too early
    // to step in. Once they are used up, the clock is back at an hour, and the pictures are drawn.
    vi.spyOn(deps, 'now')
      .mockReturnValueOnce(ENDED + 60_000)
      .mockReturnValueOnce(ENDED + 60_000);
    expect(await make()).toMatchObject({ outcome: 'waiting' });
    expect(await make()).toMatchObject({ outcome: 'already_made' });
    expect([...posts.values()].every(({ pictureUrl }) => pictureUrl)).toBe(true);
  });
});

describe('a week that was interrupted', () => {
  // Makes a week of six, four feed posts and two stories, and cuts the connection as soon as the
  // given number exists. The church comes back with its connection restored, ready for the next
  // run.
  const stopAt = async (created: number) => {
    const wrapped = wrappedWith(true, 2);
    // The first story has the same words as the first post, so a repeat between feed and stories
    // must not be mistaken for a post already made.
    wrapped.stories[0] = { frame: 'quote', item: itemOf('quote', 'One') };
    const sunday = startChurch({
      options: { more: { storySize: true } },
      draft: { wrapped: Promise.resolve(wrapped) },
    });
    const { make, posts, deps } = sunday;
    const { createPost } = deps;
    deps.createPost = async (...args) => {
      // Thrown before the real call, so the post that fails leaves nothing behind.
      if (posts.size === created) throw new SundayPostsApiError({ status: 0, code: 'NETWORK' });
      return createPost(...args);
    };
    expect(await make()).toMatchObject({ outcome: 'failed', made: created });
    deps.createPost = createPost;
    return sunday;
  };

  // The stops fall after the first post, before the recap, between feed and stories, and between
  // the two stories.
  it.each([1, 3, 4, 5])('after post %i is made whole, once', async (created) => {
    const { make, week, asked } = await stopAt(created);
    // Only the rest is made: five after a stop at one, a single one after a stop at five.
    expect(await make()).toMatchObject({ outcome: 'made', made: 6 - created });
    const made = week();
    expect(made.map(([id, , day]) => `${id} ${day}`)).toEqual([
      'post-1 02',
      'post-2 03',
      'post-3 05',
      'post-4 06',
      'story-1 02',
      'story-2 03',
    ]);
    // Sorted on both sides, because here it matters that no words are lost or doubled, not which
    // place they have. 'One' is there twice, as a post and as a story.
    expect(made.map(([, words]) => words).sort()).toEqual(
      ['One', 'Two', 'Three', 'What stayed', 'One', 'Story 2'].sort(),
    );
    // After one post there are ordinary posts left to write. After three only the recap's place is
    // open in the feed, and after four or five only stories are missing, so the second request is
    // for the wrapped part alone.
    expect(asked.map(({ onlyWrapped }) => onlyWrapped)).toEqual([false, created > 1]);
    expect(await make()).toMatchObject({ outcome: 'already_made', made: 0 });
    expect(asked).toHaveLength(2);
  });

  it('is left to the computer that began it', async () => {
    const { begun, make, posts } = await stopAt(3);
    // Without its note this computer no longer knows the week as its own, so it adds none of the
    // missing posts and the three stay three.
    begun.clear();
    expect(await make()).toMatchObject({ outcome: 'already_made' });
    expect(posts.size).toBe(3);
  });
});

/**
 * Turns minutes after the start of the service into sittings with absolute times.
 */
const minutes = (...sittings: [from: number, to: number][]) =>
  sittings.map(([from, to]) => ({
    startedAt: record.startedAt + from * 60_000,
    endedAt: record.startedAt + to * 60_000,
  }));

// Both records say that they do not count as a service, and posts are made all the same. In the
// second, parts of 15 and 13 minutes lie only two minutes apart.
test.each<[string, Partial<typeof record>]>([
  ['whose last part was short, after a crash', { countsAsService: false }],
  ['that was cut into short parts', { countsAsService: false, sittings: minutes([0, 15], [17, 30]) }],
])('a service counts %s', async (_case, changes) => {
  const { make } = startChurch({});
  expect(await make(undefined, { ...record, ...changes })).toMatchObject({ outcome: 'made' });
});

test('an evening service is one, though its screens were tried in the afternoon', () => {
  // Nothing was aired, so the times alone decide. Starting at 14:40 is early for an evening
  // service: an end at 14:59 does not reach it, while one at 17:20 does.
  const evening = { ...record, startedAt: Date.parse('2026-03-01T14:40Z'), aired: [] };
  const isOnTime = (endedAt: string) =>
    isAtServiceTime({ ...evening, endedAt: Date.parse(endedAt) }, [{ day: 'sun', part: 'evening' }], 'UTC');
  expect([isOnTime('2026-03-01T14:59Z'), isOnTime('2026-03-01T17:20Z')]).toEqual([false, true]);
});

describe('nothing is made', () => {
  // Each row has a name, the church, changes to the record, and the outcome. The dates matter:
  // posts were turned on on 1 February 2026, 4 March is a Wednesday, and 8 March is the next
  // Sunday.
  test.each<[string, Sunday, Partial<typeof record>, string]>([
    ['of another church', {}, { teamId: 'hope' }, 'other_church'],
    ['of a rehearsal', {}, { countsAsService: false, sittings: minutes([0, 9], [60, 70]) }, 'not_a_service'],
    ['of a crashed rehearsal', {}, { countsAsService: null, sittings: minutes([0, 1]) }, 'not_a_service'],
    [
      'of a service from before posts were on',
      {},
      { startedAt: Date.parse('2026-01-04T10:00Z') },
      'switch_off',
    ],
    [
      'on a day without a service',
      {},
      { startedAt: Date.parse('2026-03-04T10:00Z'), endedAt: Date.parse('2026-03-04T11:00Z'), aired: [] },
      'outside_service_times',
    ],
    [
      'once the next service is there',
      { deps: { now: () => Date.parse('2026-03-08T08:00Z') } },
      {},
      'too_late',
    ],
    [
      'when the writer refuses',
      { draft: { status: 'failed', code: 'filtered', report: emptyWeekReport() } },
      {},
      'refused',
    ],
    [
      'when nobody is signed in',
      { draft: { status: 'failed', code: 'signed_out', report: emptyWeekReport() } },
      {},
      'no_team',
    ],
    [
      'when the web API is away',
      { deps: { getSettings: () => Promise.reject(new Error('offline')) } },
      {},
      'waiting',
    ],
  ])('%s', async (_case, sunday, changes, outcome) => {
    const { make, posts } = startChurch(sunday);
    expect(await make(undefined, { ...record, ...changes })).toMatchObject({ outcome, made: 0 });
    // The outcome alone would not show a post that was created before the run gave up.
    expect(posts.size).toBe(0);
  });

  it('and nothing is written, on a computer that cannot draw', async () => {
    const renderPicture = () => Promise.reject(new PostPictureError('viewport-too-small'));
    const { make, asked } = startChurch({ deps: { renderPicture } });
    // One problem is listed however often the trial picture was tried.
    expect(await make()).toMatchObject({ outcome: 'cannot_draw', pictureProblems: [expect.any(String)] });
    // The trial comes before the writer, so no words are paid for that could not be drawn.
    expect(asked).toEqual([]);
  });
});

describe('a picture that fails', () => {
  it('is tried three times, and costs no post', async () => {
    const upload = vi.fn<MakingDependencies['uploadPicture']>();
    // With a single post, all the uploads counted below belong to the same picture.
    const { make, posts, deps } = startChurch({ options: { postsPerWeek: 1 } });
    upload.mockRejectedValue(new SundayPostsApiError({ status: 0, code: 'NETWORK' }));
    deps.uploadPicture = upload;

    expect(await make()).toMatchObject({ outcome: 'made', made: 1, picturesNotSaved: 1 });
    // Three uploads were tried, and the post is kept without its picture.
    expect([upload.mock.calls.length, posts.size]).toEqual([3, 1]);
  });
});

it('leaves the church alone that was signed in meanwhile', async () => {
  const { church, make, posts, deps } = startChurch();
  const { createPost } = deps;
  deps.createPost = async (...args) => {
    const answer = await createPost(...args);
    // The church changes after the post is saved but before the run goes on. The post therefore
    // counts as made, while the run stops there.
    church.teamId = 'hope';
    return answer;
  };

  expect(await make()).toMatchObject({ outcome: 'failed', made: 1 });
  expect(posts.size).toBe(1);
  // The post belongs to the first church and must not appear in the store, which by now shows
  // another one.
  expect(deps.upsertPost).not.toHaveBeenCalled();
});

describe('a remake', () => {
  it('replaces what is not out yet, and keeps what is', async () => {
    const { make, posts, week } = startChurch({ options: { postsPerWeek: 2 } });
    await make();
    const [first] = posts.values();
    // Marks one of the two posts as out. Its new words show later whether the remake has left it
    // alone.
    if (first) posts.set(first.id, { ...first, status: 'posted', pictureText: 'Out' });

    // The post that was not out is removed, and two new ones are made: the one that is out does
    // not use up a place of the two in the settings. The id post-2 is free again after the removal
    // and is given out anew.
    expect(await make({ ...chosen, remake: true })).toMatchObject({ outcome: 'made', made: 2, removed: 1 });
    expect(week().map(([id, words]) => [id, words])).toEqual([
      ['post-1', 'Out'],
      ['post-2', 'One'],
      ['post-3', 'Three'],
    ]);
  });

  it('has nothing to do once all are out, unless more are asked for', async () => {
    const { make, posts } = startChurch({ options: { postsPerWeek: 1 } });
    await make();
    for (const post of posts.values()) posts.set(post.id, { ...post, status: 'posted' });

    // All posts are out, so there is nothing to replace. Only with refill does the same request
    // make a new one.
    expect(await make({ ...chosen, remake: true })).toMatchObject({ outcome: 'already_made' });
    expect(await make({ ...chosen, remake: true, refill: true })).toMatchObject({ outcome: 'made', made: 1 });
  });
});

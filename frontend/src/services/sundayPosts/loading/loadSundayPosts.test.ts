/*
 * Checks loading, saving and approving posts against the real stores, with the posts API mocked.
 * Each test starts from an empty posts store, the church 'grace' and a clock that stands still,
 * sets what the API answers, and then looks at what the store holds. Some loading tests hold back
 * answers to fix the order in which they arrive; the last tests look at how a late or refused
 * approval ends.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { useAccountStore } from '@/stores/account/accountStore';
import { readTeam } from '@/stores/account/teamDocuments';
import { useNotificationStore } from '@/stores/notifications/notificationStore';
import { useSundayPostsStore } from '@/stores/sundayPosts/sundayPostsStore';
import { parseSundayPostsSettings } from '@/utils/sundayPosts/records/postSettings';
import { SundayPostsApiError } from '@/utils/sundayPosts/records/SundayPostsApiError';
import { parseSundayPost, type SundayPost } from '@/utils/sundayPosts/records/sundayPost';
import { getSundayPostsSettings, listSundayPosts, updateSundayPost } from '../api/postsApi';
import { saveSundayPostTimed } from '../saving/saveSundayPost';
import { approveWeek } from '../weeks/approveWeek';
import { refreshSundayPosts } from './loadSundayPosts';

vi.mock('../api/postsApi');

const NOW = Date.parse('2027-01-13T16:00:00Z');
const store = () => useSundayPostsStore.getState();
const settings = parseSundayPostsSettings({ enabled: true, speakerConfirmed: true, timeZone: 'UTC' });

/**
 * The default is a draft at rev 4 that was due 28 hours before NOW, so a test names only what
 * matters to it. The changes are parsed along with the rest.
 */
const post = (changes: Partial<SundayPost> = {}): SundayPost =>
  parseSundayPost({
    id: 'service-2027-01-10-post-1',
    type: 'quote',
    status: 'draft',
    dueAt: '2027-01-12T12:00:00.000Z',
    flags: { checkAWord: false, guestSpeaker: false },
    caption: '',
    pictureText: '',
    altText: '',
    rev: 4,
    createdAt: '2027-01-10T18:00:00.000Z',
    updatedAt: '',
    ...changes,
  });

const openChurch = (id: string) => useAccountStore.setState({ currentTeam: readTeam(id, { name: id }) });

/** Answers a list of posts when the test lets it. */
function holdLists() {
  const waiting: ((posts: SundayPost[]) => void)[] = [];
  vi.mocked(listSundayPosts).mockImplementation(async (_team, { dueBefore }) => {
    // Only the request for older posts carries dueBefore. It is answered at once, so the waiting
    // list holds just the requests for recent posts, in the order of the calls.
    if (dueBefore) return { posts: [], truncated: false };
    const { promise, resolve } = Promise.withResolvers<SundayPost[]>();
    waiting.push(resolve);
    return { posts: await promise, truncated: false };
  });
  return waiting;
}

beforeEach(() => {
  // Only Date is faked, so promises and timers run as usual, while the ten minutes for which older
  // posts count as fresh do not pass by themselves.
  vi.useFakeTimers({ now: NOW, toFake: ['Date'] });
  store().reset();
  openChurch('grace');
  vi.mocked(getSundayPostsSettings).mockResolvedValue(settings);
});

describe('loading', () => {
  it('shows only the newest answer, and none for a church that was left', async () => {
    const lists = holdLists();
    const [first, second] = [refreshSundayPosts(), refreshSundayPosts()];
    lists[0]?.([post({ caption: 'first' })]);
    await first;
    // The first answer came after the second refresh had begun, so it is neither written nor
    // allowed to end the loading state.
    expect([store().posts, store().loading]).toEqual([[], true]);
    lists[1]?.([post({ caption: 'second' })]);
    await second;
    expect([store().posts[0]?.caption, store().loading]).toEqual(['second', false]);

    const third = refreshSundayPosts();
    openChurch('hope');
    // Nothing follows the account store in this test, so the posts store is emptied by hand, as a
    // change of church would do.
    store().reset();
    lists[2]?.([post({ caption: 'third' })]);
    await third;
    expect(store().posts).toEqual([]);
  });

  it.each([
    ['the newer one that was saved here', {}, 5],
    ['the one that was made again elsewhere', { createdAt: '2027-01-11T08:00:00.000Z', rev: 1 }, 1],
  ])('keeps of two posts with one id %s', async (_case, changes, rev) => {
    const lists = holdLists();
    // The store holds rev 5. Against rev 4 with the same createdAt it stays, but a later createdAt
    // wins even with rev 1.
    store().setPosts([post({ rev: 5 })]);
    const refresh = refreshSundayPosts();
    lists[0]?.([post(changes)]);
    await refresh;
    expect(store().posts).toMatchObject([{ rev }]);
  });

  it('reads the older posts again for a church that has signed in again', async () => {
    const old = post({ id: 'service-2026-12-06-post-1', dueAt: '2026-12-08T12:00:00.000Z' });
    vi.mocked(listSundayPosts).mockImplementation(async (_team, { dueBefore }) => ({
      posts: dueBefore ? [old] : [],
      truncated: false,
    }));
    await refreshSundayPosts();
    // The old post is due before the 14-day look-back, which begins on 30 December, so only the
    // history request finds it. As the clock stands still, the second refresh asks for history
    // again only because the reset forgets when it was read.
    store().reset();
    await refreshSundayPosts();
    expect(store().posts).toEqual([old]);
  });

  it('says so when the posts cannot be read, and keeps those it has', async () => {
    store().setPosts([post()]);
    vi.mocked(listSundayPosts).mockRejectedValue(new Error('offline'));
    await refreshSundayPosts();
    expect(store()).toMatchObject({ posts: [{ rev: 4 }], loading: false, loadError: expect.any(String) });
  });
});

describe('approving a post whose time has passed', () => {
  const account = { accountId: 'a', platform: 'facebook', name: 'Grace', status: 'connected' } as const;
  const soon = post({
    id: 'service-2027-01-10-post-2',
    status: 'scheduled',
    dueAt: '2027-01-13T17:00:00.000Z',
  });

  // NOW is 16:00 on the 13th and the post was due at noon on the 12th. The next noon is on the
  // 14th, the time expected whenever the post is moved. The other post in the second case is due
  // one hour after NOW.
  it.each([
    ['sends it at once', { accounts: [account], others: [] }, { postNow: true }, 'now'],
    [
      'moves it when another is about to go out',
      { accounts: [account], others: [soon] },
      { dueAt: '2027-01-14T12:00:00.000Z' },
      'moved',
    ],
    [
      'moves it when nothing can go out',
      { accounts: [], others: [] },
      { dueAt: '2027-01-14T12:00:00.000Z' },
      'moved',
    ],
  ])('%s', async (_case, { accounts, others }, change, timeSet) => {
    store().setSettings(settings);
    store().setSocialAccounts(accounts);
    store().setPosts([post(), ...others]);
    vi.mocked(updateSundayPost).mockResolvedValue(post({ status: 'scheduled', rev: 5 }));

    const result = await saveSundayPostTimed(post().id, { status: 'scheduled' });

    expect(result.timeSet).toBe(timeSet);
    expect(updateSundayPost).toHaveBeenCalledWith('grace', post().id, {
      status: 'scheduled',
      baseRev: 4,
      ...change,
    });
    expect(store().posts[0]).toMatchObject({ status: 'scheduled', rev: 5 });
  });
});

it('approves what is left of a week that another computer is at too', async () => {
  const pictured = (place: number, changes: Partial<SundayPost> = {}) =>
    post({
      id: `service-2027-01-10-post-${place}`,
      pictureUrl: 'picture.jpg',
      dueAt: '2027-01-15T12:00:00.000Z',
      ...changes,
    });
  const [removed, approved, last] = [pictured(1), pictured(2), pictured(3)];
  // The first post is gone and the second was changed elsewhere, so both saves are refused and
  // only the third succeeds.
  const refusals = new Map([
    [removed.id, new SundayPostsApiError({ status: 404, code: 'POST_NOT_FOUND' })],
    [approved.id, new SundayPostsApiError({ status: 409, code: 'STALE_POST' })],
  ]);
  store().setPosts([removed, approved, last]);
  vi.mocked(listSundayPosts).mockResolvedValue({
    posts: [pictured(2, { status: 'scheduled', rev: 5 }), last],
    truncated: false,
  });
  vi.mocked(updateSundayPost).mockImplementation(async (_team, id) => {
    const refusal = refusals.get(id);
    if (refusal) throw refusal;
    return pictured(3, { status: 'scheduled', rev: 5 });
  });

  expect(await approveWeek(store().posts, new Set())).toBe(true);
  expect(store().posts.map(({ id, status }) => [id, status])).toEqual([
    [approved.id, 'scheduled'],
    [last.id, 'scheduled'],
  ]);
  // Only the approval made here is counted, not the one that came from the other computer.
  expect(useNotificationStore.getState().toasts[0]?.message).toBe('1 post approved.');
});

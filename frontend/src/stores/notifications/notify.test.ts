/*
 * Checks the notice stores through notify and offerUndo, using the real stores and localStorage.
 * The tests raise notices and compare the whole toast line, the banner or the history with what
 * should be left. Time passes only where a test expires a toast itself or moves fake timers. The
 * stores are shared by all tests, so the cleanup after each one keeps them independent.
 */
import { afterEach, describe, expect, test, vi } from 'vitest';
import { useErrorCodeLog } from './errorCodeLog';
import { useNotificationStore } from './notificationStore';
import { notify, notifyError, notifySuccess } from './notify';
import { offerUndo } from './offerUndo';

const store = useNotificationStore.getState;
/**
 * The first message is the toast on screen, the others are the queue in the order they will
 * appear.
 */
const line = () => [...store().toasts, ...store().toastQueue].map((toast) => toast.message);

// Nudge records outlive the store in localStorage, so both are cleared. The error code log is not;
// the one test that reads it fills all three places itself.
afterEach(() => {
  store().clearAll();
  localStorage.clear();
  vi.useRealTimers();
});

describe('toasts', () => {
  test('a plain toast is pushed aside, and is told so', () => {
    const onExpire = vi.fn();
    notify.success('first', { onExpire });
    notify.info('second');

    expect(line()).toEqual(['second']);
    expect(onExpire).toHaveBeenCalledOnce();
  });

  test('an answer, a warning or an error covers a lasting toast for a while; news wait behind it', () => {
    notify.loading('working');
    // Dropped, because it would time out and a lasting toast is up. The next two persist, one by
    // its button and one by mustBeSeen, so they queue.
    notify.success('news');
    notify.info('with a button', { action: { label: 'Try', onClick() {} } });
    notify.info('restored', { duration: 10_000, mustBeSeen: true });
    const id = notifySuccess('moved');
    expect(line()).toEqual(['moved', 'working', 'with a button', 'restored']);

    notify.warning('pushes the answer aside');
    // This id belongs to "moved", which the warning has already replaced, so its late expiry must
    // change nothing.
    store().expireToast(id);
    expect(line()).toEqual(['pushes the answer aside', 'working', 'with a button', 'restored']);
  });

  test('there is one Undo, for the newest change, and the one before it stands', async () => {
    const outcomes: string[] = [];
    const remove = (name: string) =>
      offerUndo(`"${name}" deleted`, {
        undo: () => outcomes.push(`undo ${name}`),
        keep: () => outcomes.push(`keep ${name}`),
      });
    notify.warning('lasting', { sticky: true });
    remove('a');
    // Offering b first expires a, which runs its `keep`. Promise.try calls the function at once,
    // so the outcome can be read without waiting.
    remove('b');
    expect([line(), outcomes]).toEqual([['"b" deleted', 'lasting'], ['keep a']]);

    store().toasts[0]?.action?.onClick();
    // Closing follows the press, as it does on screen. The offer is already settled by then, so
    // `keep b` must not appear.
    store().dismissToast(store().toasts[0]?.id ?? '');
    remove('c')();
    expect([line(), outcomes]).toEqual([['lasting'], ['keep a', 'undo b', 'keep c']]);
  });

  test('the history has a notice that is up only in its latest words, and one that came back twice', () => {
    const messages = () => store().history.map(({ message }) => message);
    notify.warning('2 songs left out', { id: 'import', sticky: true });
    notify.banner('disk', 'The disk is nearly full');
    notify.warning('passing', { id: 'passing' });
    notify.warning('3 songs left out', { id: 'import', sticky: true });
    notify.banner('disk', 'The disk is full');
    expect(messages()).toEqual(['The disk is full', '3 songs left out', 'passing']);

    // "import" is down now and its entry is second, behind the disk banner, so the next wording is
    // added and the old one stays.
    notify.dismiss('import');
    notify.warning('1 song left out', { id: 'import', sticky: true });
    expect(messages()).toEqual(['1 song left out', 'The disk is full', '3 songs left out', 'passing']);
  });

  test('a repeated warning is one history entry, and the last three error codes are kept', () => {
    // Five calls share one id and update one toast. The blank code is not recorded, and of A, B, C
    // and D the oldest falls out.
    for (const code of ['A', 'B', ' ', 'C', 'D']) notifyError('failed', { id: 'same', code });

    expect(store().history).toHaveLength(1);
    expect(useErrorCodeLog.getState().entries.map((entry) => entry.code)).toEqual(['D', 'C', 'B']);
  });
});

describe('during a presentation', () => {
  test('only critical notices show; afterwards what still needs attention comes back, once, in its latest words', () => {
    notify.banner('offline', 'No internet');
    notify.banner('disk', 'The disk is full', { critical: true });
    store().setPresentationLive(true);
    notify.warning('early words', { id: 'repeated', sticky: true });
    notify.success('saved');
    notify.error('other', { sticky: true });
    notify.warning('late words', { id: 'repeated', sticky: true });
    // Withdrawn while still held, so it must not come back with the others.
    notify.dismiss(notify.error('withdrawn', { sticky: true }));
    notify.error('screen lost', { critical: true, sticky: true });
    expect([line(), store().banner?.id]).toEqual([['screen lost'], 'disk']);

    // "saved" is a success and is not replayed. The sticky warning and error line up behind the
    // critical toast, which they may not cover.
    store().setPresentationLive(false);
    expect(line()).toEqual(['screen lost', 'late words', 'other']);
    store().dismissBanner('disk');
    expect(store().banner?.id).toBe('offline');
  });

  test('a notice that is up changes in place, and work that began unseen ends unseen', () => {
    const before = notify.loading('begun before');
    store().setPresentationLive(true);
    const during = notify.loading('begun during');
    notify.success('done', { id: before });
    // Takes the place of the held "begun during", and as a success it is then dropped when the
    // presentation ends.
    notify.success('done unseen', { id: during });
    expect(line()).toEqual(['done']);

    store().setPresentationLive(false);
    expect(line()).toEqual(['done']);
  });

  test('an answer to the operator is not held back', () => {
    store().setPresentationLive(true);
    // notifyError marks its toast critical unless told otherwise, which is what lets it through.
    notifyError('refused', { sticky: true });
    expect(line()).toEqual(['refused']);
  });
});

test('banners take turns, and only the operator’s closing is reported', () => {
  const onDismiss = vi.fn();
  notify.banner('a', 'first', { onDismiss });
  notify.banner('b', 'second', { onDismiss });

  // No `user` option is passed on this way, so the callback stays silent; the next closing passes
  // it.
  notify.dismissBanner('a');
  expect(store().banner?.id).toBe('b');
  store().dismissBanner('b', { user: true });
  expect(onDismiss).toHaveBeenCalledOnce();
});

test('a new question cancels the open one', async () => {
  const name = notify.prompt('Name?');
  // Opening this question answers the prompt with null, so the `true` below reaches only the
  // confirmation.
  const sure = notify.confirm('Sure?');
  store().resolveConfirm(true);

  expect([await name, await sure]).toEqual([null, true]);
});

test('a capped nudge stays away a week when closed, three days otherwise, and for good after five shows', () => {
  vi.useFakeTimers();
  const showAfter = (days: number) => {
    // The fake clock moves Date.now along with the timers, and the cap is computed from Date.now.
    vi.advanceTimersByTime(days * 86_400_000);
    return notify.nudge({ id: 'tip', title: 'Tip', body: '', frequencyCapped: true });
  };

  showAfter(0);
  notify.dismissNudge('explicit');
  // The calls run in order, so the second comes seven days after the first show, when the quiet
  // time has just ended.
  expect([showAfter(6), showAfter(1)]).toEqual([false, true]);

  // Two shows are used by now. Three more rounds bring the count to five, and the fourth is
  // refused although three days have passed.
  for (const expected of [true, true, true, false]) {
    notify.dismissNudge('auto');
    expect([showAfter(2), showAfter(1)]).toEqual([false, expected]);
  }
});

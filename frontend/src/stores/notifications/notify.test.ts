import { afterEach, describe, expect, test, vi } from 'vitest';
import { useErrorCodeLog } from './errorCodeLog';
import { useNotificationStore } from './notificationStore';
import { notify, notifyError } from './notify';

const store = useNotificationStore.getState;
const line = () => [...store().toasts, ...store().toastQueue].map((toast) => toast.message);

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

  test('behind a lasting toast, lasting ones and those that must be seen wait; plain ones only reach the history', () => {
    const id = notify.loading('working');
    notify.warning('plain');
    notify.info('with a button', { action: { label: 'Undo', onClick() {} } });
    notify.info('restored', { duration: 10_000, mustBeSeen: true });
    notify.success('done', { id });

    expect(line()).toEqual(['done', 'with a button', 'restored']);
    expect(store().history.map((entry) => entry.message)).toEqual(['plain']);
  });

  test('a repeated warning is one history entry, and the last three error codes are kept', () => {
    for (const code of ['A', 'B', ' ', 'C', 'D']) notifyError('failed', { id: 'same', code });

    expect(store().history).toHaveLength(1);
    expect(useErrorCodeLog.getState().entries.map((entry) => entry.code)).toEqual(['D', 'C', 'B']);
  });
});

describe('during a presentation', () => {
  test('only critical notices show; afterwards what still needs attention comes back, once, in its latest words', () => {
    store().setPresentationLive(true);
    notify.warning('early words', { id: 'repeated', sticky: true });
    notify.success('saved');
    notify.flash('copied');
    notify.error('other', { sticky: true });
    notify.warning('late words', { id: 'repeated', sticky: true });
    notify.dismiss(notify.error('withdrawn', { sticky: true }));
    notify.banner('offline', 'No internet');
    notify.error('screen lost', { critical: true, sticky: true });
    expect([line(), store().banner]).toEqual([['screen lost'], null]);

    store().setPresentationLive(false);
    expect(line()).toEqual(['screen lost', 'late words', 'other']);
    expect([store().banner?.id, store().flash]).toEqual(['offline', null]);
  });

  test('a notice that is up changes in place, and work that began unseen ends unseen', () => {
    const before = notify.loading('begun before');
    store().setPresentationLive(true);
    const during = notify.loading('begun during');
    notify.success('done', { id: before });
    notify.success('done unseen', { id: during });
    expect(line()).toEqual(['done']);

    store().setPresentationLive(false);
    expect(line()).toEqual(['done']);
  });

  test('an answer to the operator is not held back', () => {
    store().setPresentationLive(true);
    notifyError('refused', { sticky: true });
    expect(line()).toEqual(['refused']);
  });
});

test('banners take turns, and only the operator’s closing is reported', () => {
  const onDismiss = vi.fn();
  notify.banner('a', 'first', { onDismiss });
  notify.banner('b', 'second', { onDismiss });

  notify.dismissBanner('a');
  expect(store().banner?.id).toBe('b');
  store().dismissBanner('b', { user: true });
  expect(onDismiss).toHaveBeenCalledOnce();
});

test('a new question cancels the open one', async () => {
  const name = notify.prompt('Name?');
  const sure = notify.confirm('Sure?');
  store().resolveConfirm(true);

  expect([await name, await sure]).toEqual([null, true]);
});

test('a capped nudge stays away a week when closed, three days otherwise, and for good after five shows', () => {
  vi.useFakeTimers();
  const showAfter = (days: number) => {
    vi.advanceTimersByTime(days * 86_400_000);
    return notify.nudge({ id: 'tip', title: 'Tip', body: '', frequencyCapped: true });
  };

  showAfter(0);
  notify.dismissNudge('explicit');
  expect([showAfter(6), showAfter(1)]).toEqual([false, true]);

  for (const expected of [true, true, true, false]) {
    notify.dismissNudge('auto');
    expect([showAfter(2), showAfter(1)]).toEqual([false, expected]);
  }
});

/*
 * Runs the notices through the real store and the real host on a fake clock, so that a minute
 * passes at once and a limit can be met to the millisecond. Page is on screen before each test; a
 * notice is then raised from outside React, and time moves on through wait. The store outlives a
 * test, so it is emptied after each one.
 */
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { useErrorCircuitBanner } from '@/hooks/workspace/useErrorCircuitBanner';
import { handleUnhandledRejection } from '@/services/errors/globalErrorHandlers';
import { useNotificationStore } from '@/stores/notifications/notificationStore';
import { notify } from '@/stores/notifications/notify';
import { NotificationHost } from './NotificationHost';

function Page() {
  useErrorCircuitBanner();
  return <NotificationHost />;
}

/**
 * The result is thrown away, because a promise handed back, such as that of a prompt, would make
 * act asynchronous.
 */
const raise = (notice: () => unknown) => act(() => void notice());
const wait = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));

beforeEach(() => {
  vi.useFakeTimers();
  render(<Page />);
});

afterEach(() => {
  cleanup();
  useNotificationStore.getState().clearAll();
  vi.useRealTimers();
});

test('a toast waits while the pointer is on it, and then gets its whole time again', async () => {
  const onExpire = vi.fn();
  raise(() => notify.info('Imported', { onExpire }));

  await wait(4000);
  fireEvent.pointerEnter(screen.getByRole('status'));
  await wait(60_000);
  fireEvent.pointerLeave(screen.getByRole('status'));
  await wait(4999);
  // Now 5000 ms have passed since the pointer left, and the exit only begins. Each wait is an act
  // of its own, so that React has rendered this step before the 200 ms of the exit are waited for.
  await wait(1);
  expect(onExpire).not.toHaveBeenCalled();

  await wait(200);
  expect(onExpire).toHaveBeenCalledOnce();
  expect(screen.queryByText('Imported')).toBeNull();
});

test('a button closes its toast, unless the toast was shown anew meanwhile', async () => {
  const onDismiss = vi.fn();
  // Only the first click shows the toast anew, after 50 ms and so within the 200 ms of the exit
  // that the click began. On the second click the mock does nothing, and the exit runs to its end.
  const retry = vi.fn().mockImplementationOnce(() => setTimeout(show, 50));
  const show = () =>
    notify.error('Not open', { id: 'saved', onDismiss, action: { label: 'Try again', onClick: retry } });
  raise(show);

  fireEvent.click(screen.getByText('Try again'));
  await wait(1000);
  expect(onDismiss).not.toHaveBeenCalled();

  fireEvent.click(screen.getByText('Try again'));
  await wait(200);
  expect(onDismiss).toHaveBeenCalledOnce();
  expect(screen.queryByText('Not open')).toBeNull();
});

test('a countdown shows the time left and ends once', async () => {
  const onExpire = vi.fn();
  raise(() => notify.warning('Still there?', { countdown: { endsAt: Date.now() + 65_000, onExpire } }));
  screen.getByText('Turns off in 1:05');

  await wait(90_000);
  screen.getByText('Turns off in 0:00');
  expect(onExpire).toHaveBeenCalledOnce();
});

test.each([
  ['Enter', 'Advent'],
  ['Escape', null],
])('%s answers a prompt with %s, and reaches nothing beneath', async (key, expected) => {
  const beneath = vi.fn();
  const answer = vi.fn();
  document.addEventListener('keydown', beneath, { once: true });
  raise(() => notify.prompt({ message: 'Name', defaultValue: 'Untitled' }).then(answer));

  fireEvent.change(screen.getByDisplayValue('Untitled'), { target: { value: 'Advent' } });
  fireEvent.keyDown(screen.getByRole('textbox'), { key });
  await wait(0);

  expect(answer).toHaveBeenCalledWith(expected);
  expect(beneath).not.toHaveBeenCalled();
});

test('five failures within a minute raise a banner that counts down; one more brings it back, until Retry', async () => {
  const reject = (message: string, count = 1) =>
    raise(() =>
      Array.from({ length: count }, () =>
        handleUnhandledRejection({ reason: new Error(message), preventDefault() {} }),
      ),
    );

  reject('ipc closed');
  await wait(60_000);
  // The first failure is a full minute old by now, so these four do not make five. The next one
  // does.
  reject('video fetch failed', 4);
  expect(screen.queryByRole('alert')).toBeNull();

  reject('ipc closed');
  await wait(3000);
  screen.getByText('Connection trouble — 7s');
  await wait(7000);
  expect(screen.queryByRole('alert')).toBeNull();

  reject('ipc closed');
  fireEvent.click(screen.getByText('Retry'));
  // Retry has emptied the count. Otherwise this failure would bring the banner back, as the one
  // before it did.
  reject('ipc closed');
  expect(screen.queryByRole('alert')).toBeNull();
});

/*
 * Dispatches made-up drop events on the window and checks which of them answerStrayFiles claims
 * with preventDefault and a notice.
 */
import { expect, it, onTestFinished } from 'vitest';
import { useNotificationStore } from '@/stores/notifications/notificationStore';
import { answerStrayFiles } from './answerStrayFiles';

it('says where files go that nothing has taken, and leaves other drags alone', () => {
  onTestFinished(answerStrayFiles());
  const toasts = () => useNotificationStore.getState().toasts.map(({ message }) => message);
  const drop = (type: string, isTaken = false) => {
    // Without cancelable, preventDefault would have no effect and defaultPrevented would stay
    // false for the stray drop too.
    const event = Object.assign(new Event('drop', { cancelable: true }), { dataTransfer: { types: [type] } });
    if (isTaken) event.preventDefault();
    window.dispatchEvent(event);
    return event.defaultPrevented;
  };

  // This one was claimed before it reached the window, so it must raise no notice.
  drop('Files', true);
  expect(drop('text/plain')).toBe(false);
  expect(toasts()).toEqual([]);

  expect(drop('Files')).toBe(true);
  expect(toasts()).toEqual(['Drop files on the library']);
});

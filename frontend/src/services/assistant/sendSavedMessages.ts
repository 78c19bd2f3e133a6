/*
 * Empties the user's queue of saved messages into the chat when the connection comes up.
 * `sendSavedMessages` watches the online status and starts a run; `sendAll` drops what is stale,
 * then takes and sends one text at a time, each once the chat is idle.
 */
import { addNotice } from '@/stores/assistant/chatStore';
import { useOnlineStatusStore } from '@/stores/workspace/onlineStatusStore';
import { chatToken } from './chatApi';
import { whenIdle } from './conversation';
import { dropStaleMessages, takeSavedMessage } from './offlineQueue';
import { sendChatMessage } from './sendChatMessage';

async function sendAll(userId: string, end: AbortSignal): Promise<void> {
  await whenIdle(end);
  const { fresh, stale } = dropStaleMessages(userId);
  if (stale > 0) {
    addNotice(
      'Some messages you wrote while offline were too old to send. Ask again if you still need help.',
    );
  }
  if (fresh === 0) return;

  addNotice("You're back online. Sending saved messages...");
  while (await chatToken()) {
    await whenIdle(end);
    // Taken from the queue only after the token, the idle chat and the connection are there, so if
    // one is missing the remaining texts stay saved.
    const text = useOnlineStatusStore.getState().isOnline ? takeSavedMessage(userId) : undefined;
    if (text === undefined) return;
    await sendChatMessage(userId, text);
  }
}

/** Sends what was written without a network, one message after the other, each time there is one again. */
export function sendSavedMessages(userId: string, end: AbortSignal): void {
  let isSending = false;
  let isAskedAgain = false;

  async function send(): Promise<void> {
    // A call during a run only sets this mark. Two reconnections in the middle of a run thus lead
    // to one more run, not to two side by side.
    isAskedAgain = true;
    if (isSending) return;

    isSending = true;
    while (isAskedAgain && !end.aborted) {
      isAskedAgain = false;
      // Only the end of the chat's time stops it.
      await sendAll(userId, end).catch(() => {});
    }
    isSending = false;
  }

  const isConnected = ({ checked, isOnline }: { checked: boolean; isOnline: boolean }) => checked && isOnline;
  if (isConnected(useOnlineStatusStore.getState())) void send();
  const unsubscribe = useOnlineStatusStore.subscribe((status, previous) => {
    // Only the step from not connected to connected counts, so other changes of the status start
    // nothing.
    if (isConnected(status) && !isConnected(previous)) void send();
  });
  end.addEventListener('abort', unsubscribe);
}

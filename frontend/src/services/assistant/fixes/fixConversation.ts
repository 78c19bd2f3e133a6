import { FixStopped } from '@/services/guides/fixes/guidedFix';
import { addMessage, addUnread, useChatStore } from '@/stores/assistant/chatStore';

/** Says something in the chat in the assistant's name. */
export function sayFixLine(text: string): void {
  addMessage({ sender: 'bot', text, isFixLine: true });
  addUnread(1);
}

/**
 * Asks with buttons below the question, and answers the chosen option's id. Rejects when the operator stops the fix,
 * writes something else or leaves the chat.
 */
export function askInChat(
  question: string,
  options: ReadonlyArray<{ id: string; label: string }>,
  signal: AbortSignal,
): Promise<string> {
  const id = crypto.randomUUID();
  if (signal.aborted) return Promise.reject(new FixStopped());
  sayFixLine(question);
  useChatStore.setState({ fixQuestion: { id, options, answerId: null } });

  return new Promise((resolve, reject) => {
    const unsubscribe = useChatStore.subscribe(({ fixQuestion }) => {
      if (fixQuestion?.id !== id) settle(() => reject(new FixStopped()));
      else if (fixQuestion.answerId !== null) {
        const { answerId } = fixQuestion;
        settle(() => resolve(answerId));
      }
    });
    const onAbort = () => settle(() => reject(new FixStopped()));
    signal.addEventListener('abort', onAbort);

    function settle(finish: () => void): void {
      unsubscribe();
      signal.removeEventListener('abort', onAbort);
      if (useChatStore.getState().fixQuestion?.id === id) useChatStore.setState({ fixQuestion: null });
      finish();
    }
  });
}

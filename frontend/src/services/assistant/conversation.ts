import { useChatStore } from '@/stores/assistant/chatStore';
import { useHighlightStore } from '@/stores/assistant/highlightStore';

let conversation = new AbortController();

/** Aborts once the chat has ended or begun anew: whatever belongs to a conversation stops with it. */
export const currentConversation = (): AbortSignal => conversation.signal;

export function closeConversation(): void {
  conversation.abort();
  conversation = new AbortController();
  useHighlightStore.getState().clear();
}

/** Resolves once the chat is free for a message, and rejects when the signal aborts. */
export function whenIdle(signal: AbortSignal): Promise<void> {
  const isIdle = () => useChatStore.getState().lifecycle.kind === 'idle';

  return new Promise((resolve, reject) => {
    const unsubscribe = useChatStore.subscribe(() => {
      if (isIdle()) settle(resolve);
    });
    const onAbort = () => settle(() => reject(signal.reason));

    function settle(finish: () => void): void {
      unsubscribe();
      signal.removeEventListener('abort', onAbort);
      finish();
    }

    signal.addEventListener('abort', onAbort);
    if (signal.aborted) onAbort();
    else if (isIdle()) settle(resolve);
  });
}

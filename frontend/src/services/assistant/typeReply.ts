import { changeReply, commitReply } from '@/stores/assistant/chatStore';
import { displayText } from '@/utils/assistant/displayText';
import { planTyping } from '@/utils/assistant/typingPlan';

/** Resolves early when the signal aborts. */
function pause(durationMs: number, signal: AbortSignal): Promise<void> {
  return new Promise((resolve) => {
    const finish = () => {
      clearTimeout(timer);
      signal.removeEventListener('abort', finish);
      resolve();
    };
    const timer = setTimeout(finish, durationMs);
    signal.addEventListener('abort', finish);
    if (signal.aborted) finish();
  });
}

/** Shows a reply bubble by bubble, as if it were typed, and then puts it into the transcript. */
export async function typeReply(text: string, waitedMs: number, signal: AbortSignal): Promise<void> {
  changeReply(() => ({ text, settled: [] }));

  for (const bubble of planTyping(displayText(text), waitedMs)) {
    if (bubble.pauseMs > 0) await pause(bubble.pauseMs, signal);
    if (signal.aborted) return;
    changeReply(() => ({ typing: true }));
    await pause(bubble.typingMs, signal);
    if (signal.aborted) return;
    changeReply(({ settled }) => ({ settled: [...settled, bubble.text], typing: false }));
  }
  commitReply();
}

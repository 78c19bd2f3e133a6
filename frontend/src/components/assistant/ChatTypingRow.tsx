/*
 * Shows the bubbles of a reply that have already settled, with pulsing dots after them while more
 * is being typed. Screen readers get a sentence, as the dots are hidden from them.
 */
import { ChatBubbles } from './ChatBubbles';

/**
 * Staggers the pulse, and also serves as React keys.
 */
const DOTS = ['', 'delay-150', 'delay-300'];

/** A reply that is still coming. */
export function ChatTypingRow({ settled, typing }: { settled: readonly string[]; typing: boolean }) {
  return (
    <div>
      <span className="sr-only">{typing ? 'Wrenna is typing' : 'Wrenna replied'}</span>
      <ChatBubbles sender="bot" bubbles={settled}>
        {typing && (
          <span aria-hidden className="flex gap-1 rounded-lg bg-surface-4 px-3 py-3">
            {DOTS.map((delay) => (
              <span key={delay} className={`size-1.5 animate-pulse rounded-full bg-tertiary ${delay}`} />
            ))}
          </span>
        )}
      </ChatBubbles>
    </div>
  );
}

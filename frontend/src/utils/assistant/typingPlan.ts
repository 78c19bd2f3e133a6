import { clamp } from '@shared/utils/clamp';
import { splitIntoBubbles } from './splitIntoBubbles';

const LEAST_FIRST_MS = 600;

interface TypedBubble {
  text: string;
  /** Before the dots show. */
  pauseMs: number;
  /** While the dots show. */
  typingMs: number;
}

/** How long a person would take over each bubble of a reply, whose first they have waited for already. */
export function planTyping(reply: string, waitedMs: number): TypedBubble[] {
  const firstMs = clamp(700 + 9 * reply.trim().length, 1400, 3200);

  return splitIntoBubbles(reply).map((text, index) =>
    index === 0
      ? { text, pauseMs: 0, typingMs: Math.max(LEAST_FIRST_MS, firstMs - waitedMs) }
      : { text, pauseMs: 250 + 50 * Math.min(index, 3), typingMs: clamp(500 + 8 * text.length, 700, 1800) },
  );
}

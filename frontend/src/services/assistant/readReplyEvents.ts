import { type ReplyEvent, replyEventSchema } from '@cloud/assistant';
import { withTimeout } from '@shared/utils/withTimeout';

const PREFIX = 'data: ';
/** A reply may take long, but the operator cannot write while it has stopped coming. */
const SILENCE_LIMIT_MS = 60_000;

function parseEvent(line: string): ReplyEvent | undefined {
  if (!line.startsWith(PREFIX)) return undefined;
  try {
    return replyEventSchema.safeParse(JSON.parse(line.slice(PREFIX.length))).data;
  } catch {
    return undefined;
  }
}

/** The events of a reply as they come in. What is no event is passed over. */
export async function* readReplyEvents(body: ReadableStream<Uint8Array>): AsyncGenerator<ReplyEvent> {
  const decoder = new TextDecoder();
  const reader = body.getReader();
  let unfinished = '';

  try {
    for (;;) {
      const { done, value } = await withTimeout(reader.read(), SILENCE_LIMIT_MS);
      if (done) return;

      const lines = (unfinished + decoder.decode(value, { stream: true })).split('\n');
      unfinished = lines.pop() ?? '';
      for (const line of lines) {
        const event = parseEvent(line);
        if (event) yield event;
      }
    }
  } finally {
    reader.cancel().catch(() => {});
  }
}

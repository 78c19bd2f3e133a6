/*
 * Answers the opening message with a stream id, and each later batch with the result of its
 * commit. What parsing or committing throws goes to the channel, which ends the stream on a
 * refusal.
 */
import { z } from 'zod';
import type { OpenStream } from './channel/serveChannel';
import { commitWrites, write } from './writes';

const writeRequest = z.union([
  z.object({ streamToken: z.string(), writes: z.array(write) }),
  z.object({ database: z.string() }),
]);

/** Takes the writes of one page, each commit after the one before it. */
export const openWriteStream: OpenStream = (state, uid, send) => {
  let commits = 0;
  // Counts up per stream, so successive answers carry different tokens.
  const nextToken = () => Buffer.from(String(commits++)).toString('base64');

  return {
    receive(message) {
      const request = writeRequest.parse(message);
      if ('writes' in request)
        send({ streamToken: nextToken(), ...commitWrites(state, uid, request.writes) });
      else send({ streamId: '0', streamToken: nextToken() });
    },
    close() {},
  };
};

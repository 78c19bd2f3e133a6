import { rewriteRequestSchema, weekRequestSchema, wrappedRequestSchema } from '@cloud/postWriter';
import type { z } from 'zod';
import type { Endpoint } from '../../frame/endpoints';
import type { ServiceFrame } from '../../frame/ServiceFrame';
import { rewritePost, writeWeek, writeWrapped } from './writePosts';

/** Writes posts by rule from what it is sent: it runs no language model. */
export function startPostWriter(cloud: ServiceFrame) {
  /** In place of what the rules write. */
  const planned = new Map<Endpoint, unknown[]>();

  function serve<Schema extends z.ZodType>(
    endpoint: Endpoint,
    schema: Schema,
    write: (request: z.output<Schema>) => unknown,
  ) {
    cloud.route(endpoint, (request) => {
      request.member();
      const asked = request.read(schema);
      return { json: planned.get(endpoint)?.shift() ?? write(asked) };
    });
    return (reply: object) => {
      planned.set(endpoint, [...(planned.get(endpoint) ?? []), reply]);
    };
  }

  return {
    /** Each has the next request answered with this, however bad. */
    answerWeek: serve('POST /design-social-posts', weekRequestSchema, writeWeek),
    answerWrapped: serve('POST /social-posts/wrapped', wrappedRequestSchema, writeWrapped),
    answerRewrite: serve('POST /social-posts/rewrite', rewriteRequestSchema, rewritePost),
  };
}

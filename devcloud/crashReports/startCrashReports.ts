import { z } from 'zod';
import type { ServiceFrame } from '../frame/ServiceFrame';

/** The path of the project and its key are part of the address that the program is given. */
const PROJECT = { id: '1', key: '0123456789abcdef0123456789abcdef' };

const crashEventSchema = z.looseObject({ release: z.string(), environment: z.string() });
type CrashEvent = z.infer<typeof crashEventSchema>;

/** An envelope is a line of JSON on itself, then two for each item: what it is, and the item. */
function readItems(body: string): { type: unknown; item: unknown }[] {
  const [, ...lines] = body.trim().split('\n');
  return Array.from({ length: lines.length / 2 }, (_, index) => ({
    type: JSON.parse(lines[2 * index] ?? '').type,
    item: JSON.parse(lines[2 * index + 1] ?? ''),
  }));
}

/** A Sentry project. */
export function startCrashReports(cloud: ServiceFrame) {
  const events: CrashEvent[] = [];
  /** Of release health: one at least for each run. */
  const sessions: unknown[] = [];

  cloud.route(`POST /api/${PROJECT.id}/envelope/`, ({ bytes }) => {
    for (const { type, item } of readItems(bytes.toString())) {
      if (type === 'event') events.push(crashEventSchema.parse(item));
      if (type === 'session') sessions.push(item);
    }
    return { json: {} };
  });

  return {
    events,
    sessions,
    /** The project's address for a computer on this line. */
    dsn: (address: string) => `${address.replace('://', `://${PROJECT.key}@`)}/${PROJECT.id}`,
  };
}

import { type PlainHint, type PlainSlide, plainHintSchema, plainSlideSchema } from '@cloud/autopilot/context';
import type { z } from 'zod';

/** What the page says of the service. An entry without its fields is left out. */
export function judgeContext({ slides, hints }: { slides?: unknown; hints?: unknown }): {
  slides: PlainSlide[];
  hints: PlainHint[];
} {
  return { slides: keepValid(slides, plainSlideSchema), hints: keepValid(hints, plainHintSchema) };
}

function keepValid<Entry>(entries: unknown, schema: z.ZodType<Entry>): Entry[] {
  return Array.isArray(entries) ? entries.flatMap((entry) => schema.safeParse(entry).data ?? []) : [];
}

import { readFileSync } from 'node:fs';
import type { z } from 'zod';

/** Reads a small JSON file whose loss is harmless: null when it is missing, unreadable or of another shape. */
export function readJsonFileSync<Value>(path: string, schema: z.ZodType<Value>): Value | null {
  try {
    return schema.parse(JSON.parse(readFileSync(path, 'utf8')));
  } catch {
    return null;
  }
}

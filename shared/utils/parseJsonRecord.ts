import { isRecord } from './isRecord';

/** Reads back a record that this program stored as JSON. Null when the text is missing or is no record. */
export function parseJsonRecord<Shape extends object = Record<string, unknown>>(
  text: string | null | undefined,
): Shape | null {
  if (!text) return null;

  try {
    const value: Shape = JSON.parse(text);
    return isRecord(value) ? value : null;
  } catch {
    return null;
  }
}

/** The random end of an id, in base 36. It keeps ids apart, and is no secret. */
export function randomTag(maxLength?: number): string {
  return Math.random().toString(36).slice(2).slice(0, maxLength);
}

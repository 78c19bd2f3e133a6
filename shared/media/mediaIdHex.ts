/** The shape of a content id, and of the recipe key of an edited copy. */
export function isMediaIdHex(value: unknown): value is string {
  return typeof value === 'string' && /^[0-9a-f]{16}$/.test(value);
}

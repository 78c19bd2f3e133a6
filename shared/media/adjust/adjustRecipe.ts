import { isMediaIdHex } from '../mediaIdHex';
import { ADJUST_KEYS, normalizeAdjustValues } from './adjustValues';

const KEYS_IN_HASH_ORDER = ['source', 'v', 'values', ...ADJUST_KEYS.toSorted()];

/**
 * The id of the edited copy that these values make of this item. Designs store it, and every computer must
 * arrive at the same one, so the hashed text can only change together with `v`.
 */
export async function adjustRecipeId(sourceMediaId: string, values: unknown): Promise<string> {
  if (!isMediaIdHex(sourceMediaId)) throw new Error('adjust-recipe-bad-source-id');

  const recipe = { source: sourceMediaId, v: 1, values: normalizeAdjustValues(values) };
  const text = new TextEncoder().encode(JSON.stringify(recipe, KEYS_IN_HASH_ORDER));
  const digest = new Uint8Array(await crypto.subtle.digest('SHA-256', text), 0, 8);

  return Array.from(digest, (byte) => byte.toString(16).padStart(2, '0')).join('');
}

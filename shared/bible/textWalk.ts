import { isPointerRole } from '../timeline/payload';
import { isRecord } from '../utils/isRecord';

/** Gives a text's new form, or null to drop it. */
export type Rewrite = (text: string) => string | null;

export const dropText: Rewrite = (text) => (text === '' ? text : null);

/** Slots that name the text without being it. */
const POINTER_SLOTS: ReadonlySet<string> = new Set([
  'heading',
  'subheading',
  'attribution',
  'number',
  'reference',
  'version',
  'legal',
  'section-label',
  'notes',
]);

/**
 * Rewrites the named texts of a record in place, and tells whether any was dropped. A list of texts is
 * dropped whole when one entry is.
 */
export function rewriteTexts(holder: unknown, keys: readonly string[], rewrite: Rewrite): boolean {
  if (!isRecord(holder)) return false;

  const rewriteEntry = (entry: unknown) => (typeof entry === 'string' ? rewrite(entry) : entry);
  let dropped = false;

  for (const key of keys) {
    const value = holder[key];
    if (typeof value !== 'string' && !Array.isArray(value)) continue;

    const entries = [value].flat().map(rewriteEntry);
    if (entries.includes(null)) {
      delete holder[key];
      dropped = true;
    } else {
      holder[key] = Array.isArray(value) ? entries : entries[0];
    }
  }
  return dropped;
}

/** Rewrites every copy of a slide's words in its metadata, in place, and tells whether any was dropped. */
export function rewriteMetadataTexts(metadata: unknown, rewrite: Rewrite): boolean {
  if (!isRecord(metadata)) return false;

  const document = metadata.contentDocument;
  const slots = isRecord(document) && isRecord(document.slots) ? document.slots : {};
  const textSlots = Object.keys(slots).filter((slot) => !POINTER_SLOTS.has(slot));

  return [
    rewriteTexts(metadata, ['body', 'quote', 'lyricLines'], rewrite),
    rewriteTexts(document, ['primaryText', 'body', 'quote', 'lyricLines'], rewrite),
    rewriteTexts(slots, textSlots, rewrite),
    rewritePayload(metadata.payload, rewrite),
  ].includes(true);
}

function rewritePayload(payload: unknown, rewrite: Rewrite): boolean {
  if (!isRecord(payload) || !Array.isArray(payload.fields)) return false;

  const fields: unknown[] = payload.fields;
  const kept = fields.filter(
    (field) => !isRecord(field) || isPointerRole(field.role) || !rewriteTexts(field, ['text'], rewrite),
  );
  payload.fields = kept;
  return kept.length < fields.length;
}

import type { LibraryBodyKind } from '@cloud/sync/limits';
import { serializeCanonical } from '@shared/sync/serializeCanonical';
import { isRecord } from '@shared/utils/isRecord';
import { canonicalForm } from './canonicalizeLibraryItem';

/** Whether two records say the same. Slide ids are minted on each computer and say nothing. */
export function isSameLibraryContent(kind: LibraryBodyKind, a: unknown, b: unknown): boolean {
  try {
    return contentOf(kind, a) === contentOf(kind, b);
  } catch {
    return false;
  }
}

function contentOf(kind: LibraryBodyKind, data: unknown): string {
  const { id: _id, ...form } = canonicalForm(kind, data);
  const slides = kind !== 'preset' && Array.isArray(form.slides) ? form.slides.map(withoutIdentity) : null;
  return serializeCanonical(slides ? { ...form, slides } : form);
}

/** A canonical slide of a song or deck without the ids that were minted for it. */
export function withoutIdentity(slide: Record<string, unknown>): Record<string, unknown> {
  const { id: _id, metadata, ...rest } = slide;
  if (!isRecord(metadata) || !isRecord(metadata.contentDocument)) return { ...rest, metadata };

  const { sourceSlideId: _source, ...contentDocument } = metadata.contentDocument;
  return { ...rest, metadata: { ...metadata, contentDocument } };
}

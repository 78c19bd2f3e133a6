import type { LibraryBodyKind } from '@cloud/sync/limits';
import { serializeCanonical } from '@shared/sync/serializeCanonical';
import { isRecord } from '@shared/utils/isRecord';
import { sha256Hex } from '../../sha256Hex';
import { canonicalForm } from './canonicalizeLibraryItem';

type Fields = Record<string, unknown>;

/** Whether two records say the same. Slide ids are minted on each computer and say nothing. */
export function isSameLibraryContent(kind: LibraryBodyKind, a: unknown, b: unknown): boolean {
  const hash = hashWithoutIds(kind, a);
  return hash !== null && hash === hashWithoutIds(kind, b);
}

/** As earlier versions sent it. Null for one that cannot be written as a body. */
export function hashWithoutItemId(kind: LibraryBodyKind, data: unknown): string | null {
  return hashForm(kind, data, (form) => form);
}

/** Of what a record says. Null for one that cannot be written as a body. */
export function hashWithoutIds(kind: LibraryBodyKind, data: unknown): string | null {
  return hashForm(kind, data, kind === 'preset' ? (form) => form : withoutSlideIds);
}

function hashForm(kind: LibraryBodyKind, data: unknown, simplify: (form: Fields) => Fields): string | null {
  try {
    const { id: _id, ...form } = canonicalForm(kind, data);
    return sha256Hex(serializeCanonical(simplify(form)));
  } catch {
    return null;
  }
}

function withoutSlideIds(form: Fields): Fields {
  const { slides, versions } = form;
  return {
    ...form,
    ...(Array.isArray(slides) && { slides: slides.map(withoutIdentity) }),
    ...(Array.isArray(versions) && { versions: versions.map(withoutSlideIds) }),
  };
}

/** A canonical slide of a song or deck without the ids that were minted for it. */
export function withoutIdentity(slide: Fields): Fields {
  const { id: _id, metadata, ...rest } = slide;
  if (!isRecord(metadata) || !isRecord(metadata.contentDocument)) return { ...rest, metadata };

  const { sourceSlideId: _source, ...contentDocument } = metadata.contentDocument;
  return { ...rest, metadata: { ...metadata, contentDocument } };
}

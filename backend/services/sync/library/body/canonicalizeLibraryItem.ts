import type { LibraryBodyKind } from '@cloud/sync/limits';
import { serializeCanonical } from '@shared/sync/serializeCanonical';
import { isRecord } from '@shared/utils/isRecord';
import { sha256Hex } from '../../sha256Hex';
import { canonicalDeck } from './canonicalDeck';
import { canonicalizePresetDocument } from './canonicalPreset';
import { canonicalSong } from './canonicalSong';

export interface CanonicalItem {
  body: string;
  contentHash: string;
  /** Licensed verse text stayed at home. */
  hasOmittedScripture: boolean;
  byteSize: number;
}

const FORMS = { song: canonicalSong, slide: canonicalDeck, preset: canonicalizePresetDocument };

/** An item as it goes to the cloud. Throws, naming paths and never content, when the record cannot be written. */
export function canonicalizeLibraryItem(kind: LibraryBodyKind, data: unknown): CanonicalItem {
  const canonical = canonicalForm(kind, data);
  const body = serializeCanonical(canonical);

  return {
    body,
    contentHash: sha256Hex(body),
    hasOmittedScripture: kind === 'slide' && withholdsText(canonical),
    byteSize: Buffer.byteLength(body),
  };
}

/** The canonical body before it is written. */
export function canonicalForm(kind: LibraryBodyKind, data: unknown): Record<string, unknown> {
  if (!isRecord(data)) throw new Error('canonicalizeLibraryItem: expected an object at "<root>"');
  // Other clients of the cloud write items without an id, and must find them as they were.
  const { id, sharedId = id } = data;
  return { ...FORMS[kind](data), id: sharedId ?? undefined };
}

function withholdsText({ slides }: Record<string, unknown>): boolean {
  return Array.isArray(slides) && slides.some((section) => section.textOmitted);
}

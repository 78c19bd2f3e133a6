import type { LibraryBodyKind } from '@cloud/sync/limits';
import { serializeCanonical } from '@shared/sync/serializeCanonical';
import { isRecord } from '@shared/utils/isRecord';
import { sha256Hex } from '../../sha256Hex';
import { canonicalForm } from './canonicalizeLibraryItem';

interface FirstPush {
  localId: string;
  title: string;
  data: unknown;
  contentHash: string;
}

/**
 * The keys, strongest first, by which the cloud recognises an item that it already holds. A title alone is none:
 * two songs may share it.
 */
export function buildMatchKeys(
  kind: LibraryBodyKind,
  { localId, title, data, contentHash }: FirstPush,
): string[] {
  if (kind === 'slide') return [`d0:lid:${localId}`, `d1:c:${contentHash}`];
  if (kind === 'preset') return [`p0:uuid:${localId}`, `p1:c:${designHashOf(data)}`];

  const ccli = normalizeCcli(isRecord(data) ? data.ccli : undefined);
  const words = `${normalizeForMatchHash(title)}\n${normalizeForMatchHash(lyricsOf(data))}`;
  return [`s0:lid:${localId}`, ...(ccli ? [`s1:ccli:${ccli}`] : []), `s2:tl:${sha256Hex(words)}`];
}

/** The same design under another id is the same preset. */
export function designHashOf(preset: unknown): string {
  const { id: _id, ...design } = canonicalForm('preset', preset);
  return sha256Hex(serializeCanonical(design));
}

/** Every computer and the cloud must arrive at the same text, so the steps and their order are fixed. */
function normalizeForMatchHash(text: string): string {
  return text
    .normalize('NFKC')
    .toLowerCase()
    .replace(/[^\p{L}\p{N}\s]/gu, '')
    .replace(/\s+/g, ' ')
    .trim();
}

function normalizeCcli(raw: unknown): string | null {
  const digits = typeof raw === 'string' ? raw.replace(/\D/g, '') : '';
  return /^\d{4,8}$/.test(digits) && !/^0+$/.test(digits) ? digits : null;
}

/** Only Original's words: versions come and go. */
function lyricsOf(data: unknown): string {
  const slides = isRecord(data) && Array.isArray(data.slides) ? data.slides.filter(isRecord) : [];
  return slides
    .flatMap(({ lines }) => (Array.isArray(lines) ? lines : []))
    .filter((line) => typeof line === 'string')
    .join('\n');
}

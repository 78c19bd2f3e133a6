import type { LibraryBodyKind } from '@cloud/sync/limits';
import { isRecord } from '@shared/utils/isRecord';
import { sha256Hex } from '../../sha256Hex';
import { hashWithoutIds } from './sameLibraryContent';

interface FirstPush {
  localId: string;
  title: string;
  data: unknown;
  contentHash: string;
  isOtherArrangement: boolean;
}

/**
 * The keys, strongest first, by which the cloud recognises an item that it already holds. A title alone is none:
 * two songs may share it. Nor is a CCLI number that another arrangement here has taken.
 */
export function buildMatchKeys(
  kind: LibraryBodyKind,
  { localId, title, data, contentHash, isOtherArrangement }: FirstPush,
): string[] {
  const content = contentKey(kind, title, data);
  if (kind === 'slide') return [`d0:lid:${localId}`, `d1:c:${contentHash}`, `d2:w:${content}`];
  if (kind === 'preset') return [`p0:uuid:${localId}`, `p1:c:${content}`];

  const ccli = isOtherArrangement ? null : ccliNumberOf(data);
  return [`s0:lid:${localId}`, `s2:tl:${content}`, ...(ccli ? [`s1:ccli:${ccli}`] : [])];
}

/**
 * By this two items are told to be the same whatever ids they have: songs by title and words, and all others by
 * everything they say.
 */
export function contentKey(kind: LibraryBodyKind, title: string, data: unknown): string | null {
  if (kind !== 'song') return hashWithoutIds(kind, data);
  return sha256Hex(`${normalizeForMatchHash(title)}\n${normalizedLyrics(data)}`);
}

/** Tells a song from the other arrangements that share its CCLI number. Null without one. */
export function arrangementKey(title: string, song: unknown): string | null {
  const ccli = ccliNumberOf(song);
  return ccli && `${ccli} ${normalizeForMatchHash(title)}`;
}

export function ccliNumberOf(song: unknown): string | null {
  return normalizeCcli(isRecord(song) ? song.ccli : undefined);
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
function normalizedLyrics(song: unknown): string {
  const slides = isRecord(song) && Array.isArray(song.slides) ? song.slides.filter(isRecord) : [];
  const lines = slides
    .flatMap(({ lines }) => (Array.isArray(lines) ? lines : []))
    .filter((line) => typeof line === 'string');
  return normalizeForMatchHash(lines.join('\n'));
}

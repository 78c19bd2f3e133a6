import type { LedgerAddition } from '@shared/serviceLedger/addition';
import { isRecord } from '@shared/utils/isRecord';

/**
 * Picks from a page's history entry the ids, names and numbers that the ledger may hold. What was said or shown is
 * never read here, so it cannot reach the file.
 */
export function toAdditionPayload(raw: unknown, fallbackId: string): LedgerAddition {
  const entry = isRecord(raw) ? raw : {};

  if (entry.kind === 'group') {
    return {
      id: text(entry.groupId) ?? text(entry.id) ?? fallbackId,
      kind: 'group',
      ...referenceOf(entry),
      memberCount: Array.isArray(entry.members) ? entry.members.length : 0,
    };
  }

  return {
    id: text(entry.id) ?? fallbackId,
    kind: 'flat',
    ...referenceOf(isRecord(entry.verse_reference) ? entry.verse_reference : {}),
    confidence: figure(entry.confidence),
    contextVerdict: text(entry.context_verdict),
    source: text(entry.source),
    slideKind: text(entry.slideKind),
    slideKey: text(entry.slideKey),
    slideId: text(entry.slideId),
    version: text(entry.version),
    translationSource: text(entry.translationSource),
    presetId: text(entry.presetId),
  };
}

function referenceOf({ book, chapter, verseStart, verseEnd }: Record<string, unknown>) {
  return {
    book: text(book),
    chapter: figure(chapter),
    verseStart: figure(verseStart),
    verseEnd: figure(verseEnd),
  };
}

function text(value: unknown): string | undefined {
  return typeof value === 'string' && value !== '' ? value : undefined;
}

function figure(value: unknown): number | undefined {
  return Number.isFinite(value) ? Number(value) : undefined;
}

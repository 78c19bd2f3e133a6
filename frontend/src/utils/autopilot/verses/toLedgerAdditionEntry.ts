import type { VerseHistoryEntry } from './verseHistory';

/** What leaves the page for the ledger: which verse it was, and how it was shown, but not its words. */
export function toLedgerAdditionEntry(entry: VerseHistoryEntry) {
  if (entry.kind === 'range') {
    const { groupId, book, chapter, verseStart, verseEnd, members } = entry;
    return { kind: 'group', groupId, book, chapter, verseStart, verseEnd, members: members.map(() => null) };
  }

  const { id, reference, confidence, version, translationSource, presetId, slide } = entry;
  const { book, chapter, verseStart, verseEnd } = reference;
  return {
    kind: 'flat',
    id,
    verse_reference: { book, chapter, verseStart, verseEnd },
    confidence,
    context_verdict: 'show',
    version,
    translationSource,
    presetId,
    ...(slide && { source: 'slide-match', slideKind: 'verse', slideKey: slide.key, slideId: slide.id }),
  };
}

import type { VerseGroupPayload, VersePayload } from '@shared/autopilot/listening';
import { formatReference } from '@shared/bible/passage';
import type { VerseFacts } from '@/utils/timeline/createVerseSlide';
import type { NavigationKey } from '@/utils/timeline/navigation/keys';

export type HeardReference = Omit<VersePayload['verse_reference'], 'display_text'>;

const MOST_ENTRIES = 50;

/** The words of a verse, and what has to be said of where they come from. */
export type VerseWords = Pick<
  VerseFacts,
  'text' | 'version' | 'versionLabel' | 'copyright' | 'translationSource' | 'fumsToken' | 'fetchedAt'
>;

/** What a verse is shown with from the list: its own words, should they be out of reach by then. */
interface ListedVerse extends VerseWords {
  presetId?: string;
}

/** A single verse, or a passage that was heard as one. */
export interface VerseEntry extends ListedVerse {
  kind: 'verse';
  id: string;
  reference: HeardReference;
  /** When it was last heard. */
  timestamp: number;
  /** Each time that it was heard. None for a verse that still waits to be confirmed. */
  mentions: readonly number[];
  confidence: number;
  /** The slide of the service that shows it. */
  slide?: { key: NavigationKey; id: string };
}

export interface RangeMember extends ListedVerse {
  id: string;
  verseNumber: number;
  displayText: string;
  /** Its translation has no text for it. */
  textUnavailable?: boolean;
  confidence: number;
  status: 'pending' | 'current' | 'displayed';
}

export interface RangeEntry extends Omit<VerseGroupPayload, 'members' | 'detectedAt'> {
  kind: 'range';
  timestamp: number;
  members: readonly RangeMember[];
}

export type VerseHistoryEntry = VerseEntry | RangeEntry;
/** Newest first. */
export type VerseHistory = readonly VerseHistoryEntry[];

/** Names an entry, in the history and in the ledger. */
export const additionIdOf = (entry: VerseHistoryEntry) => (entry.kind === 'range' ? entry.groupId : entry.id);

/** The reference as slides cite it. Equal for equal references, however they came. */
export function verseKeyOf({ book, chapter, verseStart, verseEnd }: HeardReference): string {
  return formatReference({ book, chapter, verseStart, verseEnd });
}

export function removeEntry(history: VerseHistory, additionId: string): VerseHistory {
  return history.filter((entry) => additionIdOf(entry) !== additionId);
}

const versesOf = (history: VerseHistory) => history.filter((entry) => entry.kind === 'verse');

const rangesOf = (history: VerseHistory) => history.filter((entry) => entry.kind === 'range');

export function findVerse(history: VerseHistory, id: string): VerseEntry | undefined {
  return versesOf(history).find((entry) => entry.id === id);
}

export function findMember(history: VerseHistory, id: string): RangeMember | undefined {
  return rangesOf(history)
    .flatMap(({ members }) => members)
    .find((member) => member.id === id);
}

function covers(
  range: RangeEntry,
  { book, chapter, verseStart, verseEnd = verseStart }: HeardReference,
): boolean {
  return (
    range.book === book &&
    range.chapter === chapter &&
    verseStart >= range.verseStart &&
    verseEnd <= range.verseEnd
  );
}

const toFront = (entry: VerseHistoryEntry, history: VerseHistory): VerseHistory =>
  [entry, ...removeEntry(history, additionIdOf(entry))].slice(0, MOST_ENTRIES);

interface Insertion {
  history: VerseHistory;
  /** The id under which the verse stands in the history from then on. */
  id: string;
}

/** A verse inside a range that was heard moves that range on. One that was heard before gets another mention. */
export function insertVerse(history: VerseHistory, entry: VerseEntry): Insertion {
  const range = rangesOf(history).find((each) => covers(each, entry.reference));
  if (range) return moveRangeOn(history, range, entry);

  const known = findSameVerse(history, entry);
  if (!known) return { history: toFront(entry, history), id: entry.id };

  const merged: VerseEntry = {
    ...known,
    timestamp: entry.timestamp,
    mentions: [...known.mentions, ...entry.mentions],
    ...(entry.text && creditedWords(entry)),
    confidence: Math.max(known.confidence, entry.confidence),
  };
  return { history: toFront(merged, history), id: known.id };
}

export function creditedWords(verse: VerseWords): VerseWords {
  const { text, version, versionLabel, copyright, translationSource, fumsToken, fetchedAt } = verse;
  return { text, version, versionLabel, copyright, translationSource, fumsToken, fetchedAt };
}

function findSameVerse(history: VerseHistory, { reference }: VerseEntry): VerseEntry | undefined {
  const key = verseKeyOf(reference);
  return versesOf(history).find((entry) => verseKeyOf(entry.reference) === key);
}

function moveRangeOn(
  history: VerseHistory,
  range: RangeEntry,
  { id, reference, timestamp }: VerseEntry,
): Insertion {
  const { verseStart, verseEnd = verseStart } = reference;
  const current = range.members.find(({ verseNumber }) => verseNumber === verseEnd);
  const members = range.members.map((member): RangeMember => {
    if (member === current) return { ...member, status: 'current' };

    const wasRead = member.verseNumber >= verseStart && member.verseNumber <= verseEnd;
    return wasRead || member.status === 'current' ? { ...member, status: 'displayed' } : member;
  });
  return { history: toFront({ ...range, timestamp, members }, history), id: current?.id ?? id };
}

/** A verse that waits to be confirmed. One that was heard before keeps its row, and gets no mention for the question. */
export function insertPrompted(history: VerseHistory, entry: VerseEntry): Insertion {
  const shown = findSameVerse(history, entry) ?? entry;
  return { history: toFront(shown, history), id: shown.id };
}

/** Takes a verse away that was only asked about. */
export function removeUnheard(history: VerseHistory, id: string): VerseHistory {
  return findVerse(history, id)?.mentions.length === 0 ? removeEntry(history, id) : history;
}

/** Takes back the last mention, which was another verse after all. */
export function withdrawMention(history: VerseHistory, id: string): VerseHistory {
  const withdrawn = history.map((entry) =>
    entry.kind === 'verse' && entry.id === id ? { ...entry, mentions: entry.mentions.slice(0, -1) } : entry,
  );
  return removeUnheard(withdrawn, id);
}

export function setVerseWords(history: VerseHistory, id: string, words: VerseWords): VerseHistory {
  return history.map((entry) => (entry.kind === 'verse' && entry.id === id ? { ...entry, ...words } : entry));
}

/** Marks the member that is on the screens. */
export function showMember(history: VerseHistory, memberId: string): VerseHistory {
  return history.map((entry) => {
    if (entry.kind !== 'range' || !entry.members.some(({ id }) => id === memberId)) return entry;

    const members = entry.members.map((member): RangeMember => {
      if (member.id === memberId) return { ...member, status: 'current' };
      return member.status === 'current' ? { ...member, status: 'displayed' } : member;
    });
    return { ...entry, members };
  });
}

export function hasRange(history: VerseHistory, groupId: string): boolean {
  return rangesOf(history).some((range) => range.groupId === groupId);
}

/** Adds a range, or brings a known one up to date. The single verses that lie in it go into it. */
export function putRange(
  history: VerseHistory,
  heard: VerseGroupPayload,
  origin: Omit<ListedVerse, 'text'>,
): VerseHistory {
  const known = rangesOf(history).find(({ groupId }) => groupId === heard.groupId);

  const members = heard.members.map(({ verseText, ...member }, index): RangeMember => {
    const before = known?.members.find(({ verseNumber }) => verseNumber === member.verseNumber);
    if (before) return { ...before, ...member };

    const status = !known && index === 0 ? 'current' : 'pending';
    return { ...member, ...origin, text: origin.version === 'KJV' ? verseText : '', status };
  });
  const { detectedAt, members: _heardMembers, ...fields } = heard;
  const range: RangeEntry = { ...fields, kind: 'range', timestamp: detectedAt, members };

  const others = history.filter((entry) => entry.kind === 'range' || !covers(range, entry.reference));
  return known ? others.map((entry) => (entry === known ? range : entry)) : toFront(range, others);
}

/** Fills in the words of a range, or notes which of its verses its translation lacks. */
export function fillRange(
  history: VerseHistory,
  groupId: string,
  version: string | undefined,
  words: ReadonlyMap<number, VerseWords>,
): VerseHistory {
  return history.map((entry) => {
    if (entry.kind !== 'range' || entry.groupId !== groupId) return entry;

    const members = entry.members.map((member): RangeMember => {
      if (member.version !== version) return member;
      const filled = { ...member, ...words.get(member.verseNumber) };
      return { ...filled, textUnavailable: filled.text === '' };
    });
    return { ...entry, members };
  });
}

/** Adds the verses that are in no entry yet, the last to be named first. */
export function addListed(history: VerseHistory, listed: readonly VerseEntry[]): VerseHistory {
  const isNew = (entry: VerseEntry) =>
    !findSameVerse(history, entry) && !rangesOf(history).some((range) => covers(range, entry.reference));
  return [...listed.filter(isNew).reverse(), ...history].slice(0, MOST_ENTRIES);
}

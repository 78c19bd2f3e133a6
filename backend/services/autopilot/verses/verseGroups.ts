/*
 * Builds groups of consecutive verses out of heard ranges, joins groups that touch, and finds the
 * verse whose opening words were just spoken. The functions keep no state and leave their
 * arguments unchanged: the caller stores the groups, passes in the time, and puts a merged group
 * in place of the old one. Members stay in verse order without gaps, because incomplete ranges are
 * turned away and only touching ranges are joined.
 */
import type { BibleDatabase } from '@backend/services/bible/BibleDatabase';
import type { ServerFrames } from '@cloud/autopilot/serverFrames';
import type { VerseGroupMember, VerseGroupPayload } from '@shared/autopilot/listening';
import { formatReference } from '@shared/bible/passage';
import { charNormalize } from '../codes/autopilotHash';

export type HeardVerse = ServerFrames['verse'];

/** A verse that was on the screens so lately is not shown again for its first words. */
const MEMBER_REDISPLAY_COOLDOWN_MS = 90_000;
/**
 * A verse with fewer words than this is never matched, since so short an opening would be found in
 * too much ordinary speech.
 */
const FINGERPRINT_WORDS = 4;

/** Null for a single verse, and for a range that the Bible on this computer does not have whole. */
export function expandRangeToGroup(
  { book, chapter, verseStart, verseEnd, confidence }: HeardVerse,
  bibles: Pick<BibleDatabase, 'lookupPassage'>,
  detectedAt: number,
): VerseGroupPayload | null {
  // Also covers a missing end, an end equal to the start, and one that lies before it.
  if (!verseEnd || verseEnd <= verseStart) return null;

  const verses = bibles.lookupPassage({ book, chapter, verseStart, verseEnd });
  // The members below are numbered by their position, which is right only if no verse is missing.
  // For 19-25 with verses 19 and 20 found, 2 is not 7.
  if (verses.length !== verseEnd - verseStart + 1) return null;

  const groupId = `grp-${detectedAt}-${book}-${chapter}-${verseStart}-${verseEnd}`;
  const members = verses.map(({ text }, index) => {
    const verseNumber = verseStart + index;
    return {
      id: `${groupId}-v${verseNumber}`,
      verseNumber,
      displayText: formatReference({ book, chapter, verseStart: verseNumber }),
      verseText: text,
      confidence,
    };
  });
  const displayText = formatReference({ book, chapter, verseStart, verseEnd });
  return { groupId, book, chapter, verseStart, verseEnd, displayText, members, detectedAt };
}

/** Null unless the two touch or overlap. The verses of the existing group stay, and can only become surer. */
export function tryMergeGroup(
  existing: VerseGroupPayload,
  incoming: VerseGroupPayload,
): VerseGroupPayload | null {
  const { groupId, book, chapter } = existing;
  // The added 1 lets neighbours count as touching: 16-18 and 19-20 pass, as 18 + 1 reaches 19. For
  // 1-3 and 5-7, 3 + 1 falls short of 5.
  const isNear =
    book === incoming.book &&
    chapter === incoming.chapter &&
    existing.verseEnd + 1 >= incoming.verseStart &&
    incoming.verseEnd + 1 >= existing.verseStart;
  if (!isNear) return null;

  const verseStart = Math.min(existing.verseStart, incoming.verseStart);
  const verseEnd = Math.max(existing.verseEnd, incoming.verseEnd);
  const kept = existing.members.map((member) => {
    // A verse that is not in the incoming range counts as 0 and so keeps its confidence.
    const again = memberOf(incoming, member.verseNumber);
    return { ...member, confidence: Math.max(member.confidence, again?.confidence ?? 0) };
  });
  // New verses keep the id from their own range. They may lie before the existing ones, hence the
  // sort below.
  const added = incoming.members.filter(({ verseNumber }) => !memberOf(existing, verseNumber));

  return {
    groupId,
    book,
    chapter,
    verseStart,
    verseEnd,
    displayText: formatReference({ book, chapter, verseStart, verseEnd }),
    members: [...kept, ...added].sort((a, b) => a.verseNumber - b.verseNumber),
    detectedAt: Math.min(existing.detectedAt, incoming.detectedAt),
  };
}

export function memberOf({ members }: VerseGroupPayload, verseNumber: number): VerseGroupMember | undefined {
  return members.find((member) => member.verseNumber === verseNumber);
}

/** The first verse whose opening words were just spoken. */
export function findFingerprintHit(
  transcript: string,
  groups: Iterable<VerseGroupPayload>,
  shownAt: ReadonlyMap<string, number>,
  now: number,
): { group: VerseGroupPayload; member: VerseGroupMember } | null {
  // Both sides are normalized alike, so "for God sent, not his Son!" still holds the opening "For
  // God sent not".
  const spoken = charNormalize(transcript);

  for (const group of groups) {
    // A verse never shown counts as shown infinitely long ago, so it is free at once. After 89,999
    // ms a shown verse is still held back, after 90,000 it is not. The opening may stand anywhere
    // in the transcript, and the earliest verse in the group wins.
    const member = group.members.find(({ id, verseText }) => {
      const words = charNormalize(verseText).split(' ').slice(0, FINGERPRINT_WORDS);
      const isOver = now - (shownAt.get(id) ?? Number.NEGATIVE_INFINITY) >= MEMBER_REDISPLAY_COOLDOWN_MS;
      return isOver && words.length === FINGERPRINT_WORDS && spoken.includes(words.join(' '));
    });
    if (member) return { group, member };
  }
  return null;
}

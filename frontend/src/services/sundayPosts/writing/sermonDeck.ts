import type { SpokenRun } from '@shared/bridge/sundayPosts';
import type { ServiceRecord, SnapshotItem } from '@shared/serviceRecord/serviceRecord';
import { isSongKind } from '@shared/timeline/slideKinds';

/** From a deck's first slide to its last. Verses and other slides between them are part of it. */
interface Stretch {
  deckId: string;
  from: number;
  to: number;
}

/**
 * The deck of the sermon. Announcements are one too, so it is the one that was under way while most was said, or without
 * a transcript the longest.
 */
export function sermonDeckOf(record: ServiceRecord, speech: readonly SpokenRun[]): SnapshotItem | null {
  const decks = (record.snapshot?.items ?? []).filter(({ kind }) => kind === 'sermon');
  const stretches = stretchesOf(record, new Set(decks.map(({ id }) => id)));
  const chunks = speech.flatMap((run) => run.chunks);

  const weighed = decks.map((deck) => {
    const own = stretches.filter(({ deckId }) => deckId === deck.id);
    const heard = chunks.filter(({ atMs }) => own.some(({ from, to }) => atMs >= from && atMs < to));
    return {
      deck,
      hasAired: own.length > 0,
      said: heard.reduce((sum, { text }) => sum + text.length, 0),
      lasted: own.reduce((sum, { from, to }) => sum + to - from, 0),
    };
  });
  const [sermon] = weighed
    .filter(({ hasAired }) => hasAired)
    .sort((a, b) => b.said - a.said || b.lasted - a.lasted);
  return sermon?.deck ?? null;
}

function stretchesOf({ aired, endedAt }: ServiceRecord, deckIds: ReadonlySet<string>): Stretch[] {
  const stretches: Stretch[] = [];
  let isInterrupted = false;

  for (const [index, { at, groupId, kind }] of aired.entries()) {
    if (groupId !== null && deckIds.has(groupId)) {
      const to = aired[index + 1]?.at ?? Math.max(at, endedAt ?? at);
      const last = stretches.at(-1);
      if (last?.deckId === groupId && !isInterrupted) last.to = to;
      else stretches.push({ deckId: groupId, from: at, to });
      isInterrupted = false;
    } else if (isSongKind(kind)) isInterrupted = true;
  }
  return stretches;
}

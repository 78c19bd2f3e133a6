import { clamp } from '@shared/utils/clamp';
import { runPostIdOf, runSlotOf } from '../records/postIds';
import type { SundayPost } from '../records/sundayPost';

// How the posts of a week appear while they are made: first a place for each that is expected, then the picture that is
// being drawn, and then the posts themselves, one after the other.

type PlaceLook = 'card' | 'skeleton' | 'drawing' | 'landing' | 'leaving';

export interface PostPlace {
  /** The id of the post that is there, or will be. */
  key: string;
  post: SundayPost | null;
  look: PlaceLook;
}

/** Null once nothing is made any more. "asked" is before the first news of it. */
type MakingPhase = 'asked' | 'writing' | 'pictures' | 'stories' | null;

export interface RevealedRun {
  serviceId: string;
  phase: MakingPhase;
  total: number;
  done: number;
  feed?: number;
  kept?: readonly string[];
}

/** What the operator has seen of each place that was not a post's card from the start. */
export type SeenPlaces = ReadonlyMap<string, 'shown' | 'landed' | 'left'>;

const idsOf = ({ serviceId, total, feed = total, kept = [] }: RevealedRun) => ({
  serviceId,
  feedCount: feed,
  keptIds: kept,
});

function expectedIds(run: RevealedRun): string[] {
  return Array.from({ length: Math.max(run.total, 1) }, (_, index) =>
    runPostIdOf(idsOf(run), index + 1),
  ).filter((id) => id !== null);
}

export const slotOf = (run: RevealedRun, postId: string) => runSlotOf(idsOf(run), postId);

export function placesOf(posts: readonly SundayPost[], run: RevealedRun, seen: SeenPlaces): PostPlace[] {
  const isBeforePictures = run.phase === 'asked' || run.phase === 'writing';
  return isBeforePictures ? placesBeforePictures(posts, run) : placesOfPictures(posts, run, seen);
}

function placesBeforePictures(posts: readonly SundayPost[], run: RevealedRun): PostPlace[] {
  const expected = expectedIds(run);
  const others = posts.filter(({ id }) => !expected.includes(id) && (run.kept?.includes(id) ?? true));
  return [
    ...expected.map(
      (key): PostPlace => ({ key, post: posts.find(({ id }) => id === key) ?? null, look: 'skeleton' }),
    ),
    ...others.map((post): PostPlace => ({ key: post.id, post, look: 'card' })),
  ];
}

function placesOfPictures(posts: readonly SundayPost[], run: RevealedRun, seen: SeenPlaces): PostPlace[] {
  const looks = looksInTurn(posts, run, seen);
  const missing = run.phase ? expectedIds(run).filter((id) => !posts.some((post) => post.id === id)) : [];
  return [
    ...posts.map((post): PostPlace => ({ key: post.id, post, look: looks.get(post.id) ?? 'card' })),
    ...missing.map((key): PostPlace => ({ key, post: null, look: 'skeleton' })),
  ];
}

/** A post lands only when the one before it has, however fast they are drawn. */
function looksInTurn(
  posts: readonly SundayPost[],
  run: RevealedRun,
  seen: SeenPlaces,
): Map<string, PlaceLook> {
  const looks = new Map<string, PlaceLook>();
  const inTurn = posts
    .map(({ id }) => ({ id, slot: slotOf(run, id) }))
    .filter((placed): placed is { id: string; slot: number } => placed.slot !== null)
    .toSorted((a, b) => a.slot - b.slot);

  let isHeldUp = false;
  for (const { id, slot } of inTurn) {
    const isDone = run.phase === null || slot <= run.done;
    const before = seen.get(id);
    if (isDone && (before === undefined || before === 'landed')) continue;

    const isNext = run.phase === 'pictures' && slot === run.done + 1;
    const look = isDone ? 'landing' : isNext ? 'drawing' : 'skeleton';
    looks.set(id, isHeldUp ? 'skeleton' : look);
    isHeldUp = true;
  }
  return looks;
}

const WRITING_SHARE = 0.4;
const WRITING_MS = 30_000;
const DRAWING_MS = 3000;

/** Fast at first, and slower the longer it takes. */
const easeOut = (part: number) => 1 - (1 - clamp(part, 0, 1)) ** 3;

export interface PlaceProgress {
  phase: MakingPhase;
  card: 'done' | 'drawing' | 'waiting';
  /** When the phase began, and its present step. */
  stageAt: number;
  stepAt: number;
}

export function isMoving({ phase, card }: PlaceProgress): boolean {
  return card !== 'done' && (phase === 'writing' || card === 'drawing');
}

/** How far one place is, from 0 to 1. Nobody knows how long writing takes, so time stands in for it. */
export function placeFraction({ phase, card, stageAt, stepAt }: PlaceProgress, nowMs: number): number {
  if (card === 'done') return 1;
  if (phase === 'asked') return 0;
  if (phase === 'writing') return WRITING_SHARE * easeOut((nowMs - stageAt) / WRITING_MS);
  if (card === 'waiting') return WRITING_SHARE;
  return WRITING_SHARE + (1 - WRITING_SHARE) * easeOut((nowMs - stepAt) / DRAWING_MS);
}

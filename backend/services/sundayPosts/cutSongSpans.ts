import { SPOKEN_SPAN_KINDS } from '@shared/sundayPosts/limits';

interface Timed {
  id: string;
  startMs: number;
  endMs: number;
}

/** A time in which a song was sung or a verse was read. */
export interface SpokenSpan {
  startMs: number;
  endMs: number;
  /** A song, unless it says otherwise. */
  kind?: (typeof SPOKEN_SPAN_KINDS)[number];
}

/** Each allowance widens what is cut. None ever narrows it. */
const DEFAULT_ALLOWANCES = {
  /** Singing goes on after the slide has changed. */
  tailGuardMs: 6000,
  /** The first words of a chunk can arrive this long after they were spoken. */
  lagAllowanceMs: 4000,
  /** Four or five verses take half a minute to read. */
  verseTailGuardMs: 30_000,
  /** A verse often goes up only once the reading has begun. */
  verseLeadGuardMs: 60_000,
};

/**
 * Takes out every chunk that touches a span, whole: no times are known of the words within it. A span that makes
 * no sense throws, since passing over it could leave sung words in.
 */
export function cutSongSpans<Chunk extends Timed>(
  chunks: readonly Chunk[],
  spans: readonly SpokenSpan[],
  options: Partial<typeof DEFAULT_ALLOWANCES> = {},
): { kept: Chunk[]; droppedIds: string[] } {
  const allowances = { ...DEFAULT_ALLOWANCES, ...options };
  checkAllowances(allowances);
  checkSpans(spans);
  const { tailGuardMs, lagAllowanceMs, verseTailGuardMs, verseLeadGuardMs } = allowances;

  const widened = spans.map(({ startMs, endMs, kind }) =>
    kind === 'verse'
      ? { from: startMs - verseLeadGuardMs, to: endMs + verseTailGuardMs }
      : { from: startMs, to: endMs + tailGuardMs },
  );
  const isOnScreen = ({ startMs, endMs }: Chunk) =>
    widened.some(({ from, to }) => startMs - lagAllowanceMs <= to && endMs >= from);

  return {
    kept: chunks.filter((chunk) => !isOnScreen(chunk)),
    droppedIds: chunks.filter(isOnScreen).map(({ id }) => id),
  };
}

function checkAllowances(allowances: typeof DEFAULT_ALLOWANCES): void {
  for (const [name, value] of Object.entries(allowances)) {
    if (!(Number.isFinite(value) && value >= 0)) {
      throw new RangeError(`cutSongSpans: ${name} must be a finite number >= 0`);
    }
  }
}

function checkSpans(spans: readonly SpokenSpan[]): void {
  for (const { startMs, endMs, kind } of spans) {
    if (!(Number.isFinite(startMs) && Number.isFinite(endMs) && startMs <= endMs)) {
      throw new RangeError('cutSongSpans: every span needs finite startMs <= endMs');
    }
    if (kind !== undefined && !SPOKEN_SPAN_KINDS.includes(kind)) {
      throw new RangeError('cutSongSpans: a span kind is song or verse');
    }
  }
}

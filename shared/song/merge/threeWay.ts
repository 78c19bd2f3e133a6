import { isRecord } from '../../utils/isRecord';

type Equality<Value> = (a: Value, b: Value) => boolean;

/** One thing as both sides last agreed on it, as it is here, and as it is in the cloud. */
export interface Sides<Value> {
  base: Value;
  ours: Value;
  theirs: Value;
}

export const CLASH = Symbol('clash');

/** What only one side changed is taken from that side. Where both agree it is the cloud's, which differs in ids. */
export function threeWay<Value>(
  { base, ours, theirs }: Sides<Value>,
  same: Equality<Value>,
): Value | typeof CLASH {
  if (same(ours, theirs) || same(ours, base)) return theirs;
  return same(theirs, base) ? ours : CLASH;
}

export function theirsWins<Value>(sides: Sides<Value>, same: Equality<Value>): Value {
  const pick = threeWay(sides, same);
  return pick === CLASH ? sides.theirs : pick;
}

/** Structural equality of JSON values. A member set to nothing counts as missing. */
export function sameValue(a: unknown, b: unknown): boolean {
  if (Array.isArray(a) && Array.isArray(b))
    return a.length === b.length && a.every((entry, index) => sameValue(entry, b[index]));
  if (isRecord(a) && isRecord(b))
    return Object.keys({ ...a, ...b }).every((name) => sameValue(a[name], b[name]));
  return a === b;
}

/** Slide ids are minted on each computer and decide nothing. */
export function sameSlides(a: unknown, b: unknown): boolean {
  return sameValue(withoutIds(a), withoutIds(b));
}

function withoutIds(slides: unknown): unknown {
  if (!Array.isArray(slides)) return slides;
  return slides.map((slide) => (isRecord(slide) ? { ...slide, id: undefined } : slide));
}

const STEP = {
  horizontal: new Map([
    ['ArrowLeft', -1],
    ['ArrowRight', 1],
  ]),
  vertical: new Map([
    ['ArrowUp', -1],
    ['ArrowDown', 1],
  ]),
};

export type Orientation = keyof typeof STEP;

/** Where a key moves within a row or column that wraps around; `current` is -1 outside it. */
export function rovingIndex(
  key: string,
  orientation: Orientation,
  current: number,
  count: number,
): number | undefined {
  if (count === 0) return undefined;
  if (key === 'Home') return 0;
  if (key === 'End') return count - 1;

  const step = STEP[orientation].get(key);
  if (step === undefined) return undefined;
  if (current < 0) return step > 0 ? 0 : count - 1;
  return (current + step + count) % count;
}

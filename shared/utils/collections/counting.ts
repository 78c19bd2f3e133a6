/** How often each value occurs, in the order of first appearance. */
export function countsOf<Value>(values: Iterable<Value>): Map<Value, number> {
  const counts = new Map<Value, number>();
  for (const value of values) counts.set(value, (counts.get(value) ?? 0) + 1);
  return counts;
}

/** The first seen wins a tie. */
export function mostFrequent<Value>(values: Iterable<Value>): Value | undefined {
  return [...countsOf(values)].sort(([, a], [, b]) => b - a)[0]?.[0];
}

export interface Run<Item, Key> {
  key: Key;
  /** The position of the run's first item, and the one after its last. */
  start: number;
  end: number;
  items: Item[];
}

/** Groups neighbours that have the same key. */
export function runsOf<Item, Key>(
  items: readonly Item[],
  keyOf: (item: Item, index: number) => Key,
): Run<Item, Key>[] {
  const runs: Run<Item, Key>[] = [];

  for (const [index, item] of items.entries()) {
    const key = keyOf(item, index);
    const last = runs.at(-1);

    if (last && last.key === key) {
      last.items.push(item);
      last.end++;
    } else {
      runs.push({ key, start: index, end: index + 1, items: [item] });
    }
  }
  return runs;
}

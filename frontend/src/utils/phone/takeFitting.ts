const encoder = new TextEncoder();

/** The first items that fit into so many bytes. As JSON they take no less than in the cloud's documents. */
export function takeFitting<Item>(items: readonly Item[], maxBytes: number): Item[] {
  let used = 0;
  const end = items.findIndex((item) => {
    used += encoder.encode(JSON.stringify(item)).length;
    return used > maxBytes;
  });
  return end < 0 ? [...items] : items.slice(0, end);
}

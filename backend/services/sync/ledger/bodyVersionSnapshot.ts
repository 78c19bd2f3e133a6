/** The highest body version that a build reads, for each kind of library item. */
export type BodyVersions = Readonly<Record<string, number>>;

/** As kept in the ledger, like "preset:1,slide:1,song:2". */
export function encodeBodyVersions(versions: BodyVersions): string {
  return Object.keys(versions)
    .sort()
    .map((kind) => `${kind}:${versions[kind]}`)
    .join(',');
}

export function decodeBodyVersions(stored: string | null): BodyVersions {
  const pairs = (stored ?? '').split(',').map((pair) => pair.split(':'));
  return Object.fromEntries(
    pairs.flatMap(([kind, version]) => (kind && version ? [[kind, Number(version)]] : [])),
  );
}

/** Whether this build reads items that the build of the stored record had to leave alone. */
export function bodyVersionCeilingRose(stored: BodyVersions, current: BodyVersions): boolean {
  return Object.entries(current).some(([kind, version]) => version > (stored[kind] ?? 0));
}

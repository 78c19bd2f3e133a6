/** A short digest (FNV-1a) of what an import writes. Stored ones hold only while the content's parts and their order stay. */
export function contentDigest(parts: readonly unknown[]): string {
  const content = JSON.stringify(parts);

  let hash = 0x811c9dc5;
  for (let index = 0; index < content.length; index++)
    hash = Math.imul(hash ^ content.charCodeAt(index), 0x01000193);
  return `${content.length}-${(hash >>> 0).toString(36)}`;
}

import type { GroupV3 } from '@shared/timeline/group';

/** The slide that a loop of the group shows after this one: the same, when it shows no other. */
export function nextIndexAfter(index: number, { childIds, loopSettings }: GroupV3): number | undefined {
  return childIds
    .map((_, offset) => (index + 1 + offset) % childIds.length)
    .find((candidate) => !loopSettings?.childOverrides?.[childIds[candidate] ?? '']?.skip);
}

export function waitsForVideos({ loopSettings }: GroupV3): boolean {
  return (loopSettings?.videoBehavior ?? 'wait') === 'wait';
}

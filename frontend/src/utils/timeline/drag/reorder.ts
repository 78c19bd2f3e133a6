/** Where a place in a list ends up once the moved entry is taken out of it. */
export function indexAfterRemoval(from: number, to: number): number {
  return to > from ? to - 1 : to;
}

/** An entry dropped on a later one goes after it; on an earlier one, before it. */
export function computeReorderMove(
  list: readonly string[],
  movedId: string,
  targetId: string,
): { fromIndex: number; toIndex: number } | null {
  const fromIndex = list.indexOf(movedId);
  const toIndex = list.indexOf(targetId);

  return fromIndex < 0 || toIndex < 0 || fromIndex === toIndex ? null : { fromIndex, toIndex };
}

const hasPositiveSegment = (version: string) =>
  version.split('.').some((segment) => /^\d+$/.test(segment) && Number(segment) > 0);

/** Never true in doubt: for a floor such as "0.0.0", or where a part that is no plain number would have to decide. */
export function isBelowMinVersion(current: string, min: string): boolean {
  if (!hasPositiveSegment(min) || !hasPositiveSegment(current)) return false;

  const own = current.split('.');
  const floor = min.split('.');
  for (let index = 0; index < Math.max(own.length, floor.length); index++) {
    const [ownSegment, floorSegment] = [own[index] ?? '0', floor[index] ?? '0'];
    if (!/^\d+$/.test(ownSegment) || !/^\d+$/.test(floorSegment)) return false;
    if (Number(ownSegment) !== Number(floorSegment)) return Number(ownSegment) < Number(floorSegment);
  }
  return false;
}

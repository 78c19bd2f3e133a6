import { runsOf } from '../../utils/collections/runsOf';

/** Consecutive units; `end` is the one after the last. */
export interface Pass {
  start: number;
  end: number;
}

/** The runs of items that pass a test. */
export function passesWhere<Item>(
  items: readonly Item[],
  test: (item: Item, index: number) => boolean,
): Pass[] {
  return runsOf(items, test).flatMap(({ key, start, end }) => (key ? [{ start, end }] : []));
}

export const lengthOf = ({ start, end }: Pass) => end - start;

export const unitsOf = (pass: Pass) => Array.from({ length: lengthOf(pass) }, (_, at) => pass.start + at);

export const within = <Item>(items: readonly Item[], { start, end }: Pass) => items.slice(start, end);

export function isMostly<Item>(items: readonly Item[], test: (item: Item) => boolean): boolean {
  return items.filter(test).length * 2 > items.length;
}

/** How far a unit comes after the last of the passes before it: 1 for the very next unit. */
export function lagOfUnit(unit: number, leaders: readonly Pass[]): number | undefined {
  const leader = leaders.findLast(({ end }) => end <= unit);
  return leader && unit - leader.end + 1;
}

/** The one lag at which every follower comes after a leader, if there is one. */
export function fixedLag(followers: readonly Pass[], leaders: readonly Pass[]): number | undefined {
  const lags = new Set(followers.map(({ start }) => lagOfUnit(start, leaders)));
  return lags.size === 1 ? [...lags][0] : undefined;
}

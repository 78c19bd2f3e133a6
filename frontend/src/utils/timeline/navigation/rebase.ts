import type { Slides } from '@shared/timeline/queries';
import {
  groupIdOfKey,
  makeGapKey,
  type NavigationKey,
  parseGapKey,
  parseHeaderKey,
  parseTitleKey,
  presentKeyOfSlide,
  slideIdOfKey,
} from './keys';
import {
  firstChildRow,
  groupEntryGapKey,
  isProjectedPosition,
  type Presentable,
  type PresentableProjection,
} from './projection';

type Direction = 'backward' | 'forward';

/** Where the operator's position goes when the timeline changes under it. */
export function rebaseCurrentKey(
  key: NavigationKey | null,
  before: PresentableProjection,
  after: PresentableProjection,
): NavigationKey | null {
  if (!key) return null;
  if (isProjectedPosition(key, after)) return key;

  const openedGroupId = parseHeaderKey(key) ?? parseTitleKey(key);
  const firstChild = openedGroupId && firstChildRow(openedGroupId, after);
  if (firstChild) return firstChild.key;

  const entry = groupEntryGapKey(key, after);
  if (entry && (!isProjectedPosition(key, before) || hiddenSiblingsReplaced(key, before, after)))
    return entry;

  const ownGap = parseGapKey(key);
  const gap = ownGap ?? { beforeKey: key, afterKey: key };
  const beforeKey = nearestSurvivingKey(gap.beforeKey, before, after, 'backward');
  const survivingKey = nearestSurvivingKey(gap.afterKey, before, after, 'forward');
  const afterKey = ownGap ? firstNewKeyBefore(survivingKey, before, after) : survivingKey;
  const [first] = after.items;
  // In a service that has replaced the whole of this one, the next step shows the first slide.
  if (!beforeKey && !afterKey) return first ? makeGapKey(null, first.key) : null;
  return makeGapKey(beforeKey, afterKey ?? keyFollowing(beforeKey, after));
}

/** A gap at the end of the service must not stay there when more is added, or no step would reach it. */
function keyFollowing(
  key: NavigationKey | null,
  { items, keyToIndex, hiddenChildren }: PresentableProjection,
) {
  const index = keyToIndex.get(key ?? '') ?? hiddenChildren.get(key ?? '')?.headerIndex;
  return index === undefined ? null : (items[index + 1]?.key ?? null);
}

/** What was put in the place of a live slide that was removed comes next, and not what follows it. */
function firstNewKeyBefore(
  key: NavigationKey | null,
  before: PresentableProjection,
  { items, keyToIndex, hiddenChildren }: PresentableProjection,
): NavigationKey | null {
  const hidden = hiddenChildren.get(key ?? '');
  const rows = hidden?.siblings ?? items;
  const index = hidden ? hidden.siblings.indexOf(hidden.item) : keyToIndex.get(key ?? '');
  if (index === undefined) return null;

  const rowsBefore = [...before.items, ...[...before.hiddenChildren.values()].map(({ item }) => item)];
  const knownIds = new Set(rowsBefore.flatMap(({ slideId, groupId }) => [slideId, groupId]));
  const lastKnown = rows.slice(0, index).findLastIndex(({ slideId }) => knownIds.has(slideId));
  return rows[lastKnown + 1]?.key ?? key;
}

/** A slide that joined or left a group has a new key, and the operator is still on it. */
export function keyAfterRegrouping(key: NavigationKey | null, slides: Slides): NavigationKey | null {
  const slide = slides.get(slideIdOfKey(key) ?? '');
  return slide ? presentKeyOfSlide(slide) : null;
}

function hiddenSiblingsReplaced(
  key: NavigationKey,
  before: PresentableProjection,
  after: PresentableProjection,
): boolean {
  const siblings = before.hiddenChildren.get(key)?.siblings;
  if (!siblings || siblings.some((sibling) => isProjectedPosition(sibling.key, after))) return false;

  const groupId = groupIdOfKey(key);
  const isChild = (item: Presentable) => item.isChild && item.groupId === groupId;
  return after.items.some(isChild) || [...after.hiddenChildren.values()].some(({ item }) => isChild(item));
}

function nearestSurvivingKey(
  key: NavigationKey | null,
  before: PresentableProjection,
  after: PresentableProjection,
  direction: Direction,
): NavigationKey | null {
  if (!key) return null;
  if (isProjectedPosition(key, after)) return key;

  const hidden = before.hiddenChildren.get(key);
  const sibling =
    hidden &&
    rowsFrom(hidden.siblings, hidden.siblings.indexOf(hidden.item), direction).find((row) =>
      isProjectedPosition(row.key, after),
    );
  if (sibling) return sibling.key;

  const index = before.keyToIndex.get(key) ?? hidden?.headerIndex;
  if (index === undefined) return null;
  return rowsFrom(before.items, index, direction).find((row) => after.keyToIndex.has(row.key))?.key ?? null;
}

/** The rows on one side of an index, nearest first. */
function rowsFrom(rows: readonly Presentable[], index: number, direction: Direction): Presentable[] {
  return direction === 'forward' ? rows.slice(index + 1) : rows.slice(0, index).reverse();
}

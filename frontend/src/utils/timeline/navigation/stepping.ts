/*
 * Works out which row a key press leads to, from the position and the projection, and changes
 * neither. A position may be null, a gap, a shown row, a child hidden in a collapsed group, or a
 * key that is gone; both directions try these in that order. The result can ask for a group to be
 * opened, which is left to the caller. The preview is simpler and knows just the shown rows.
 */
import type { GroupV3 } from '@shared/timeline/group';
import type { Groups } from '@shared/timeline/queries';
import { groupIdOfKey, type NavigationKey, parseGapKey, parseHeaderKey } from './keys';
import { groupEntryGapKey, groupSpan, type Presentable, type PresentableProjection } from './projection';

export interface NavigationTarget {
  key: NavigationKey;
  item: Presentable;
  /** The caller opens this group before presenting. */
  needsExpand?: { groupId: string };
}

export interface StepOptions {
  wrap?: boolean;
  /** Whether a step onto a collapsed group enters it. On unless switched off. */
  autoExpand?: boolean;
}

type Step = NavigationTarget | null;

function plain(item: Presentable | undefined): Step {
  return item ? { key: item.key, item } : null;
}

/**
 * Gives null for a missing row, so that a `??` chain can go on when a hidden child has no further
 * sibling.
 */
function opening(item: Presentable | undefined): Step {
  return item?.groupId ? { key: item.key, item, needsExpand: { groupId: item.groupId } } : null;
}

function entering(item: Presentable | undefined, groups: Groups, { autoExpand = true }: StepOptions): Step {
  const group = item?.isGroupHeader ? groups.get(item.slideId) : undefined;
  // An empty group has nothing to enter, so its header is a plain stop.
  return autoExpand && group && !group.isExpanded && group.childIds.length > 0 ? opening(item) : plain(item);
}

/** A row that is reached from behind: of a collapsed group, its last slide. */
function enteringBackwards(
  index: number,
  { items, hiddenChildren }: PresentableProjection,
  { autoExpand = true }: StepOptions,
): Step {
  const isClosed = autoExpand && items[index]?.isGroupHeader;
  // An empty collapsed group has no hidden children, so nothing is found and its header is the
  // target.
  const hidden = isClosed && [...hiddenChildren.values()].find(({ headerIndex }) => headerIndex === index);
  return hidden ? opening(hidden.siblings.at(-1)) : plain(items[index]);
}

export type Direction = 'first' | 'last' | 'next' | 'previous';

/**
 * Where a key press leads. A collapsed group is entered from either side: resting on its header would show nothing, and
 * the next step would pass the whole group by.
 */
export function targetOf(
  direction: Direction,
  currentKey: NavigationKey | null,
  projection: PresentableProjection,
  groups: Groups,
  options: StepOptions,
): Step {
  if (direction === 'last') return enteringBackwards(projection.items.length - 1, projection, options);
  if (direction === 'previous') return getPreviousPresentable(currentKey, projection, options);

  const target =
    direction === 'first'
      ? getFirstPresentable(projection)
      : getNextPresentable(currentKey, projection, groups, options);
  // The first row, also when reached by wrapping, comes back plain and may be a collapsed header,
  // so it is entered here. A target that already asks for opening must pass untouched: it may be a
  // hidden child, for which `entering` would drop `needsExpand`.
  return target?.needsExpand ? target : entering(target?.item, groups, options);
}

function getFirstPresentable(projection: PresentableProjection): Step {
  return plain(projection.items[0]);
}

export function getNextPresentable(
  currentKey: NavigationKey | null,
  projection: PresentableProjection,
  groups: Groups,
  options: StepOptions = {},
): Step {
  const { items, keyToIndex, hiddenChildren } = projection;
  const first = getFirstPresentable(projection);
  const pastTheEnd = options.wrap ? first : null;

  const enter = (item: Presentable | undefined) => entering(item, groups, options);

  const fromGap = (afterKey: NavigationKey): Step => {
    const hidden = hiddenChildren.get(afterKey);
    if (hidden) return opening(hidden.item);

    // The key after the gap may be the header of a group that is open by now and has no header
    // row. The first row of the group then takes its place: before "header:H" in "G(a,b) H(c,d)",
    // the step goes to c.
    const index = keyToIndex.get(afterKey) ?? groupSpan(groupIdOfKey(afterKey), projection)?.first;
    return index === undefined ? first : enter(items[index]);
  };

  if (!currentKey) return first;

  const gap = parseGapKey(currentKey);
  // The row after the gap is itself the target, since the operator has not been on it yet.
  if (gap) return gap.afterKey ? fromGap(gap.afterKey) : pastTheEnd;

  const index = keyToIndex.get(currentKey);
  if (index !== undefined) {
    if (index < items.length - 1) return enter(items[index + 1]);

    const lastRow = enter(items[index]);
    // On a collapsed header at the very end, the step enters that group before it counts as past
    // the end. Any other last row would just be shown again, so it is ignored.
    return lastRow?.needsExpand ? lastRow : pastTheEnd;
  }

  const hidden = hiddenChildren.get(currentKey);
  if (hidden) {
    const sibling = hidden.siblings[hidden.siblings.indexOf(hidden.item) + 1];
    // The next sibling comes first, then the row after the collapsed header, and the end of the
    // timeline last.
    return opening(sibling) ?? enter(items[hidden.headerIndex + 1]) ?? pastTheEnd;
  }

  // A key that is gone is replaced by the gap before its group, or by null if the group has no
  // rows. Both are answered above, so this calls itself once at most.
  return getNextPresentable(groupEntryGapKey(currentKey, projection), projection, groups, options);
}

export function getPreviousPresentable(
  currentKey: NavigationKey | null,
  projection: PresentableProjection,
  options: StepOptions = {},
): Step {
  const { items, keyToIndex, hiddenChildren } = projection;
  const rowAt = (index: number) => enteringBackwards(index, projection, options);
  const last = rowAt(items.length - 1);
  // Before row 0 there is no row, so `rowAt` gives null and wrapping decides.
  const rowBefore = (index: number): Step => rowAt(index - 1) ?? (options.wrap ? last : null);

  const fromGap = (beforeKey: NavigationKey): Step => {
    const index = keyToIndex.get(beforeKey);
    if (index !== undefined) return rowAt(index);

    const hidden = hiddenChildren.get(beforeKey);
    if (hidden) return opening(hidden.item);

    const span = groupSpan(groupIdOfKey(beforeKey), projection);
    if (!span) return last;
    // A header key stands for the whole group, so its last row lies just behind the gap. For a
    // child that is gone, its place within the group is unknown, and the step leaves the group
    // backwards.
    return parseHeaderKey(beforeKey) ? plain(items[span.last]) : rowBefore(span.first);
  };

  if (!currentKey) return last;

  const gap = parseGapKey(currentKey);
  if (gap) return gap.beforeKey ? fromGap(gap.beforeKey) : rowBefore(0);

  const index = keyToIndex.get(currentKey);
  if (index !== undefined) return rowBefore(index);

  const hidden = hiddenChildren.get(currentKey);
  if (hidden) {
    const sibling = hidden.siblings[hidden.siblings.indexOf(hidden.item) - 1];
    // From the first hidden child, the step goes to the row before the header, which may in turn
    // be the last slide of another collapsed group.
    return opening(sibling) ?? rowBefore(hidden.headerIndex);
  }

  return getPreviousPresentable(groupEntryGapKey(currentKey, projection), projection, options);
}

/** What comes next, without moving. `group` is set when the next row begins another group. */
export function peekNextUnit(
  currentKey: NavigationKey | null,
  { items, keyToIndex }: PresentableProjection,
  groups: Groups,
): { item: Presentable; group: GroupV3 | null } | null {
  // Null counts as index -1, so the first row comes next. Gaps and hidden children have no index
  // and give no preview.
  const index = currentKey ? keyToIndex.get(currentKey) : -1;
  const item = index === undefined ? undefined : items[index + 1];
  if (index === undefined || !item) return null;

  // Rows outside groups have no group id, and neither does the missing row before the start, so
  // moving between them enters nothing. From s to a in "s G(a,b)" the id changes to G, and from a
  // to b it stays the same.
  const enteredId = item.groupId === items[index]?.groupId ? undefined : item.groupId;
  return { item, group: (enteredId && groups.get(enteredId)) || null };
}

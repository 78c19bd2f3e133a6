import type { GroupV3 } from '@shared/timeline/group';
import { type Groups, type Slides, slidesOf } from '@shared/timeline/queries';
import type { SlideV3 } from '@shared/timeline/slide';
import { isSongTitleSlide } from '@shared/timeline/slideKinds';
import {
  childKey,
  groupIdOfKey,
  headerKey,
  makeGapKey,
  type NavigationKey,
  parseChildKey,
  parseSlideKey,
  slideKey,
} from './keys';

export type PresentableKind = 'songTitle' | 'songLyrics' | 'groupChild' | 'verse' | 'media' | 'slide';

interface Row {
  key: NavigationKey;
  /** The slide's id; for a header row, the group's. */
  slideId: string;
  groupId?: string;
  isChild: boolean;
  kind: PresentableKind;
  indexInGroup?: number;
}

export interface SlideRow extends Row {
  isGroupHeader: false;
  originalSlide: SlideV3;
}

interface HeaderRow extends Row {
  isGroupHeader: true;
  originalSlide: GroupV3;
}

export type Presentable = SlideRow | HeaderRow;

interface HiddenChildEntry {
  item: SlideRow;
  /** Where the header of its collapsed group stands in `items`. */
  headerIndex: number;
  siblings: readonly SlideRow[];
}

/** The timeline as the flat list of rows that the operator steps through. */
export interface PresentableProjection {
  items: readonly Presentable[];
  /** Changes with order, expansion and child counts, not with content. */
  version: string;
  keyToIndex: ReadonlyMap<NavigationKey, number>;
  hiddenChildren: ReadonlyMap<NavigationKey, HiddenChildEntry>;
}

/** An open group shows its children and no header; a collapsed one shows its header alone. */
export function projectPresentables(
  timelineOrder: readonly string[],
  slides: Slides,
  groups: Groups,
): PresentableProjection {
  const items: Presentable[] = [];
  const hiddenChildren = new Map<NavigationKey, HiddenChildEntry>();
  const signature: string[] = [];

  for (const id of timelineOrder) {
    const group = groups.get(id);
    if (!group) {
      const slide = slides.get(id);
      if (slide) items.push(topLevelRow(slide));
      signature.push(id);
      continue;
    }

    const siblings = slidesOf(group.childIds, slides).map((slide, index) => childRow(slide, group, index));
    if (group.isExpanded) {
      items.push(...siblings);
    } else {
      for (const item of siblings)
        hiddenChildren.set(item.key, { item, headerIndex: items.length, siblings });
      items.push(headerRow(group));
    }
    signature.push(`${id}:${group.isExpanded ? 'E' : 'C'}:${group.childIds.length}`);
  }

  const keyToIndex = new Map(items.map((item, index) => [item.key, index]));
  return { items, version: signature.join('|'), keyToIndex, hiddenChildren };
}

function topLevelRow(slide: SlideV3): SlideRow {
  return {
    key: slideKey(slide.id),
    slideId: slide.id,
    isChild: false,
    isGroupHeader: false,
    kind: slide.kind === 'verse' || slide.kind === 'media' ? slide.kind : 'slide',
    originalSlide: slide,
  };
}

function headerRow(group: GroupV3): HeaderRow {
  return {
    key: headerKey(group.id),
    slideId: group.id,
    groupId: group.id,
    isChild: false,
    isGroupHeader: true,
    kind: group.kind === 'SONG' ? 'songTitle' : 'groupChild',
    originalSlide: group,
  };
}

function childRow(slide: SlideV3, group: GroupV3, indexInGroup: number): SlideRow {
  const songKind = isSongTitleSlide(slide) ? 'songTitle' : 'songLyrics';
  return {
    key: childKey(group.id, slide.id),
    slideId: slide.id,
    groupId: group.id,
    isChild: true,
    isGroupHeader: false,
    kind: group.kind === 'SONG' ? songKind : 'groupChild',
    originalSlide: slide,
    indexInGroup,
  };
}

/** The shown row at a key. The children of a collapsed group are not found. */
export function findPresentableByKey(
  key: NavigationKey,
  projection: PresentableProjection,
): Presentable | null {
  const index = projection.keyToIndex.get(key);
  return index === undefined ? null : (projection.items[index] ?? null);
}

/** The row of a slide, built from the records whether or not it is shown. */
export function findPresentableByKeyInAllSlides(
  key: NavigationKey,
  slides: Slides,
  groups: Groups,
): SlideRow | null {
  const address = parseChildKey(key);
  const slide = slides.get(address?.childId ?? parseSlideKey(key) ?? '');
  if (!slide) return null;
  if (!address) return topLevelRow(slide);

  const group = groups.get(address.groupId);
  return group?.childIds.includes(slide.id) ? childRow(slide, group, group.childIds.indexOf(slide.id)) : null;
}

export function isProjectedPosition(key: NavigationKey, projection: PresentableProjection): boolean {
  return projection.keyToIndex.has(key) || projection.hiddenChildren.has(key);
}

export function firstChildRow(groupId: string, { items }: PresentableProjection): Presentable | undefined {
  return items.find((item) => item.isChild && item.groupId === groupId);
}

/** The rows that a group takes up. */
export function groupSpan(
  groupId: string | null,
  { items }: PresentableProjection,
): { first: number; last: number } | null {
  const inGroup = (item: Presentable) => item.groupId === groupId;
  const first = items.findIndex(inGroup);
  return first < 0 ? null : { first, last: items.findLastIndex(inGroup) };
}

/** The gap just before the group that a key belongs to. */
export function groupEntryGapKey(
  key: NavigationKey,
  projection: PresentableProjection,
): NavigationKey | null {
  const span = groupSpan(groupIdOfKey(key), projection);
  if (!span) return null;

  const { items } = projection;
  return makeGapKey(items[span.first - 1]?.key ?? null, items[span.first]?.key ?? null);
}

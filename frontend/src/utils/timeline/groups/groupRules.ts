/*
 * Decides which slides may be grouped, joined to a group, duplicated or edited. For a new group,
 * the slides' child types choose a kind, and that kind's validation settings then accept or refuse
 * the same slides. The other checks read the records directly and mostly turn on song and sermon
 * groups, which are closed to slides from outside.
 */
import type { GroupKind, GroupV3 } from '@shared/timeline/group';
import {
  type Groups,
  isGroup,
  parentOf,
  type Slides,
  slidesOf,
  type TimelineItem,
} from '@shared/timeline/queries';
import type { SlideV3 } from '@shared/timeline/slide';
import { type ChildType, childTypeOfSlideKind, getGroupKindConfig } from './groupKinds';

/**
 * A type without an entry, such as 'PRESET', makes a mixed group even when all slides share it.
 */
const KIND_OF_UNIFORM_GROUP: Partial<Record<ChildType, GroupKind>> = {
  VERSE: 'SCRIPTURE',
  Media: 'MEDIA',
  Songs: 'SONG',
};

function childTypesOf(slides: readonly SlideV3[]): ChildType[] {
  return [...new Set(slides.map((slide) => childTypeOfSlideKind(slide.kind)))];
}

export function groupKindForSlides(slides: readonly SlideV3[]): GroupKind | undefined {
  // Only the first two distinct types matter: none means an empty selection, and a second one
  // means a mixed group.
  const [type, another] = childTypesOf(slides);
  if (!type) return undefined;
  return another ? 'MIXED' : (KIND_OF_UNIFORM_GROUP[type] ?? 'MIXED');
}

/** Song slides never pass: a song group comes only from the song library. */
export function slidesCanFormGroup(slides: readonly SlideV3[]): boolean {
  const kind = groupKindForSlides(slides);
  // A slide that already has a parent cannot be taken into a new group. The minimum of two holds
  // even where the kind's own minChildren is 1.
  if (!kind || slides.length < 2 || slides.some((slide) => slide.parentId)) return false;

  const {
    allowedChildTypes,
    minChildren,
    maxChildren = Infinity,
    allowMixedTypes,
  } = getGroupKindConfig(kind).validation;
  const types = childTypesOf(slides);
  // Two lyric slides choose SONG, but their type 'Songs' is not in its list, so they fail here.
  // With a verse added the kind is MIXED, whose list lacks 'Songs' too.
  return (
    slides.length >= minChildren &&
    slides.length <= maxChildren &&
    (allowMixedTypes || types.length === 1) &&
    types.every((type) => allowedChildTypes.includes(type))
  );
}

export function canGroupItems(ids: readonly string[], slides: Slides, groups: Groups): boolean {
  // A group's id is refused outright, since groups do not nest through this path.
  return !ids.some((id) => groups.has(id)) && slidesCanFormGroup(slidesOf(ids, slides));
}

/** Whether a slide from outside may join a group. */
export function groupAcceptsSlideKind(
  groupKind: GroupKind | undefined,
  slideKind: string | undefined,
): boolean {
  if (groupKind === 'SCRIPTURE') return slideKind === 'verse';
  // A group of unknown kind, or undefined, accepts the slide.
  return groupKind !== 'SONG' && groupKind !== 'SERMON';
}

export function canDuplicateItem(id: string, slides: Slides, groups: Groups): boolean {
  const slide = slides.get(id);
  // An id found in neither map cannot be duplicated.
  if (!slide) return groups.has(id);
  if (!slide.parentId) return true;

  const parent = parentOf(slide, groups);
  // A child whose parent cannot be found is refused, not treated as a loose slide.
  return parent !== undefined && parent.kind !== 'SONG' && parent.kind !== 'SERMON';
}

export function isNonEmptyGroup(item: TimelineItem | undefined): item is GroupV3 {
  return item !== undefined && isGroup(item) && item.childIds.length > 0;
}

/** Whether the slide editor may change a slide's words. Verses, songs and media have editors of their own. */
export function isEditableDeckSlide(slide: SlideV3, group?: GroupV3): boolean {
  const isAuthored = slide.kind === 'slide' || slide.kind === 'plain-text' || slide.kind === 'passage';
  // A child slide is editable only in an unlocked sermon group. If the caller leaves out the
  // group, a slide with a parent counts as not editable.
  return isAuthored && !group?.isLocked && (!slide.parentId || group?.kind === 'SERMON');
}

/*
 * Creates group records and the expansion fields that have to agree with each other. A new group
 * starts collapsed, and fields given by the caller replace these defaults.
 */
import type { GroupKind, GroupV3 } from '@shared/timeline/group';
import { withoutUndefined } from '@shared/utils/withoutUndefined';

export type GroupAnimationState = Pick<GroupV3, 'isExpanded' | 'renderChildren' | 'animationPhase'>;

export function restingState(isExpanded: boolean): GroupAnimationState {
  return { isExpanded, renderChildren: isExpanded, animationPhase: isExpanded ? 'expanded' : 'collapsed' };
}

/** A collapsed group. One without a design of its own carries its kind as its preset id. */
export function newGroup(kind: GroupKind, title: string, fields: Partial<GroupV3> = {}): GroupV3 {
  // The slide count follows from the children unless the caller gives totalSlides, as
  // createMediaGroup does while its child list is still empty.
  const childIds = fields.childIds ?? [];
  return {
    id: crypto.randomUUID(),
    type: 'GROUP',
    kind,
    title,
    childIds,
    totalSlides: childIds.length,
    ...restingState(false),
    ...withoutUndefined(fields),
    presetId: fields.presetId || kind,
  };
}

/**
 * Reverses the convention of newGroup: a preset id equal to the kind means that the group has no
 * design of its own.
 */
export function ownPresetIdOf({ presetId, kind }: GroupV3): string | undefined {
  return presetId === kind ? undefined : presetId;
}

export function createMediaGroup(title: string, totalSlides: number): GroupV3 {
  return newGroup('MEDIA', title, { totalSlides });
}

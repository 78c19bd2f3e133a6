/*
 * Assembles the timeline part of the main store: its data fields, the actions that change them and
 * a few lookups. One context, made from the store's set and get, is handed to the action creators,
 * so they read and write the same timeline. The lookups go through that context too and read it
 * anew at each call, so they see the newest slides, groups and order.
 */
import type { GroupV3 } from '@shared/timeline/group';
import { getGroupChildren } from '@shared/timeline/queries';
import type { SlideV3 } from '@shared/timeline/slide';
import { emptyTimeline } from '@shared/timeline/timeline';
import { registerSliceReset } from '../sliceResets';
import type { GetState, SetState } from '../unifiedState';
import { type ArrangeActions, createArrangeActions } from './actions/arrangeActions';
import { createDragActions, type DragActions } from './actions/dragActions';
import { createGroupMembershipActions, type GroupMembershipActions } from './actions/groupMembershipActions';
import { createGroupStateActions, type GroupStateActions } from './actions/groupStateActions';
import { createInsertActions, type InsertActions } from './actions/insertActions';
import { createLibraryGroupActions, type LibraryGroupActions } from './actions/libraryGroupActions';
import { createPersistenceActions, type PersistenceActions } from './actions/persistenceActions';
import { createPresetChangeActions, type PresetChangeActions } from './actions/presetChangeActions';
import { createUpdateActions, type UpdateActions } from './actions/updateActions';
import { createTimelineContext, type TimelineFields } from './timelineContext';

/** The working service. Every change replaces the containers it touches: saving watches their identity. */
export interface TimelineSlice
  extends TimelineFields,
    InsertActions,
    UpdateActions,
    ArrangeActions,
    GroupMembershipActions,
    GroupStateActions,
    LibraryGroupActions,
    PresetChangeActions,
    DragActions,
    PersistenceActions {
  getGroupChildren(groupId: string): SlideV3[];
  getSlideV3(id: string): SlideV3 | undefined;
  getGroupV3(id: string): GroupV3 | undefined;
  getTimelineOrderV3(): readonly string[];
}

/**
 * Builds new containers at each call, so a reset does not bring back a Set that was in use before
 * it. The type leaves out _version, which createTimelineSlice sets to 0 itself.
 */
function initialFields(): Omit<TimelineFields, '_version'> {
  return {
    ...emptyTimeline(),
    initialized: false,
    isHydrating: false,
    rehydration: { pending: [], failed: [] },
    newlyCreatedGroupIds: new Set(),
  };
}

export function createTimelineSlice(set: SetState, get: GetState): TimelineSlice {
  const context = createTimelineContext(set, get);
  const { current, patch } = context;
  // The reset patches the data fields only, so the actions stay in place.
  registerSliceReset(() => patch(initialFields()));

  return {
    ...initialFields(),
    _version: 0,

    ...createInsertActions(context),
    ...createUpdateActions(context),
    ...createArrangeActions(context),
    ...createGroupMembershipActions(context),
    ...createGroupStateActions(context),
    ...createLibraryGroupActions(context),
    ...createPresetChangeActions(context),
    ...createDragActions(context),
    ...createPersistenceActions(context),

    // The inner call reaches the imported function, not this property, since an object's keys are
    // not in scope inside its arrow functions.
    getGroupChildren: (groupId) => getGroupChildren(groupId, current().groups, current().slides),
    // An unknown id gives undefined, so callers have to allow for a slide that has gone.
    getSlideV3: (id) => current().slides.get(id),
    getGroupV3: (id) => current().groups.get(id),
    getTimelineOrderV3: () => current().timelineOrder,
  };
}

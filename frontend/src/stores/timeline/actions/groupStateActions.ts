/*
 * Edits the group records of the timeline: their open or closed state, title, linked song, font
 * calculation and loop settings. Field edits go through `edit`, which looks the group up, lays the
 * callback's fields over it and commits. Opening or closing a single group goes through
 * `setGroupAnimationState` and `patch` instead. In both cases `withGroup` builds a new `groups`
 * map around the changed record, so the state in place is left as it was.
 */
import type { GroupLoopSettings, GroupV3 } from '@shared/timeline/group';
import { slidesOf } from '@shared/timeline/queries';
import { withoutUndefined } from '@shared/utils/withoutUndefined';
import { loadSlidePreset } from '@/stores/presets/loadSlidePreset';
import { type GroupAnimationState, restingState } from '@/utils/timeline/groups/groupRecords';
import { log, type TimelineContext } from '../timelineContext';

const SONG_FONT_SIZE = 60;
const LOOP_OFF: GroupLoopSettings = { enabled: false, durationMs: 5_000 };

/** Opening and closing a group is saved, but is no undo step: stepping through the service does it. */
export interface GroupStateActions {
  setGroupExpanded(groupId: string, expanded: boolean): void;
  expandGroup(groupId: string): void;
  collapseGroup(groupId: string): void;
  collapseAllGroups(keepGroupId?: string): void;
  setGroupAnimationState(
    groupId: string,
    state: GroupAnimationState,
  ): { success: true } | { success: false; error: string };
  renameGroup(groupId: string, title: string): void;
  /** Links a song group to another library song. */
  repointSongGroup(groupId: string, songId: string): void;
  preloadGroupPresets(groupId: string): Promise<void>;
  calculateAndStoreSongFontSize(groupId: string): void;
  invalidateSongFontCache(groupId: string): void;
  updateGroupLoopSettings(groupId: string, settings: Partial<GroupLoopSettings>): void;
  getGroupLoopSettings(groupId: string): GroupLoopSettings | undefined;
}

export function createGroupStateActions({
  current,
  patch,
  commit,
  findGroup,
}: TimelineContext): GroupStateActions {
  // Copies the map before setting the group, so that readers holding the old map see no change.
  // Members that are `undefined` leave the record here, which is how an edit removes a field.
  const withGroup = (group: GroupV3) => ({
    groups: new Map(current().groups).set(group.id, withoutUndefined(group)),
  });

  // `change` gets the stored group and returns just the fields to replace; the others are kept.
  // When `findGroup` has no group for the id, nothing is committed.
  function edit(groupId: string, action: string, change: (group: GroupV3) => Partial<GroupV3>): void {
    const group = findGroup(groupId, action);
    if (group) commit(withGroup({ ...group, ...change(group) }));
  }

  const setGroupAnimationState: GroupStateActions['setGroupAnimationState'] = (groupId, state) => {
    const group = current().groups.get(groupId);
    if (!group) return { success: false, error: `Group ${groupId} not found` };

    patch(withGroup({ ...group, ...state }));
    return { success: true };
  };

  // `void` drops the result, so expanding or collapsing an unknown group ends without an error to
  // the caller.
  const setGroupExpanded = (groupId: string, expanded: boolean) =>
    void setGroupAnimationState(groupId, restingState(expanded));

  return {
    setGroupAnimationState,
    setGroupExpanded,
    expandGroup: (groupId) => setGroupExpanded(groupId, true),
    collapseGroup: (groupId) => setGroupExpanded(groupId, false),

    collapseAllGroups(keepGroupId) {
      const groups = new Map(current().groups);
      // Setting a key that the map already holds neither adds nor moves an entry, so writing
      // during the loop is sound. With A and B open and `keepGroupId` A, B alone gets a new
      // record; without an argument both close.
      for (const [id, group] of groups) {
        if (group.isExpanded && id !== keepGroupId) groups.set(id, { ...group, ...restingState(false) });
      }
      commit({ groups });
    },

    renameGroup(groupId, given) {
      const title = given.trim();
      const group = current().groups.get(groupId);
      // The new title is compared with the effective one, where an empty custom title counts as
      // none. With title "A" and custom title "B", renaming to "B" does nothing, while renaming to
      // "A" sets both to "A". For an unknown id the comparison differs too, so `edit` is the one
      // to deal with the missing group.
      if (!title) log.warn('renameGroup: an empty title is ignored');
      else if (title !== (group?.customTitle || group?.title)) {
        // An earlier custom title would win over the new one, on screen and on disk.
        edit(groupId, 'renameGroup', ({ customTitle }) => ({ title, customTitle: customTitle && title }));
      }
    },

    repointSongGroup: (groupId, songId) =>
      edit(groupId, 'repointSongGroup', ({ songMetadata }) => ({
        songMetadata: { ...songMetadata, songId },
      })),

    async preloadGroupPresets(groupId) {
      const group = findGroup(groupId, 'preloadGroupPresets');
      if (!group) return;

      // Media slides are left out before any preset is requested. The rest load in parallel, and
      // one rejected load rejects the whole call.
      const designed = slidesOf(group.childIds, current().slides).filter((child) => child.kind !== 'media');
      await Promise.all(designed.map((child) => loadSlidePreset(child, child.id)));
    },

    calculateAndStoreSongFontSize: (groupId) =>
      edit(groupId, 'calculateAndStoreSongFontSize', ({ presetId }) => ({
        fontCalculation: {
          maxFontSize: SONG_FONT_SIZE,
          calculatedSize: SONG_FONT_SIZE,
          calculatedAt: Date.now(),
          presetId,
        },
      })),

    // The `undefined` is taken out by `withGroup`, so the group ends up without the field.
    invalidateSongFontCache: (groupId) =>
      edit(groupId, 'invalidateSongFontCache', () => ({ fontCalculation: undefined })),

    // Later spreads win: the defaults, then what the group has, then what was given. A group
    // without settings that gets `{ enabled: true }` ends with `enabled: true` and `durationMs:
    // 5_000`.
    updateGroupLoopSettings: (groupId, settings) =>
      edit(groupId, 'updateGroupLoopSettings', ({ loopSettings }) => ({
        loopSettings: { ...LOOP_OFF, ...loopSettings, ...settings },
      })),

    // Answers `undefined` both for an unknown group and for one without loop settings; the
    // defaults are not filled in here.
    getGroupLoopSettings: (groupId) => current().groups.get(groupId)?.loopSettings,
  };
}

/*
 * Builds song and sermon groups from library content, and exchanges the version of a song group
 * that is already in the timeline. New groups are handed to `insertGroupWithChildren`, which gives
 * out the ids and may refuse them. Opening and closing run through `setSongExpanded`, which
 * accepts song groups alone. `swapSongVersion` writes to a draft itself, because the group must
 * keep its id and place while its children change.
 */
import { songVersionsOf } from '@shared/song/versions';
import type { SlideV3 } from '@shared/timeline/slide';
import { withoutUndefined } from '@shared/utils/withoutUndefined';
import { librarySongOf } from '@/stores/library/librarySongOf';
import { SlideLibraryClient } from '@/stores/library/SlideLibraryClient';
import { SongLibraryClient } from '@/stores/library/SongLibraryClient';
import { presetIdToStore } from '@/stores/presets/effectivePreset';
import { draftRecords, putGroup, putSlides } from '@/utils/timeline/edits';
import { newGroup, restingState } from '@/utils/timeline/groups/groupRecords';
import { buildSongGroup, buildSongVersion, completeFromLibrary, type SongInput } from '../buildSongGroup';
import { mergeWithCachedPreset } from '../presetMerge';
import { log, type TimelineContext } from '../timelineContext';

interface SermonGroupRequest {
  /** The library deck that the slides came from. */
  groupId?: string;
  title: string;
  /**
   * Optional; when it is missing, the group is built without a preset id of its own.
   */
  presetId?: string;
  children: readonly SlideV3[];
}

/** The creators answer the new group's id, or nothing when the timeline refused it. */
export interface LibraryGroupActions {
  createSongGroup(song: SongInput, index: number): Promise<string | undefined>;
  createSermonGroup(request: SermonGroupRequest, index: number): Promise<string | undefined>;
  expandSongGroup(groupId: string): void;
  collapseSongGroup(groupId: string): void;
  toggleSongGroup(groupId: string): void;
  /** Replaces a song group's slides with another version's, and keeps the operator's place. */
  swapSongVersion(groupId: string, versionId: string): Promise<'swapped' | 'refused'>;
}

export function createLibraryGroupActions({ get, current, commit }: TimelineContext): LibraryGroupActions {
  // Leaving `expanded` out toggles the group. The `??` matters here: an explicit `false` must
  // collapse the group and not count as missing.
  function setSongExpanded(action: string, groupId: string, expanded?: boolean): void {
    const group = current().groups.get(groupId);
    if (group?.kind === 'SONG') get().timeline.setGroupExpanded(groupId, expanded ?? !group.isExpanded);
    else log.warn(`${action}: group not found or not a SONG group`, groupId);
  }

  return {
    async createSongGroup(input, index) {
      const stored = SongLibraryClient.getSong(input.id ?? '');
      // A song that the library does not hold is still built, from the input alone.
      const { group, children } = await buildSongGroup(stored ? completeFromLibrary(input, stored) : input);
      return get().timeline.insertGroupWithChildren(group, children, index);
    },

    async createSermonGroup({ groupId, title, presetId, children }, index) {
      // The link to the deck is kept on the group as `sourceDeckId`. `changeTimelinePreset` reads
      // it later to carry a new design over to that deck.
      const sourceDeckId = groupId ? SlideLibraryClient.sharedIdOf(groupId) : undefined;
      const group = newGroup('SERMON', title, {
        presetId: presetId && presetIdToStore('slide', presetId),
        sourceDeckId,
      });
      return get().timeline.insertGroupWithChildren(group, children, index);
    },

    expandSongGroup: (groupId) => setSongExpanded('expandSongGroup', groupId, true),
    collapseSongGroup: (groupId) => setSongExpanded('collapseSongGroup', groupId, false),
    toggleSongGroup: (groupId) => setSongExpanded('toggleSongGroup', groupId),

    async swapSongVersion(groupId, versionId) {
      // This snapshot is taken before the wait, and its child list is what the group is compared
      // with afterwards.
      const before = current().groups.get(groupId);
      if (before?.kind !== 'SONG' || !before.songMetadata?.songId)
        return refuseSwap('group not found or not a linked SONG group');

      const song = librarySongOf(before);
      if (!song) return refuseSwap('the library song no longer exists');
      // The version id is checked against the song before any building starts, so a wrong id costs
      // no load and leaves the group alone.
      if (!songVersionsOf(song).some(({ id }) => id === versionId)) return refuseSwap('unknown version id');

      const built = await buildSongVersion(before, song, versionId);
      // The group is read again because the timeline may have moved on during the wait. The child
      // lists are compared by reference, so a list that was rebuilt refuses the swap even if it
      // holds the same ids. Other fields may have changed meanwhile, which is why the title, open
      // state and loop settings below come from `old` and not from `before`.
      const old = current().groups.get(groupId);
      if (!old || old.childIds !== before.childIds)
        return refuseSwap('the group changed while the version was loading');

      const draft = draftRecords(current());
      // The former children are deleted in the same draft that receives the new ones, so they do
      // not stay behind as slides without a group.
      for (const id of old.childIds) draft.slides.delete(id);
      putSlides(draft, built.children.map(mergeWithCachedPreset));
      // The kept fields follow the spread of `built.group` and so win over it. Because `id` stays
      // `groupId`, the entry in the timeline order still points to this group and needs no
      // rewrite.
      putGroup(
        draft,
        withoutUndefined({
          ...built.group,
          ...restingState(old.isExpanded),
          id: groupId,
          customTitle: old.customTitle,
          // The overrides name children that are gone.
          loopSettings:
            old.loopSettings && withoutUndefined({ ...old.loopSettings, childOverrides: undefined }),
        }),
      );
      // One commit covers the removed slides, the new slides and the group, so the swap is undone
      // as a whole.
      commit(draft);

      return 'swapped';
    },
  };
}

/**
 * Logs the reason and returns the literal, so that each guard in `swapSongVersion` can refuse in
 * one statement.
 */
function refuseSwap(reason: string): 'refused' {
  log.warn(`swapSongVersion: ${reason}`);
  return 'refused';
}

/*
 * Builds the menu for the selected timeline items and hands the chosen action to a service, a
 * modal or the grid's renaming. The ids are taken once and the actions work on that list, so a
 * later change of selection doesn't alter them. A lone item first gets entries of its own; those
 * for any number of items follow. A condition that fails leaves a falsy value in the list instead
 * of an entry.
 */
import {
  Copy,
  Group,
  KeyboardMusic,
  ListMusic,
  Palette,
  Pencil,
  Repeat,
  TextCursorInput,
  Trash2,
  Ungroup,
} from 'lucide-react';
import { useState } from 'react';
import { ContextMenu, type MenuEntry } from '@/components/ui';
import { removeTimelineItemsWithUndo } from '@/services/timeline/removeWithUndo';
import {
  firstEditableSlideOf,
  setSlideVideoLoop,
  versionedSongOf,
} from '@/services/timeline/view/cardActions';
import {
  duplicateSelectedItems,
  groupSelectedItems,
  ungroupableAmong,
  ungroupSelectedItems,
} from '@/services/timeline/view/selectionActions';
import { videoSlideLoops } from '@/stores/playback/liveVideoLoops';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { isMacPlatform } from '@/utils/platform';
import { isGroupTitleEditable } from '@/utils/timeline/groups/groupKinds';
import { canDuplicateItem, canGroupItems, isEditableDeckSlide } from '@/utils/timeline/groups/groupRules';
import type { Point } from '@/utils/timeline/layout/timelineLayout';
import { resolvePresetChangeTarget } from '@/utils/timeline/presetChangeTarget';

/**
 * Used for the labels alone; the keys themselves are not bound here.
 */
const MOD = isMacPlatform ? '⌘' : 'Ctrl+';
const MOD_SHIFT = isMacPlatform ? '⇧⌘' : 'Ctrl+Shift+';

/** What can be done to one slide or group alone. */
function entriesForOne(id: string): MenuEntry[] {
  const { timeline, modals, gridView, settings } = useUnifiedStore.getState();
  const slide = timeline.slides.get(id);
  // A slide leads to its parent group, a group id to the group itself. So for a slide inside a
  // song, group is the song while group.id differs from id, which the entries below use to keep
  // group-only actions off slides.
  const group = timeline.groups.get(slide?.parentId ?? id);
  // Looked up only when the id is no slide, so “Edit” and “Edit slides” never appear together.
  const firstEditable = !slide && group && firstEditableSlideOf(group);

  return [
    slide &&
      isEditableDeckSlide(slide, group) && {
        label: 'Edit',
        icon: Pencil,
        onSelect: () => modals.openSlideEditor({ kind: 'timeline', slideId: id, openSlide: true }),
      },
    firstEditable && {
      label: 'Edit slides',
      icon: Pencil,
      onSelect: () => modals.openSlideEditor({ kind: 'timeline', slideId: firstEditable.id }),
    },
    group?.id === id &&
      isGroupTitleEditable(group.kind) && {
        label: 'Rename',
        icon: TextCursorInput,
        onSelect: () => gridView.startItemRename(id),
      },
    group &&
      versionedSongOf(group) && {
        label: 'Song version…',
        icon: ListMusic,
        // Takes the group's id, because this entry also shows on a slide within the song.
        onSelect: () => modals.openSongVersionPicker(group.id),
      },
    group?.id === id &&
      group.kind === 'SONG' &&
      settings.midi.enabled && {
        label: 'MIDI for this song…',
        icon: KeyboardMusic,
        dataTour: 'timeline.song-midi',
        onSelect: () => modals.openSongMidi(id),
      },
    slide?.mediaType === 'video' && {
      label: 'Loop video',
      icon: Repeat,
      checked: videoSlideLoops(slide),
      // Sets the opposite of what the tick shows.
      onSelect: () => setSlideVideoLoop(slide, !videoSlideLoops(slide)),
    },
  ];
}

/** The actions of what was selected when it opened. It is mounted only while it is open. */
export function TimelineContextMenu({ position, onClose }: { position: Point; onClose(): void }) {
  // The function itself is passed, so React calls it once at mounting and keeps its result.
  const [ids] = useState(useUnifiedStore.getState().selection.getSelectedIds);
  const { timeline, modals } = useUnifiedStore.getState();
  const { slides, groups } = timeline;
  // Undefined for two or more items, which also turns “Remove” into, say, “Remove 3 items”.
  const [onlyId] = ids.length === 1 ? ids : [];

  const items: MenuEntry[] = [
    ...(onlyId ? entriesForOne(onlyId) : []),
    resolvePresetChangeTarget(ids, slides, groups).kind && {
      label: 'Change preset…',
      icon: Palette,
      // The picker opens at the point where the menu stood.
      onSelect: () => modals.openPresetPicker({ itemIds: ids, anchor: position }),
    },
    { type: 'separator' },
    canGroupItems(ids, slides, groups) && {
      label: 'Group',
      icon: Group,
      trailing: `${MOD}G`,
      onSelect: () => groupSelectedItems(ids),
    },
    ungroupableAmong(ids, groups).length > 0 && {
      label: 'Ungroup',
      icon: Ungroup,
      trailing: `${MOD_SHIFT}G`,
      onSelect: () => ungroupSelectedItems(ids),
    },
    ids.some((id) => canDuplicateItem(id, slides, groups)) && {
      label: 'Duplicate',
      icon: Copy,
      trailing: `${MOD}D`,
      onSelect: () => duplicateSelectedItems(ids),
    },
    { type: 'separator' },
    {
      label: onlyId ? 'Remove' : `Remove ${ids.length} items`,
      icon: Trash2,
      danger: true,
      onSelect: () => removeTimelineItemsWithUndo(ids),
    },
  ];

  return <ContextMenu ariaLabel="Service item" position={position} items={items} onClose={onClose} />;
}

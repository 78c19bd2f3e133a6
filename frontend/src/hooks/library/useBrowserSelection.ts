/*
 * Keeps the picked ids and the range anchor of one tab, and serves both card clicks and the shared
 * editing keys from them. Each render narrows the picks to the items now listed, so the selected
 * ids follow the list's order and a deletion gets only ids that are on it.
 */
import type { LibraryKind } from '@shared/trash/trashTypes';
import { useEffect, useEffectEvent, useMemo, useState } from 'react';
import { takePlaceKeys } from '@/services/commands/placeInHand';
import { deleteFromLibrary } from '@/services/library/libraryDeleteService';
import { LOCAL_LISTS } from '@/services/library/libraryKinds';
import { notifyWarning } from '@/stores/notifications/notify';
import { createRendererLogger } from '@/utils/logger';

const log = createRendererLogger('LibrarySelection');

interface Picks {
  ids: ReadonlySet<string>;
  /** Where a Shift range starts. */
  anchorId?: string;
}

const NOTHING: Picks = { ids: new Set() };

/**
 * A plain click toggles one card and makes it the anchor. So does a range click when there is no
 * anchor or it is no longer listed.
 */
function afterClick(picks: Picks, listed: readonly string[], id: string, isRange: boolean): Picks {
  const ends = [listed.indexOf(picks.anchorId ?? ''), listed.indexOf(id)];
  if (!isRange || ends.includes(-1))
    return { ids: picks.ids.symmetricDifference(new Set([id])), anchorId: id };

  // The anchor stays where it is and a range only adds. In a list of 1 to 7 with anchor 3, a click
  // on 5 slices from index 2 up to, not including, 5.
  return { ...picks, ids: picks.ids.union(new Set(listed.slice(Math.min(...ends), Math.max(...ends) + 1))) };
}

export type BrowserSelection = ReturnType<typeof useBrowserSelection>;

/** The selected cards of a tab, with Select All, Escape and Delete. What leaves the list leaves the selection. */
export function useBrowserSelection(kind: LibraryKind, items: ReadonlyArray<{ id: string }>) {
  const [picks, setPicks] = useState(NOTHING);
  const [isDeleting, setDeleting] = useState(false);

  const listed = useMemo(() => items.map(({ id }) => id), [items]);
  const selectedIds = useMemo(() => listed.filter((id) => picks.ids.has(id)), [listed, picks]);
  // Setting state while rendering makes React start over before it draws the cards. The sizes then
  // match, which ends the repetition.
  if (selectedIds.length < picks.ids.size) setPicks({ ...picks, ids: new Set(selectedIds) });

  const clear = () => setPicks(NOTHING);

  async function deleteSelected(): Promise<void> {
    if (isDeleting || selectedIds.length === 0) return;

    try {
      setDeleting(true);
      await deleteFromLibrary(kind, selectedIds);
    } catch (error) {
      log.error(`Bulk ${kind} delete failed:`, error);
      notifyWarning('Delete failed', `Some ${LOCAL_LISTS[kind].noun}s could not be deleted.`);
    } finally {
      setDeleting(false);
    }
  }

  // The keys are registered once, on mount. Effect events let them act on the latest list and
  // selection.
  const selectAll = useEffectEvent(() => setPicks((current) => ({ ...current, ids: new Set(listed) })));
  const remove = useEffectEvent(() => void deleteSelected());
  useEffect(() => {
    return takePlaceKeys('browser', {
      selectAll: () => selectAll(),
      remove: () => remove(),
      deselect: () => setPicks(NOTHING),
    });
  }, []);

  return {
    selectedIds,
    isDeleting,
    clear,
    deleteSelected,
    /** What an action on this card applies to: the whole selection when the card is in it. */
    targetsOf: (id: string) => (picks.ids.has(id) ? selectedIds : [id]),
    cardProps: (id: string) => ({
      checked: picks.ids.has(id),
      // The updater form lets clicks that arrive before the next render build on each other.
      onSelectClick: (isRange: boolean) => setPicks((current) => afterClick(current, listed, id, isRange)),
    }),
  };
}

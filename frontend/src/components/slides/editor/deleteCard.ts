/*
 * Asks for confirmation and then runs the delete through the editing object, where it can be
 * undone.
 */
import type { DeckEditing } from '@/services/slides/editor/DeckEditing';
import { notify } from '@/stores/notifications/notify';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { UNDO_SHORTCUT } from '@/utils/undoKeys';

/** Asks first. Nothing is deleted when the editor has closed in the meantime. */
export async function confirmAndDeleteCard(editing: DeckEditing, key: string, number: number): Promise<void> {
  const isConfirmed = await notify.confirm({
    title: `Delete slide ${number}?`,
    message: `You can undo this with ${UNDO_SHORTCUT}.`,
    confirmLabel: 'Delete',
    danger: true,
  });

  // The store is read after the wait, since a value taken before the question could be out of date
  // by now.
  const isStillOpen = useUnifiedStore.getState().modals.slideEditorTarget !== null;
  if (isConfirmed && isStillOpen) await editing.runOp({ type: 'delete', key });
}

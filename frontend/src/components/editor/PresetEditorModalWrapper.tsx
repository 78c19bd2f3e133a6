/*
 * Ties one document to the life of this component: mounting opens a preset or a draft, and the
 * cleanup closes it. The back button goes through the unsaved changes guard, which may ask in the
 * dialog, while saving and closing goes through saveAndClose.
 */
import { useEffectEvent, useLayoutEffect } from 'react';
import { ConfirmDialog } from '@/components/ui';
import { useUnsavedChangesGuard } from '@/hooks/editor/useUnsavedChangesGuard';
import { closeDocument, hasUnsavedChanges, openDraft, openPreset } from '@/services/editor/editorDocument';
import { awaitThumbnail, saveDocument } from '@/services/editor/saveDocument';
import { useEditorStore } from '@/stores/editor/editorStore';
import type { EditorSubject } from '@/stores/presetManager/presetManagerModal';
import { DOMPresetEditor } from './DOMPresetEditor';
import { PresetUsageBadge } from './PresetUsageBadge';

export interface PresetEditorProps {
  subject: EditorSubject;
  onClose(): void;
}

/** The entry of the editor's code, which loads when it is first needed: one opening, from load to close. */
export function PresetEditorModalWrapper({ subject, onClose }: PresetEditorProps) {
  const guard = useUnsavedChangesGuard(onClose);
  // Lets the effect call the latest onClose without depending on it. As a dependency, a new
  // callback from the parent would close the document and open it again in the middle of editing.
  const onLoadFailed = useEffectEvent(onClose);

  useLayoutEffect(() => {
    if ('presetId' in subject) void openPreset(subject.presetId).then((isOpen) => isOpen || onLoadFailed());
    else openDraft(subject.category, subject.nodes);

    return closeDocument;
  }, [subject]);

  async function saveAndClose() {
    // Remembered before the first wait, to tell afterwards whether this document is still the open
    // one.
    const { opening } = useEditorStore.getState();
    if (!(await saveDocument())) return;

    // The manager then opens on the new picture.
    await awaitThumbnail();
    // Another document may have been opened during the waits, and this save must not close it.
    if (useEditorStore.getState().opening !== opening) return;

    // Edits made while waiting get a save of their own. The rounds end when nothing is unsaved or
    // a save fails, which keeps the editor open.
    if (hasUnsavedChanges()) await saveAndClose();
    else onClose();
  }

  return (
    <>
      <DOMPresetEditor
        onBack={guard.requestClose}
        onSaveAndClose={saveAndClose}
        headerAccessory={<PresetUsageBadge />}
      />
      <ConfirmDialog
        isOpen={guard.isAsking}
        layer="high"
        isDestructive
        title="Discard your changes?"
        message="Your edits to this preset haven't been saved. Closing now will lose them."
        confirmLabel="Discard changes"
        cancelLabel="Keep editing"
        onConfirm={() => guard.answer(true)}
        onCancel={() => guard.answer(false)}
      />
    </>
  );
}

import { useEffectEvent, useLayoutEffect } from 'react';
import { ConfirmDialog } from '@/components/ui';
import { useUnsavedChangesGuard } from '@/hooks/editor/useUnsavedChangesGuard';
import {
  closeDocument,
  hasUnsavedChanges,
  openDraft,
  openPreset,
  saveDocument,
} from '@/services/editor/editorDocument';
import type { EditorSubject } from '@/stores/presetManager/presetManagerModal';
import { DOMPresetEditor } from './DOMPresetEditor';

export interface PresetEditorProps {
  subject: EditorSubject;
  onClose(): void;
}

/** The entry of the editor's code, which loads when it is first needed: one opening, from load to close. */
export function PresetEditorModalWrapper({ subject, onClose }: PresetEditorProps) {
  const guard = useUnsavedChangesGuard(onClose);
  const onLoadFailed = useEffectEvent(onClose);

  useLayoutEffect(() => {
    if ('presetId' in subject) void openPreset(subject.presetId).then((isOpen) => isOpen || onLoadFailed());
    else openDraft(subject.category, subject.nodes);

    return closeDocument;
  }, [subject]);

  async function saveAndClose() {
    if (!(await saveDocument())) return;

    if (hasUnsavedChanges()) await saveAndClose();
    else onClose();
  }

  return (
    <>
      <DOMPresetEditor onBack={guard.requestClose} onSaveAndClose={saveAndClose} />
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

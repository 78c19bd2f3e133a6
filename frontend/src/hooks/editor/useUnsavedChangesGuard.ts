import { useEffect, useEffectEvent, useState } from 'react';
import { hasUnsavedChanges } from '@/services/editor/editorDocument';
import { useAdjustStore } from '@/stores/editor/adjustStore';
import { selectIsDirty } from '@/stores/editor/editorSelectors';
import { useEditorStore } from '@/stores/editor/editorStore';

const NOTHING_ASKED = { close: false, quit: false };

/** Asks before closing the editor, or quitting the program, throws unsaved changes away. */
export function useUnsavedChangesGuard(onClose: () => void) {
  // What is being typed or adjusted is not in the design yet.
  const isAdjusting = useAdjustStore((state) => state.session !== null);
  const mayLoseWork =
    useEditorStore((state) => selectIsDirty(state) || state.editingNodeId !== null) || isAdjusting;
  const [asked, setAsked] = useState(NOTHING_ASKED);

  useEffect(() => {
    window.appAPI.notifyPresetEditorDirty(mayLoseWork);
    return () => window.appAPI.notifyPresetEditorDirty(false);
  }, [mayLoseWork]);

  const onQuitCheck = useEffectEvent(() => {
    if (hasUnsavedChanges()) setAsked({ ...asked, quit: true });
    else window.appAPI.respondQuitEditorGuard(true);
  });
  useEffect(() => window.appAPI.onQuitEditorGuardCheck(() => onQuitCheck()), []);

  return {
    isAsking: asked.close || asked.quit,
    requestClose() {
      if (hasUnsavedChanges()) setAsked({ ...asked, close: true });
      else onClose();
    },
    answer(discards: boolean) {
      setAsked(NOTHING_ASKED);
      if (asked.quit) window.appAPI.respondQuitEditorGuard(discards);
      if (asked.close && discards) onClose();
    },
  };
}

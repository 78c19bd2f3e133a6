/*
 * Gives the normalized editor preferences, compared field by field so that an equal result causes
 * no new render.
 */
import { type EditorPreferences, normalizeEditorPreferences } from '@shared/presets/editorPreferences';
import { useShallow } from 'zustand/shallow';
import { useUnifiedStore } from '@/stores/unifiedStore';

export function useEditorPreferences(): EditorPreferences {
  return useUnifiedStore(useShallow((state) => normalizeEditorPreferences(state.settings.editorPreferences)));
}

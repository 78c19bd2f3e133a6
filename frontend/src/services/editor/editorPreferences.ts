import {
  type EditorPreferences,
  editorPreferencesEqual,
  normalizeEditorPreferences,
} from '@shared/presets/editorPreferences';
import { saveEditorPreferencesToAccount } from '@/services/account/account';
import { useUnifiedStore } from '@/stores/unifiedStore';

export function editorPreferences(): EditorPreferences {
  return normalizeEditorPreferences(useUnifiedStore.getState().settings.editorPreferences);
}

export function changeEditorPreferences(changes: Partial<EditorPreferences>): void {
  const current = editorPreferences();
  const changed = normalizeEditorPreferences({ ...current, ...changes });

  if (editorPreferencesEqual(current, changed)) return;

  useUnifiedStore.getState().settings.setEditorPreferences(changed);
  saveEditorPreferencesToAccount(changed);
}

export function toggleEditorPreference(name: Exclude<keyof EditorPreferences, 'toolbarPosition'>): void {
  changeEditorPreferences({ [name]: !editorPreferences()[name] });
}

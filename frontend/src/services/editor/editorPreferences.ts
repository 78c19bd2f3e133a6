/*
 * Reads and changes the editor preferences kept in the settings of the unified store. A change is
 * merged with the present values, normalized, and dropped if nothing differs. What remains goes to
 * the store at once and, for a signed-in user, to a scheduled save in the account.
 */
import {
  type EditorPreferences,
  editorPreferencesEqual,
  normalizeEditorPreferences,
} from '@shared/presets/editorPreferences';
import { scheduleEditorPreferencesSave } from '@/services/account/editorPreferencesSync';
import { useAccountStore } from '@/stores/account/accountStore';
import { useUnifiedStore } from '@/stores/unifiedStore';

export function editorPreferences(): EditorPreferences {
  return normalizeEditorPreferences(useUnifiedStore.getState().settings.editorPreferences);
}

export function changeEditorPreferences(changes: Partial<EditorPreferences>): void {
  const current = editorPreferences();
  const changed = normalizeEditorPreferences({ ...current, ...changes });

  // Compared after normalizing, so a value that is normalized back to the present one causes
  // neither a store update nor a save.
  if (editorPreferencesEqual(current, changed)) return;

  useUnifiedStore.getState().settings.setEditorPreferences(changed);
  const { firebaseUser } = useAccountStore.getState();
  if (firebaseUser) scheduleEditorPreferencesSave(firebaseUser.uid, changed);
}

/**
 * The toolbar position is left out because a toggle negates the value, which suits on and off
 * settings alone.
 */
export function toggleEditorPreference(name: Exclude<keyof EditorPreferences, 'toolbarPosition'>): void {
  changeEditorPreferences({ [name]: !editorPreferences()[name] });
}

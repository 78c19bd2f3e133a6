import type { EditorPreferences } from '@shared/presets/editorPreferences';

/** Lets the design editor's preferences follow the signed-in user. A guest's stay in the settings alone. */
export function saveEditorPreferencesToAccount(_preferences: EditorPreferences): void {}

/** Fetches again the service's online verses that are due. A guest has no online translations. */
export function refreshStaleScriptureIfReady(_reason: 'deck-open'): void {}

/*
 * Turns a stored value of unknown shape into a complete set of editor preferences, and compares
 * two such sets. Both functions walk the same list of switches, so a switch added there is read
 * and compared without further edits.
 */
import { isRecord } from '../utils/isRecord';

const TOOLBAR_POSITIONS = ['bottom', 'top', 'right'] as const;
const SWITCHES = ['showGrid', 'showSafeArea', 'snapToGrid', 'showOverflow', 'snapWhenRotating'] as const;

export type ToolbarPosition = (typeof TOOLBAR_POSITIONS)[number];

export interface EditorPreferences extends Record<(typeof SWITCHES)[number], boolean> {
  toolbarPosition: ToolbarPosition;
}

export const EDITOR_PREFERENCE_DEFAULTS: Readonly<EditorPreferences> = {
  showGrid: false,
  showSafeArea: false,
  snapToGrid: true,
  showOverflow: true,
  toolbarPosition: 'bottom',
  snapWhenRotating: false,
};

export function normalizeEditorPreferences(value: unknown): EditorPreferences {
  const stored = isRecord(value) ? value : {};
  // A copy, because the loop below writes into it and the defaults are shared by all callers.
  const preferences = { ...EDITOR_PREFERENCE_DEFAULTS };

  for (const name of SWITCHES) {
    const choice = stored[name];
    if (typeof choice === 'boolean') preferences[name] = choice;
  }

  // Searching the list checks the stored value and narrows its type at once: 'left' is not found,
  // so 'bottom' stays.
  const toolbarPosition = TOOLBAR_POSITIONS.find((position) => position === stored.toolbarPosition);
  return toolbarPosition ? { ...preferences, toolbarPosition } : preferences;
}

export function editorPreferencesEqual(a: EditorPreferences, b: EditorPreferences): boolean {
  return a.toolbarPosition === b.toolbarPosition && SWITCHES.every((name) => a[name] === b[name]);
}

import {
  type EditorPreferences,
  editorPreferencesEqual,
  normalizeEditorPreferences,
} from '@shared/presets/editorPreferences';
import { getCloudDb } from '@/services/cloud/cloudClient';
import { followDocument } from '@/services/cloud/followDocument';
import { useAccountStore } from '@/stores/account/accountStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { reportLabelledError } from '@/utils/errorReporting';
import { createRendererLogger } from '@/utils/logger';

const SAVE_DELAY_MS = 500;

const logger = createRendererLogger('EditorPreferencesSync');

interface OwnedPreferences {
  uid: string;
  preferences: EditorPreferences;
}

/** What the account is known to hold. */
let stored: OwnedPreferences | null = null;
let pending: OwnedPreferences | null = null;
let saveTimer: ReturnType<typeof setTimeout> | undefined;
let stopListener: (() => void) | null = null;

const documentOf = (uid: string) => `users/${uid}/settings/preferences`;

async function savePending(): Promise<void> {
  const saved = pending;
  pending = null;
  if (!saved) return;
  if (stored?.uid === saved.uid && editorPreferencesEqual(stored.preferences, saved.preferences)) return;

  try {
    const db = await getCloudDb();
    await db.mergeIntoDocument(documentOf(saved.uid), {
      editor: saved.preferences,
      updatedAt: new Date().toISOString(),
    });
    stored = saved;
  } catch (error) {
    reportLabelledError('EditorPreferencesSync.write', error);
  }
}

/** Writes the design editor's preferences to the user's account once they have stayed put for a moment. */
export function scheduleEditorPreferencesSave(uid: string, preferences: EditorPreferences): void {
  pending = { uid, preferences };
  clearTimeout(saveTimer);
  saveTimer = setTimeout(savePending, SAVE_DELAY_MS);
}

function takeOver(uid: string, editor: unknown): void {
  // What the operator has just chosen is on its way, and newer.
  if (!editor || pending) return;

  const preferences = normalizeEditorPreferences(editor);
  stored = { uid, preferences };

  const { settings } = useUnifiedStore.getState();
  if (editorPreferencesEqual(preferences, normalizeEditorPreferences(settings.editorPreferences))) return;
  logger.debug('Editor preferences updated remotely');
  settings.setEditorPreferences(preferences);
}

/** Has the design editor's preferences follow what this user chooses on other computers. */
function subscribeToEditorPreferences(uid: string): void {
  stopEditorPreferencesSync();

  stopListener = followDocument({
    name: 'editorPreferences',
    path: documentOf(uid),
    errorLabel: 'EditorPreferencesSync.onSnapshot',
    onDocument: ({ data }) => takeOver(uid, data?.editor),
  }).stop;
}

/** Stops following, drops a save that waits, and forgets whose preferences these were. */
function stopEditorPreferencesSync(): void {
  if (stopListener) {
    stopListener();
    logger.debug('Editor preferences listener unsubscribed');
  }
  stopListener = null;
  clearTimeout(saveTimer);
  pending = null;
  stored = null;
}

/** While someone is signed in, the design editor's preferences are theirs on every computer. Answers its clean-up. */
export function keepEditorPreferencesSynced(): () => void {
  let followed: string | undefined;

  function followAccount(): void {
    const { authStatus, currentUser } = useAccountStore.getState();
    const uid = authStatus === 'ready' ? currentUser?.uid : undefined;
    if (uid === followed) return;

    followed = uid;
    if (uid === undefined) stopEditorPreferencesSync();
    else subscribeToEditorPreferences(uid);
  }

  followAccount();
  const stopWatching = useAccountStore.subscribe(followAccount);
  return () => {
    stopWatching();
    stopEditorPreferencesSync();
  };
}

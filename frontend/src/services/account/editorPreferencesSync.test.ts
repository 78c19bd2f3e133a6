/*
 * Runs the sync with the real account and settings stores and puts mocks in place of the cloud
 * database alone. `choose` makes a change and lets the save delay pass, while `hear` plays a
 * snapshot of the account's document. Before each test Ann signs in, which attaches the listener
 * that `hear` calls.
 */
import { EDITOR_PREFERENCE_DEFAULTS as DEFAULTS } from '@shared/presets/editorPreferences';
import { beforeEach, expect, it, vi } from 'vitest';
import type { CloudDb } from '@/services/cloud/CloudDb';
import { changeEditorPreferences, editorPreferences } from '@/services/editor/editorPreferences';
import { resetAccount, useAccountStore } from '@/stores/account/accountStore';
import { readProfile } from '@/stores/account/teamDocuments';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { keepEditorPreferencesSynced } from './editorPreferencesSync';

const mergeIntoDocument = vi.fn<CloudDb['mergeIntoDocument']>();
const watchDocument = vi.fn<CloudDb['watchDocument']>();
const detach = vi.fn();

// Vitest lifts this above the imports. The mocks are read only when `getCloudDb` is called, by
// which time they exist.
vi.mock('@/services/cloud/cloudClient', () => ({
  getCloudDb: async () => ({ mergeIntoDocument, watchDocument }),
}));

const PATH = 'users/ann/settings/preferences';
/**
 * Has to be at least the save delay of the sync, or `choose` would return before the write.
 */
const SAVE_MS = 500;

beforeEach(async () => {
  mergeIntoDocument.mockReset().mockResolvedValue();
  watchDocument.mockReset().mockReturnValue(detach);
  vi.useFakeTimers();
  useUnifiedStore.getState().settings.setEditorPreferences(DEFAULTS);

  const stop = keepEditorPreferencesSynced();
  useAccountStore.setState({
    authStatus: 'ready',
    currentUser: readProfile('ann', {}),
    firebaseUser: { uid: 'ann', email: null, displayName: null },
  });
  // Lets the pending promises settle, so that the document is being watched before the test
  // begins.
  await vi.advanceTimersByTimeAsync(0);
  // Vitest runs this after each test. Stopping also clears the sync's module state, which the next
  // test would otherwise inherit.
  return () => {
    stop();
    vi.useRealTimers();
  };
});

async function choose(changes: Partial<typeof DEFAULTS>) {
  changeEditorPreferences(changes);
  await vi.advanceTimersByTimeAsync(SAVE_MS);
}

/** As another computer, or the account's first read, has it. */
function hear(editor: Partial<typeof DEFAULTS>) {
  const [, listener] = watchDocument.mock.lastCall ?? [];
  listener?.onPayload({ id: 'preferences', data: { editor }, fromCache: false });
}

it('writes the last of several changes once, and nothing that the account holds already', async () => {
  changeEditorPreferences({ showGrid: true });
  await vi.advanceTimersByTimeAsync(200);
  // Comes 200 ms into the 500 ms delay and starts it afresh, so the first change is never written
  // by itself.
  await choose({ showGrid: false, showSafeArea: true });

  // Away and back within one delay ends at what the account holds, so the save finds nothing to
  // write.
  changeEditorPreferences({ showSafeArea: false });
  await choose({ showSafeArea: true });

  const editor = { ...DEFAULTS, showSafeArea: true };
  expect(mergeIntoDocument.mock.calls).toEqual([[PATH, { editor, updatedAt: expect.any(String) }]]);
});

it('writes again after a failure', async () => {
  mergeIntoDocument.mockRejectedValueOnce(new Error('refused'));
  await choose({ showGrid: true });
  // The refused write did not count as stored, so coming back to the same choice is written: one
  // refused call and one that succeeds.
  changeEditorPreferences({ showGrid: false });
  await choose({ showGrid: true });

  expect(mergeIntoDocument).toHaveBeenCalledTimes(2);
});

it('takes over what is chosen on another computer, but never over a newer choice of its own', async () => {
  await choose({ showGrid: true });
  hear({ showGrid: false, toolbarPosition: 'top' });
  expect(editorPreferences()).toEqual({ ...DEFAULTS, toolbarPosition: 'top' });

  // The snapshot has replaced what the account is known to hold, so this choice differs from it
  // and makes the second write.
  await choose({ showGrid: true, toolbarPosition: 'bottom' });
  expect(mergeIntoDocument).toHaveBeenCalledTimes(2);

  // This save is still waiting when the snapshot arrives, and a waiting save makes the sync ignore
  // it.
  changeEditorPreferences({ snapToGrid: false });
  hear({ snapToGrid: true });
  expect(editorPreferences().snapToGrid).toBe(false);
});

it('lets go of the account at its sign-out', async () => {
  // Left waiting on purpose: the sign-out has to drop it, even though its delay then passes.
  changeEditorPreferences({ showGrid: true });
  resetAccount();
  await vi.advanceTimersByTimeAsync(SAVE_MS);

  expect(detach).toHaveBeenCalled();
  expect(mergeIntoDocument).not.toHaveBeenCalled();
});

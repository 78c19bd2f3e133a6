import { EDITOR_PREFERENCE_DEFAULTS as DEFAULTS } from '@shared/presets/editorPreferences';
import { beforeEach, expect, it, vi } from 'vitest';
import type { CloudDb } from '@/services/cloud/CloudDb';
import { changeEditorPreferences, editorPreferences } from '@/services/editor/editorPreferences';
import {
  scheduleEditorPreferencesSave,
  stopEditorPreferencesSync,
  subscribeToEditorPreferences,
} from './editorPreferencesSync';

const mergeIntoDocument = vi.fn<CloudDb['mergeIntoDocument']>();
const watchDocument = vi.fn<CloudDb['watchDocument']>();

vi.mock('@/services/cloud/cloudClient', () => ({
  getCloudDb: async () => ({ mergeIntoDocument, watchDocument }),
}));

const PATH = 'users/ann/settings/preferences';
const SAVE_MS = 500;

beforeEach(() => {
  mergeIntoDocument.mockReset().mockResolvedValue();
  watchDocument.mockReset().mockReturnValue(() => {});
  vi.useFakeTimers();
  return () => {
    stopEditorPreferencesSync();
    vi.useRealTimers();
  };
});

async function save(changes: Partial<typeof DEFAULTS>) {
  scheduleEditorPreferencesSave('ann', { ...DEFAULTS, ...changes });
  await vi.advanceTimersByTimeAsync(SAVE_MS);
}

it('writes the last of several changes once, and nothing that the account holds already', async () => {
  scheduleEditorPreferencesSave('ann', { ...DEFAULTS, showGrid: true });
  await vi.advanceTimersByTimeAsync(200);
  await save({ showSafeArea: true });
  await save({ showSafeArea: true });

  const editor = { ...DEFAULTS, showSafeArea: true };
  expect(mergeIntoDocument.mock.calls).toEqual([[PATH, { editor, updatedAt: expect.any(String) }]]);
});

it('writes again after a failure', async () => {
  mergeIntoDocument.mockRejectedValueOnce(new Error('refused'));
  await save({ showGrid: true });
  await save({ showGrid: true });

  expect(mergeIntoDocument).toHaveBeenCalledTimes(2);
});

it('follows other computers, and can go back to what it wrote before them', async () => {
  subscribeToEditorPreferences('ann');
  await vi.advanceTimersByTimeAsync(0);
  const [path, listener] = watchDocument.mock.lastCall ?? [];
  const hearOf = (editor: unknown) =>
    listener?.onPayload({ id: 'preferences', data: { editor }, fromCache: false });
  expect(path).toBe(PATH);

  await save({ showGrid: true });
  hearOf({ showGrid: false, toolbarPosition: 'top' });
  expect(editorPreferences()).toEqual({ ...DEFAULTS, toolbarPosition: 'top' });

  await save({ showGrid: true });
  expect(mergeIntoDocument).toHaveBeenCalledTimes(2);

  changeEditorPreferences({ snapToGrid: false });
  scheduleEditorPreferencesSave('ann', editorPreferences());
  hearOf({ snapToGrid: true });
  expect(editorPreferences().snapToGrid).toBe(false);
});

/*
 * Registers two guards and follows which of them is asked, what the quit is answered and what the
 * bridge is told as they close.
 */
import { expect, it, vi } from 'vitest';
import { usePresetManagerModal } from '@/stores/presetManager/presetManagerModal';
import { openTarget } from '../assistant/actions/openTarget';
import { answerQuits, guardUnsavedWork } from './unsavedWork';

it('asks an open editor before a quit or the help assistant closes it, and stops asking with the first refusal', async () => {
  let askForQuit = async () => {};
  const appAPI = {
    notifyPresetEditorDirty: vi.fn(),
    respondQuitEditorGuard: vi.fn(),
    onQuitEditorGuardCheck: (listener: typeof askForQuit) => {
      askForQuit = listener;
    },
  };
  vi.stubGlobal('appAPI', appAPI);
  answerQuits();

  const settleSong = vi.fn(async () => true);
  const settleDesign = vi.fn(async () => false);
  const closeSong = guardUnsavedWork(settleSong);
  // Guards are asked newest first, so this one's refusal ends the round, and settleSong stays
  // uncalled both times.
  const closeDesign = guardUnsavedWork(settleDesign);
  usePresetManagerModal.getState().openEditor({ presetId: 'preset' });

  openTarget('preset-manager');
  await vi.waitFor(() => expect(settleDesign).toHaveBeenCalledOnce());
  await askForQuit();
  expect(usePresetManagerModal.getState().editing).toEqual({ presetId: 'preset' });
  expect(appAPI.respondQuitEditorGuard).toHaveBeenLastCalledWith(false);
  expect(settleSong).not.toHaveBeenCalled();

  // With the refusing guard gone, settleSong is asked and agrees, so the quit may go on.
  closeDesign();
  await askForQuit();
  expect(appAPI.respondQuitEditorGuard).toHaveBeenLastCalledWith(true);
  closeSong();
  // One report for each change of the set: sizes 1, 2, 1 and 0 give true, true, true and false.
  expect(appAPI.notifyPresetEditorDirty.mock.calls).toEqual([[true], [true], [true], [false]]);
});

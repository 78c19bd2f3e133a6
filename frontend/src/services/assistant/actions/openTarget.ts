import { settleUnsavedWork } from '@/services/saving/unsavedWork';
import { useDestinationIntentStore } from '@/stores/guides/destinationIntentStore';
import { usePresetManagerModal } from '@/stores/presetManager/presetManagerModal';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { handleAIPanelToggle } from '@/stores/workspace/panelLayoutStore';

const modals = () => useUnifiedStore.getState().modals;
const destinations = useDestinationIntentStore.getState;

const PLACES = new Map<string, () => unknown>([
  ['settings', () => modals().openSettings()],
  ['settings-displays', () => modals().openSettings('displays')],
  ['settings-audio', () => modals().openSettings('audio')],
  ['settings-bibles', () => modals().openSettings('bibles')],
  ['settings-account', () => modals().openSettings('account')],
  ['preset-manager', openPresetManager],
  ['songs', () => destinations().requestOpen('songs-browser')],
  ['bible', () => destinations().requestOpen('bible-browser')],
  ['new-song', () => destinations().requestOpen('new-song')],
  ['song-import', () => modals().setShowSmartImportModal(true)],
  ['autopilot', () => handleAIPanelToggle(true)],
]);

/** It takes the place of a design that is open. */
async function openPresetManager(): Promise<void> {
  if (await settleUnsavedWork()) usePresetManagerModal.getState().openPresetManager();
}

/** Opens a place of the workspace by the name that the assistant has for it. Answers false for any other name. */
export function openTarget(target: string): boolean {
  const open = PLACES.get(target);
  void open?.();
  return open !== undefined;
}

import type { PresetCategory, PresetDocument } from '@shared/presets/document';
import { primaryLayoutFor } from '@shared/presets/layouts/layoutIds';
import { seededLayoutsFor } from '@shared/presets/layouts/layoutSeeds';
import type { PresetNode } from '@shared/presets/node';
import { normalizeLoadedPreset } from '@shared/presets/normalizeLoadedPreset';
import { notify } from '@/services/notifications/notify';
import { captureAndPersistThumbnail } from '@/services/thumbnails/presetPictures';
import { selectIsDirty } from '@/stores/editor/editorSelectors';
import { closedEditorState, useEditorStore } from '@/stores/editor/editorStore';
import { usePresetStore } from '@/stores/presets/presetStore';
import {
  countInvalidVideos,
  type Design,
  designOf,
  openingLayoutOf,
  saveRecordOf,
} from '@/utils/editor/document/design';
import { saveRefusalOf } from '@/utils/editor/document/saveRules';
import { shortcutKeysFor } from '@/utils/editor/shortcuts';
import { createRendererLogger } from '@/utils/logger';
import { cancelAdjust, hasPendingAdjust, requestCloseAdjust } from './adjust/adjustSession';
import { finishTextEdit } from './textEditing';

const NEW_PRESET_NAME = 'New Preset';
const SAVE_ERROR_TOAST = 'preset-save-error';
const REFUSAL_TOAST = 'preset-validation-error';

const log = createRendererLogger('PresetEditor');

/** Saves take turns, so that each writes the design as it is by then. */
let lastSave = Promise.resolve(true);

function show(preset: PresetDocument, presetId: string | null): void {
  const design = designOf(preset);

  useEditorStore.setState({
    ...design,
    savedDesign: design,
    isLoaded: true,
    presetId,
    packId: preset.packMembership?.packId ?? null,
    activeLayout: openingLayoutOf(design),
    invalidVideoCount: countInvalidVideos(preset),
  });
}

export function closeDocument(): void {
  cancelAdjust();
  useEditorStore.setState(closedEditorState());
  notify.dismiss(SAVE_ERROR_TOAST);
}

/** False when the preset cannot be read. An answer that comes after the editor has moved on is dropped. */
export async function openPreset(presetId: string): Promise<boolean> {
  closeDocument();
  const { opening } = useEditorStore.getState();
  const preset = await usePresetStore.getState().getPreset(presetId);
  if (useEditorStore.getState().opening !== opening) return true;

  if (preset) show(preset, presetId);
  else notify.error("Couldn't open that preset.", { description: 'Try again.' });
  return preset !== null;
}

/** A draft enters the library with its first save. Until then it cannot become a default, or be left behind. */
export function openDraft(category: PresetCategory, nodes: readonly PresetNode[]): void {
  const layouts = seededLayoutsFor(category);
  if (nodes.length > 0) layouts[primaryLayoutFor(category)] = { mainNodes: [...nodes] };

  closeDocument();
  show(
    normalizeLoadedPreset({ name: NEW_PRESET_NAME, canvasBackground: '#000000', category, layouts }),
    null,
  );
  useEditorStore.setState({ activeLayout: primaryLayoutFor(category) });
}

/** Answers the preset's id. */
async function write(design: Design, presetId: string | null): Promise<string> {
  const library = usePresetStore.getState();
  const record = saveRecordOf(design);

  if (presetId) {
    await library.updatePreset(presetId, record);
    return presetId;
  }

  const created = await library.createPreset({ name: NEW_PRESET_NAME, description: '', ...record });
  if (!created.success) throw new Error(created.error || 'Create failed');
  return created.data;
}

async function retakePicture(presetId: string): Promise<void> {
  const preset = await usePresetStore.getState().getPreset(presetId);
  if (preset) await captureAndPersistThumbnail(presetId, preset, { force: true, contentChanged: true });
}

async function saveNow(opening: string): Promise<boolean> {
  const design = useEditorStore.getState();
  const isOpen = () => useEditorStore.getState().opening === opening;
  if (!isOpen() || !design.isLoaded) return false;

  // An adjustment that could not be applied says so on the canvas, and is not saved away silently.
  const refusal = hasPendingAdjust()
    ? "The picture's adjustment couldn't be applied."
    : saveRefusalOf(design);
  if (refusal) {
    useEditorStore.setState({ saveStatus: 'error' });
    notify.warning('Cannot save preset', { id: REFUSAL_TOAST, description: refusal });
    return false;
  }

  notify.dismiss(REFUSAL_TOAST);
  useEditorStore.setState({ saveStatus: 'saving' });
  try {
    const presetId = await write(design, design.presetId);

    retakePicture(presetId).catch((error) => log.warn('Thumbnail capture failed (non-critical)', error));
    notify.dismiss(SAVE_ERROR_TOAST);
    if (isOpen()) useEditorStore.setState({ presetId, savedDesign: design, saveStatus: 'saved' });
    return isOpen();
  } catch (error) {
    log.error('Save error', error);
    if (isOpen()) useEditorStore.setState({ saveStatus: 'error' });
    notify.error("Couldn't save your changes.", {
      id: SAVE_ERROR_TOAST,
      sticky: true,
      description: `Press ${shortcutKeysFor('save')} to try again.`,
    });
    return false;
  }
}

/** Answers whether the design was written. Edits made meanwhile stay unsaved. Never rejects. */
export function saveDocument(): Promise<boolean> {
  finishTextEdit();
  const { opening } = useEditorStore.getState();

  lastSave = lastSave.then(requestCloseAdjust).then(() => saveNow(opening));
  return lastSave;
}

export function hasUnsavedChanges(): boolean {
  finishTextEdit();
  return selectIsDirty(useEditorStore.getState()) || hasPendingAdjust();
}

/*
 * Opens and closes the document of the editor. Opening always closes the former document first,
 * then puts the new design into the editor store together with a saved copy to compare with. A
 * stored preset is fetched and may arrive too late, while a draft is built on the spot and has no
 * id. The check for unsaved changes also settles a text edit that is still going on.
 */
import type { PresetCategory, PresetDocument } from '@shared/presets/document';
import { primaryLayoutFor } from '@shared/presets/layouts/layoutIds';
import { seededLayoutsFor } from '@shared/presets/layouts/layoutSeeds';
import type { PresetNode } from '@shared/presets/node';
import { normalizeLoadedPreset } from '@shared/presets/normalizeLoadedPreset';
import { selectIsDirty } from '@/stores/editor/editorSelectors';
import { closedEditorState, useEditorStore } from '@/stores/editor/editorStore';
import { notify, notifyError } from '@/stores/notifications/notify';
import { usePresetStore } from '@/stores/presets/presetStore';
import { designOf, invalidVideosOf, NEW_PRESET_NAME, openingLayoutOf } from '@/utils/editor/document/design';
import { createRendererLogger } from '@/utils/logger';
import { cancelAdjust, hasPendingAdjust } from './adjust/adjustSession';
import { captureOwedThumbnail, presetSaveErrorToastId } from './saveDocument';
import { finishTextEdit } from './textEditing';

const log = createRendererLogger('PresetEditor');

function show(preset: PresetDocument, presetId: string | null): void {
  const design = designOf(preset);
  // For the log alone, with the address cut to 50 characters, since a video source can be very
  // long.
  const invalidVideos = invalidVideosOf(preset).map(({ id, videoSrc }) => ({
    id,
    path: videoSrc?.slice(0, 50),
  }));

  if (invalidVideos.length > 0)
    log.warn('Found video nodes with invalid blob URLs:', {
      count: invalidVideos.length,
      nodes: invalidVideos,
    });

  // The design and savedDesign start out the same, so a document that was just opened has no
  // edits. A null presetId marks a draft.
  useEditorStore.setState({
    ...design,
    savedDesign: design,
    isLoaded: true,
    presetId,
    packId: preset.packMembership?.packId ?? null,
    activeLayout: openingLayoutOf(design),
    invalidVideoCount: invalidVideos.length,
  });
}

export function closeDocument(): void {
  cancelAdjust();
  // The owed picture belongs to the document being closed, so it is dealt with before the store is
  // reset.
  captureOwedThumbnail();
  useEditorStore.setState(closedEditorState());
  notify.dismiss(presetSaveErrorToastId);
}

/** False when the preset cannot be read. An answer that comes after the editor has moved on is dropped. */
export async function openPreset(presetId: string): Promise<boolean> {
  closeDocument();
  // Read after closeDocument, as the mark of this opening. A different value after the wait means
  // that the editor has moved on.
  const { opening } = useEditorStore.getState();
  const preset = await usePresetStore.getState().getPreset(presetId);
  // The answer is true, as nothing failed: no error is shown for a preset nobody waits for any
  // more, and the store is left as it is.
  if (useEditorStore.getState().opening !== opening) return true;

  if (!preset) {
    log.error('Preset failed to load', { presetId, message: 'Preset not found' });
    notifyError("Couldn't open that preset.", { description: 'Try again.' });
    return false;
  }

  show(preset, presetId);
  log.debug('Preset loaded', { name: preset.name });
  return true;
}

/** A draft enters the library with its first save. Until then it cannot become a default, or be left behind. */
export function openDraft(category: PresetCategory, nodes: readonly PresetNode[]): void {
  const layouts = seededLayoutsFor(category);
  // Without nodes the seeded layout stays. Given nodes replace it as a copy, so the caller's array
  // is not shared.
  if (nodes.length > 0) layouts[primaryLayoutFor(category)] = { mainNodes: [...nodes] };

  closeDocument();
  show(
    normalizeLoadedPreset({ name: NEW_PRESET_NAME, canvasBackground: '#000000', category, layouts }),
    null,
  );
  // Comes after show, which picks an opening layout from the design. A draft starts on the primary
  // layout of its category instead.
  useEditorStore.setState({ activeLayout: primaryLayoutFor(category) });
}

export function hasUnsavedChanges(): boolean {
  // Words still being typed have to reach the design before it is compared, or they would be
  // missed. So asking this question ends the text edit.
  finishTextEdit();
  return selectIsDirty(useEditorStore.getState()) || hasPendingAdjust();
}

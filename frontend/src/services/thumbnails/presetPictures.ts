import type { PresetDocument } from '@shared/presets/document';
import { ChangeListeners } from '@shared/utils/ChangeListeners';
import { create } from 'zustand';
import { fetchPreset } from '@/stores/presets/loadingActions';
import { usePresetStore } from '@/stores/presets/presetStore';
import { createRendererLogger } from '@/utils/logger';
import { forgetBakedBackgrounds } from './bakedBackgrounds';
import { forgetPresetClip } from './presetClips';
import { presetForCapture } from './presetForCapture';

const log = createRendererLogger('PresetPictures');

interface CaptureOptions {
  /** Takes a picture of its own rather than share one that is being taken, which may show an older save. */
  force?: boolean;
  /** The picture follows an edit, so the preset's backgrounds and clip are discarded. */
  contentChanged?: boolean;
  /** Nobody is waiting for this picture. */
  sweepDriven?: boolean;
}

/** By preset id: true while the latest attempt at its picture has failed. */
export const useFailedPictures = create<Record<string, boolean>>(() => ({}));

const capturesInFlight = new Map<string, Promise<boolean>>();
const foregroundListeners = new ChangeListeners();

/** Tells of each picture that somebody is waiting for. */
export function subscribeStillCaptureStart(listener: () => void): () => void {
  return foregroundListeners.add(listener);
}

async function takePicture(presetId: string, given: PresetDocument | undefined, contentChanged: boolean) {
  try {
    // During a show, the page may still hold the design as it was.
    const preset = given ?? (await fetchPreset(presetId));
    if (!preset) return false;

    const design = presetForCapture(preset);
    const answer = await window.appAPI.preset.captureThumbnail(presetId, design, undefined, {
      contentChanged,
    });
    if (!answer.success) {
      log.warn('Preset thumbnail capture failed', { presetId, error: answer.error });
      return false;
    }

    const { thumbnailPath, thumbnailUpdatedAt } = answer;
    usePresetStore.getState().updateCatalogEntry(presetId, { thumbnailPath, thumbnailUpdatedAt });
    return true;
  } catch (error) {
    log.error('Preset thumbnail capture+persist failed', error);
    return false;
  } finally {
    // Even without a new picture, what was made of the old design must not be shown any longer.
    if (contentChanged) forgetPicturesOfDesign(presetId);
  }
}

/** Its backgrounds and its clip, after a change of the design. */
export function forgetPicturesOfDesign(presetId: string): void {
  forgetBakedBackgrounds(presetId);
  forgetPresetClip(presetId);
}

/** Takes a preset's main picture and notes it in the catalogue. Answers whether it did; never rejects. */
export function captureAndPersistThumbnail(
  presetId: string,
  presetData?: PresetDocument,
  { force = false, contentChanged = false, sweepDriven = false }: CaptureOptions = {},
): Promise<boolean> {
  if (!sweepDriven) foregroundListeners.notify();

  const earlier = capturesInFlight.get(presetId);
  if (earlier && !force) return earlier;

  const capture = Promise.resolve(earlier)
    .then(() => takePicture(presetId, presetData, contentChanged))
    .then((isTaken) => {
      useFailedPictures.setState({ [presetId]: !isTaken });
      return isTaken;
    })
    .finally(() => {
      if (capturesInFlight.get(presetId) === capture) capturesInFlight.delete(presetId);
    });

  capturesInFlight.set(presetId, capture);
  return capture;
}

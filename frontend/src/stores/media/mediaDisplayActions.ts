/*
 * Changes how a media item is displayed: the new value goes into the store first, then to the main
 * process, and is undone if that fails. The public actions all end in `save`, which answers
 * whether the settings are stored, and two of them turn a failure into a message.
 */
import type { DisplaySettingsUpdate } from '@shared/bridge/media';
import type { MediaDisplaySettings } from '@shared/media/displaySettings';
import { normalizeRotation } from '@shared/media/rotation';
import { notifyError } from '@/stores/notifications/notify';
import { reportLabelledError } from '@/utils/errorReporting';
import type { GetState } from '../unifiedState';
import type { MediaDisplayActions } from './mediaState';

const DISPLAY_FIELDS = ['rotation', 'aspectBehavior'] as const;

async function persist(id: string, update: DisplaySettingsUpdate, context: string): Promise<boolean> {
  try {
    // An answer other than `true` counts as not saved, just as a thrown error does.
    return (await window.mediaAPI.updateMediaDisplaySettings(id, update)) === true;
  } catch (error) {
    reportLabelledError(`MediaSlice.${context} persist`, error);
    return false;
  }
}

export function createMediaDisplayActions(get: GetState): MediaDisplayActions {
  async function save(
    id: string,
    settings: MediaDisplaySettings,
    context: string,
    source?: DisplaySettingsUpdate['source'],
  ): Promise<boolean> {
    const { getMediaById, updateMedia } = get().media;
    const fields = DISPLAY_FIELDS.filter((field) => settings[field] !== undefined);
    const before = getMediaById(id);
    // With nothing to save the answer is true, while an unknown item gives false.
    if (fields.length === 0 || !before) return fields.length === 0;

    // Field by field, so that a setting that was not given does not overwrite the item's own with
    // undefined.
    for (const field of fields) updateMedia(id, { [field]: settings[field] });
    if (await persist(id, { ...settings, ...(source && { source }) }, context)) return true;

    // A change made while this one was being saved wins.
    for (const field of fields) {
      // Two clockwise turns from 0 set 90 and then 180. If the 90 is refused, the item holds 180
      // by then and is left alone.
      if (getMediaById(id)?.[field] === settings[field]) updateMedia(id, { [field]: before[field] });
    }
    return false;
  }

  return {
    rotateMedia(id, direction) {
      const rotation = get().media.getMediaById(id)?.rotation ?? 0;
      // A turn to the left is 270 to the right, which keeps the sum from going below 0.
      return get().media.setMediaRotation(id, rotation + (direction === 'cw' ? 90 : 270));
    },

    async setMediaRotation(id, degrees) {
      const isSaved = await save(id, { rotation: normalizeRotation(degrees) }, 'setMediaRotation');
      if (!isSaved) notifyError("Couldn't save the rotation. Try again.");
    },

    async setMediaAspectBehavior(id, aspectBehavior) {
      const isSaved = await save(id, { aspectBehavior }, 'setMediaAspectBehavior');
      if (!isSaved) notifyError("Couldn't save the scaling. Try again.");
    },

    promoteMediaDisplay: (id, settings) => save(id, settings, 'promoteMediaDisplay', 'legacy-promotion'),
  };
}

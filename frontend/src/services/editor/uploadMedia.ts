import { importSingleMedia } from '@/services/media/importMedia';
import { notifyError } from '@/stores/notifications/notify';
import { createRendererLogger } from '@/utils/logger';

const FAILURE = 'Could not import that file';

const logger = createRendererLogger('PresetEditorMedia');

/** Imports files into the media library one after another. One that fails does not hold up the rest. */
export async function uploadMedia(files: readonly File[]): Promise<void> {
  for (const file of files) {
    const path = window.mediaAPI.getPathForFile(file);

    try {
      if (path) await importSingleMedia(path);
      else notifyError(FAILURE, { description: 'Try importing it from the Media panel instead.' });
    } catch (error) {
      logger.error('Media import failed', error);
      notifyError(FAILURE);
    }
  }
}

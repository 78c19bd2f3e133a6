import { captureBuffer } from '@backend/services/thumbnails/captureBuffer';
import type { OvenWindow } from '@backend/services/thumbnails/oven/OvenWindow';
import { OvenCaptureError } from '@backend/services/thumbnails/oven/renderProtocol';
import { saveImage } from '@backend/services/thumbnails/saveImage';
import type { ThumbnailService } from '@backend/services/thumbnails/ThumbnailService';
import { createLogger } from '@backend/utils/logger';
import { type ImageToSave, pictureChannels, presetCaptureChannels } from '@shared/bridge/thumbnails';
import { errorFields, errorMessage } from '@shared/utils/errorName';
import { BaseHandler } from '../BaseHandler';
import type { HandlerEntry } from '../handlerEntry';
import type { IpcDependencies } from '../setup/dependencies';

const log = createLogger('PresetCaptureHandlers');

/** Makes and keeps pictures on request. What to make, and when, is the page's decision. */
export class ThumbnailHandler extends BaseHandler {
  constructor(
    private readonly thumbnails: ThumbnailService,
    private readonly oven: OvenWindow,
    private readonly deps: Pick<IpcDependencies, 'shell' | 'getMainWindow'>,
  ) {
    super();
  }

  getName(): string {
    return 'ThumbnailHandler';
  }

  getHandlers(): HandlerEntry[] {
    const { thumbnails, oven } = this;
    const channels = { ...presetCaptureChannels, ...pictureChannels };

    return [
      this.wrapHandler(channels.captureThumbnail, (_event, presetId, presetData, content, options) =>
        this.answer(thumbnails.captureThumbnail({ presetId, presetData, content }, options)),
      ),
      this.wrapHandler(channels.captureClip, (_event, presetId, presetData, content) =>
        this.answer(thumbnails.captureClip({ presetId, presetData, content })),
      ),
      this.wrapHandler(channels.getClipUrl, (_event, presetId) =>
        this.success({ url: thumbnails.getClipUrl(presetId) }),
      ),
      this.handle(channels.cancelClip, (_event, presetId) => oven.cancelClipForPreset(presetId)),
      this.handle(channels.listClipFiles, () => thumbnails.listClipFiles()),
      this.handle(channels.deleteClipFile, (_event, presetId) => thumbnails.deleteClipFile(presetId)),
      this.wrapHandler(channels.captureThumbnailBuffer, (_event, request) =>
        this.answer(captureBuffer(oven, request)),
      ),
      this.wrapHandler(channels.saveImage, (_event, image) => this.saveImage(image), {
        mainWindowOnly: true,
        refusal: 'Unauthorized sender',
      }),
    ];
  }

  /** A capture that is cancelled or overtaken is routine; the page knows which failures deserve a warning. */
  private async answer<Data extends object>(capture: Promise<Data>) {
    try {
      return this.success(await capture);
    } catch (error) {
      log.info('A capture produced nothing', errorFields(error));
      return {
        ...this.failure(errorMessage(error)),
        code: error instanceof OvenCaptureError ? error.code : undefined,
      };
    }
  }

  private async saveImage(image: ImageToSave) {
    const { shell, getMainWindow } = this.deps;
    const filePath = await saveImage(image, shell.app.getPath('downloads'), (options) =>
      shell.dialogs.showSaveDialog(getMainWindow(), options),
    );

    return this.success({ saved: filePath !== undefined, filePath });
  }
}

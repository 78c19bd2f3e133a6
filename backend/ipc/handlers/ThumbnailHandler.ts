/*
 * Answers the page's requests for preset thumbnails, preview clips, encoded captures and images
 * saved to disk. A request goes to the thumbnail service, to the oven window or to one of the two
 * imported helpers, and the result comes back in a success or failure reply. The capture methods
 * and the clip URL lookup catch errors themselves, so that each can choose its log level and what
 * the page gets to see. Saving an image has no such catch, and is open to the main window only.
 */
import { captureAndEncode } from '@backend/services/thumbnails/captureBuffer';
import type { OvenWindow } from '@backend/services/thumbnails/oven/OvenWindow';
import { OvenCaptureError } from '@backend/services/thumbnails/oven/renderProtocol';
import { saveImage } from '@backend/services/thumbnails/saveImage';
import type { CaptureSubject, ThumbnailService } from '@backend/services/thumbnails/ThumbnailService';
import { createLogger } from '@backend/utils/logger';
import {
  type BufferRequest,
  type ImageToSave,
  pictureChannels,
  presetCaptureChannels,
  type StillOptions,
} from '@shared/bridge/thumbnails';
import { isPresetFileId } from '@shared/presets/document';
import type { CaptureErrorCode } from '@shared/thumbnails/capture';
import { errorFields, errorMessage } from '@shared/utils/errorName';
import { BaseHandler } from '../BaseHandler';
import type { HandlerEntry } from '../handlerEntry';
import type { IpcDependencies } from '../setup/dependencies';

/** The oven's refusals of a canvas. */
const OVEN_STILL_CODES: CaptureErrorCode[] = ['viewport-too-small', 'capture-size-mismatch'];

const log = createLogger('PresetCaptureHandlers');

/**
 * Gives undefined for an error that is not an OvenCaptureError, so callers can tell a refusal by
 * the oven from some other failure.
 */
const codeOf = (error: unknown) => (error instanceof OvenCaptureError ? error.code : undefined);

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
    // Both channel maps are merged so the list below can read from one object. If a key stood in
    // both, the one from pictureChannels would win.
    const channels = { ...presetCaptureChannels, ...pictureChannels };

    return [
      this.wrapHandler(channels.captureThumbnail, (_event, presetId, presetData, content, options) =>
        this.handleCaptureThumbnail({ presetId, presetData, content }, options),
      ),
      this.wrapHandler(channels.captureClip, (_event, presetId, presetData, content) =>
        this.handleCaptureClip({ presetId, presetData, content }),
      ),
      this.handle(channels.getClipUrl, (_event, presetId) => this.handleGetClipUrl(presetId)),
      this.handle(channels.cancelClip, (_event, presetId) => this.oven.cancelClipForPreset(presetId)),
      this.handle(channels.listClipFiles, () => this.thumbnails.listClipFiles()),
      this.handle(channels.deleteClipFile, (_event, presetId) => this.thumbnails.deleteClipFile(presetId)),
      this.wrapHandler(channels.captureThumbnailBuffer, (_event, request) =>
        this.handleCaptureBuffer(request),
      ),
      this.wrapHandler(channels.saveImage, (_event, image) => this.handleSaveImage(image), {
        mainWindowOnly: true,
        refusal: 'Unauthorized sender',
      }),
    ];
  }

  /**
   * The reply carries only the message of a failure, with no code, unlike the clip and buffer
   * captures below.
   */
  private async handleCaptureThumbnail(subject: CaptureSubject, options?: StillOptions) {
    try {
      return this.success(await this.thumbnails.captureThumbnail(subject, options));
    } catch (error) {
      log.error('Thumbnail capture failed', { presetId: subject.presetId, error: errorMessage(error) });
      return this.failure(errorMessage(error));
    }
  }

  private async handleCaptureClip(subject: CaptureSubject) {
    const { presetId } = subject;
    log.info('Capturing preview clip', { presetId });

    try {
      return this.success(await this.thumbnails.captureClip(subject));
    } catch (error) {
      // Mostly routine. The page knows which failures deserve a warning.
      const code = codeOf(error);
      log.info('Preview clip capture did not produce a clip', {
        presetId,
        code: code ?? 'n/a',
        error: errorMessage(error),
      });
      // The code is laid over the failure reply. It stays undefined when the error did not come
      // from the oven, while the log shows 'n/a' in its place.
      return { ...this.failure(errorMessage(error)), code };
    }
  }

  private handleGetClipUrl(presetId: string) {
    // A bad id is refused before the service is asked, and the reply names the error. A lookup
    // that throws gives a null url with no error text, and leaves its details in the log.
    if (!isPresetFileId(presetId)) return { url: null, error: 'Missing or invalid presetId' };

    try {
      return { url: this.thumbnails.getClipUrl(presetId) };
    } catch (error) {
      log.warn('getClipUrl lookup failed', errorFields(error));
      return { url: null };
    }
  }

  private async handleCaptureBuffer(request: BufferRequest) {
    try {
      return this.success(await captureAndEncode(this.oven, request));
    } catch (error) {
      log.error('Buffer capture failed', { error: errorMessage(error), code: codeOf(error) });
      // Lets through only the codes listed in OVEN_STILL_CODES. An oven error with another code is
      // logged with that code, yet reaches the page with code undefined and just its message.
      const code = OVEN_STILL_CODES.find((known) => known === codeOf(error));
      return { ...this.failure(errorMessage(error)), code };
    }
  }

  private async handleSaveImage(image: ImageToSave) {
    const { shell, getMainWindow } = this.deps;
    // The dialog is handed over as a callback, because saveImage supplies its options. The main
    // window is looked up when the dialog opens, not when the handler is built.
    const filePath = await saveImage(image, shell.app.getPath('downloads'), (options) =>
      shell.dialogs.showSaveDialog(getMainWindow(), options),
    );

    // Ending without a path still counts as success: the page then gets saved false and an
    // undefined filePath. Only a throw from saveImage leads to anything else.
    return this.success({ saved: filePath !== undefined, filePath });
  }
}

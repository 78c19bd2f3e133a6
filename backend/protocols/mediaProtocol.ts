import { askedPictureCopy } from '@shared/media/pictureCopies';
import { errorFields } from '@shared/utils/errorName';
import type { SchemeHandler } from '@shell/schemes';
import { pictureFileFor } from '../services/media/thumbnails/pictureCopies';
import { createLogger } from '../utils/logger';
import { mediaCorsAllowOrigin } from './mediaHeaders';
import { createStreamReply, fileNotFound } from './mediaStream';
import { forbid, refusalStatusFor, resolveServableMediaPath, urlPathOf } from './servableMediaPath';

const log = createLogger('MediaProtocol');

/** Answers `media://<path from the data folder>`, with byte ranges, and a photo in the size that is asked for. */
export function createMediaProtocolHandler(userDataPath: string, devServerOrigin?: string): SchemeHandler {
  return async (request) => {
    try {
      const urlPath = urlPathOf(request);
      log.debug('media:// protocol request', { urlPath });

      const masterPath = await resolveServableMediaPath(urlPath, userDataPath);
      // Read from the full address, because `urlPath` has already lost the query.
      const copyWidth = askedPictureCopy(request.url);
      const filePath = copyWidth ? await pictureFileFor(masterPath, copyWidth) : masterPath;
      const allowOrigin = mediaCorsAllowOrigin(request.headers.get('Origin'), devServerOrigin);
      // Awaited so that a rejection would still land in the catch below.
      return await createStreamReply(filePath, request, allowOrigin);
    } catch (error) {
      const status = refusalStatusFor(error);
      if (status === 404) return fileNotFound();
      if (status === 403) return forbid('media', error);

      log.error('media:// error:', errorFields(error));
      return { status, body: 'Internal error' };
    }
  };
}

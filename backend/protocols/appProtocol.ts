import { pathToFileURL } from 'node:url';
import { errorFields } from '@shared/utils/errorName';
import type { SchemeHandler, ShellNetwork } from '@shell/schemes';
import { createLogger } from '../utils/logger';
import { forbid, refusalStatusFor, resolveServableMediaPath, urlPathOf } from './servableMediaPath';

const log = createLogger('AppProtocol');

/**
 * The fallback for pictures: the same files as `media://`, served by the shell's own file loader.
 * Answers `app://<path>` and the form that the bridge builds, `app://media/<path>`.
 */
export function createAppProtocolHandler(
  userDataPath: string,
  network: Pick<ShellNetwork, 'fetch'>,
): SchemeHandler {
  return async (request) => {
    try {
      const filePath = await resolveServableMediaPath(
        urlPathOf(request).replace(/^media\//, ''),
        userDataPath,
      );

      return await network.fetch(pathToFileURL(filePath).href, {
        method: request.method,
        headers: request.headers,
      });
    } catch (error) {
      const status = refusalStatusFor(error);
      if (status === 404) return new Response('Not Found', { status });
      if (status === 403) return forbid('app', error);

      log.warn('🔗 app:// error:', errorFields(error));
      return new Response('Internal Error', { status });
    }
  };
}

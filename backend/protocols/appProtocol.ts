import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { PROGRAM_FILES_URL } from '@shared/shell/loadableUrl';
import { errorFields } from '@shared/utils/errorName';
import type { SchemeHandler, ShellNetwork } from '@shell/schemes';
import { isPathWithinBase } from '../utils/files/pathSecurity';
import { createLogger } from '../utils/logger';
import { forbid, refusalStatusFor, resolveServableMediaPath, urlPathOf } from './servableMediaPath';

const log = createLogger('AppProtocol');

/**
 * The fallback for pictures: the same files as `media://`, served by the shell's own file loader.
 * Answers `app://<path>` and the form that the bridge builds, `app://media/<path>`.
 *
 * `app://program/<path>` is a file of the program's pages, for a host on which they cannot fetch their own.
 */
export function createAppProtocolHandler(
  userDataPath: string,
  pagesFolder: string,
  network: Pick<ShellNetwork, 'fetch'>,
): SchemeHandler {
  async function serveProgramFile(path: string): Promise<Response> {
    const file = join(pagesFolder, decodeURIComponent(path));
    if (!isPathWithinBase(file, pagesFolder)) return new Response('Forbidden', { status: 403 });

    const { body, status } = await network.fetch(pathToFileURL(file).href);
    return new Response(body, { status, headers: { 'Access-Control-Allow-Origin': '*' } });
  }

  return async (request) => {
    try {
      if (request.url.startsWith(PROGRAM_FILES_URL))
        return await serveProgramFile(new URL(request.url).pathname);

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

import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { PROGRAM_FILES_URL } from '@shared/shell/loadableUrl';
import { errorFields } from '@shared/utils/errorName';
import { replyOf } from '@shell/common/webResponse';
import type { SchemeHandler, SchemeReply, ShellNetwork } from '@shell/schemes';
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
  async function serveProgramFile(path: string): Promise<SchemeReply> {
    const file = join(pagesFolder, decodeURIComponent(path));
    if (!isPathWithinBase(file, pagesFolder)) return { status: 403, body: 'Forbidden' };

    const { body, status } = await network.fetch(pathToFileURL(file).href);
    return { status, headers: { 'Access-Control-Allow-Origin': '*' }, body };
  }

  return async (request) => {
    try {
      if (request.url.startsWith(PROGRAM_FILES_URL))
        return await serveProgramFile(new URL(request.url).pathname);

      const filePath = await resolveServableMediaPath(
        urlPathOf(request).replace(/^media\//, ''),
        userDataPath,
      );

      const range = request.headers.get('range');
      const response = await network.fetch(pathToFileURL(filePath).href, {
        method: request.method,
        headers: range ? { range } : {},
      });
      return replyOf(response);
    } catch (error) {
      const status = refusalStatusFor(error);
      if (status === 404) return { status, body: 'Not Found' };
      if (status === 403) return forbid('app', error);

      log.warn('🔗 app:// error:', errorFields(error));
      return { status, body: 'Internal Error' };
    }
  };
}

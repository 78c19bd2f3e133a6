import { realpath } from 'node:fs/promises';
import nodePath, { type PlatformPath } from 'node:path';
import { MEDIA_LIBRARY_DIRNAME } from '@shared/media/libraryLayout';
import { THUMBNAILS_RELATIVE_DIR } from '@shared/thumbnails/addresses';
import { errorMessage } from '@shared/utils/errorName';
import type { SchemeReply, SchemeRequest } from '@shell/schemes';
import { isAbsenceError } from '../utils/files/pathExists';
import { resolveUserDataPath } from '../utils/files/pathSecurity';
import { createLogger } from '../utils/logger';

/** The only folders of the data folder whose files a page may read. */
const MEDIA_SERVE_ROOTS = [MEDIA_LIBRARY_DIRNAME, THUMBNAILS_RELATIVE_DIR];

const CONTAINMENT_REFUSAL = /^(Path escapes sandbox|Absolute paths|Path must be a non-empty string)/;
const REFUSAL_LOG_WINDOW_MS = 10_000;

const log = createLogger('MediaProtocol');

class MediaPathNotServedError extends Error {
  override readonly name = 'MediaPathNotServedError';

  constructor() {
    super('Path is outside the media folders');
  }
}

/** Whether the target lies strictly below a serve root. Both paths must be real ones. */
export function isWithinServeRoots(
  realTarget: string,
  realUserData: string,
  path: PlatformPath = nodePath,
  caseInsensitive = process.platform === 'win32' || process.platform === 'darwin',
): boolean {
  const relative = path.relative(realUserData, realTarget);
  const segments = (caseInsensitive ? relative.toLowerCase() : relative).split(path.sep);

  return MEDIA_SERVE_ROOTS.map((root) => root.split('/')).some(
    (root) => segments.length > root.length && root.every((segment, index) => segment === segments[index]),
  );
}

/** The real path of an untrusted relative path. Links are followed first, so none can lead out of the roots. */
export async function resolveServableFile(relPath: string, userDataPath: string): Promise<string> {
  const target = await resolveUserDataPath(relPath, userDataPath);
  if (!isWithinServeRoots(target, await realpath(userDataPath))) throw new MediaPathNotServedError();

  return target;
}

/** The host and path of an address, which together name a file of the data folder. Still percent-encoded. */
export function urlPathOf(request: SchemeRequest): string {
  const { host, pathname } = new URL(request.url);

  return host + pathname;
}

export async function resolveServableMediaPath(urlPath: string, userDataPath: string): Promise<string> {
  return resolveServableFile(decodeURIComponent(urlPath).replace(/^\/+/, ''), userDataPath);
}

export function refusalStatusFor(error: unknown): 403 | 404 | 500 {
  if (isAbsenceError(error)) return 404;
  if (error instanceof MediaPathNotServedError || error instanceof URIError) return 403;

  return CONTAINMENT_REFUSAL.test(errorMessage(error)) ? 403 : 500;
}

/** Neither the answer nor the warning names the path. Throttled, because a page may retry in a loop. */
export function forbid(scheme: 'app' | 'media', error: unknown): SchemeReply {
  const reason = error instanceof MediaPathNotServedError ? 'outside-media-folders' : 'outside-app-data';
  const warning = `Refused ${scheme === 'app' ? 'an app' : 'a media'} request outside the media folders`;
  log.throttle(`${scheme}Protocol.refused`, REFUSAL_LOG_WINDOW_MS, 'warn', warning, { scheme, reason });

  return { status: 403, body: 'Forbidden' };
}

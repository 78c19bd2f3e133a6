import { realpath, stat } from 'node:fs/promises';
import { dirname, isAbsolute } from 'node:path';
import { isPathWithinBase } from '@backend/utils/files/pathSecurity';
import { extOf } from '@shared/media/extensions';

const MAX_DEFAULT_NAME_LENGTH = 80;
const TRAILING_EXTENSION_RE = /\.[a-z0-9]{1,5}$/i;
const WINDOWS_RESERVED_NAME_RE = /^(con|prn|aux|nul|com[1-9]|lpt[1-9])(\.|$)/i;

/** An item's name as a file name that every system accepts, without its extension. */
export function safeExportBaseName(displayName: string, fallback: string): string {
  const name = displayName
    .replace(TRAILING_EXTENSION_RE, '')
    .replace(/[\p{Cc}:*?"<>|]/gu, '')
    .replace(/[/\\]/g, ' ')
    .replace(/^[.\s]+/, '')
    .slice(0, MAX_DEFAULT_NAME_LENGTH)
    .replace(/[.\s]+$/, '');

  return name === '' || WINDOWS_RESERVED_NAME_RE.test(name) ? fallback : name;
}

/** Keeps a package off the library, the databases and the settings, however the way there is spelt. */
export async function isAllowedExportDestination(
  destPath: string,
  extension: string,
  userDataPath: string,
): Promise<boolean> {
  if (!isAbsolute(destPath) || extOf(destPath) !== extension) return false;

  const folder = await realpath(dirname(destPath)).catch(() => null);
  const dataFolder = await realpath(userDataPath);
  if (!folder || isPathWithinBase(folder.toLowerCase(), dataFolder.toLowerCase())) return false;

  return !(await stat(destPath).catch(() => null))?.isDirectory();
}

import { mkdirSync, realpathSync } from 'node:fs';
import { realpath } from 'node:fs/promises';
import { join, normalize, resolve, sep } from 'node:path';

/** Relative paths are stored, compared and returned with forward slashes on every system. */
export function toPosixRelPath(relPath: string): string {
  return relPath.replaceAll('\\', '/');
}

/** A lexical test that follows no links: only for paths already validated or built by the program. */
export function isPathWithinBase(absPath: string, baseDir: string): boolean {
  const path = resolve(absPath);
  const base = resolve(baseDir);
  return path === base || path.startsWith(base + sep);
}

/** The real location of an untrusted relative path, which must exist and lie inside the data folder. */
export async function resolveUserDataPath(relPath: unknown, userDataPath: string): Promise<string> {
  const target = join(userDataPath, requireRelativePath(relPath));
  const [realBase, realTarget] = await Promise.all([realpath(userDataPath), realpath(target)]);

  if (!isPathWithinBase(realTarget, realBase)) throw new Error('Path escapes sandbox');
  return realTarget;
}

/** For callers that cannot wait for the file system. It cannot see an escape through a link. */
export function sanitizeRelativePathSync(relPath: unknown): string {
  const posixPath = requireRelativePath(relPath);

  if (normalize(posixPath).startsWith('..')) throw new Error('Path traversal detected');
  return posixPath;
}

/** Makes the folder if it is missing and gives its one real spelling, with links and short names resolved. */
export function canonicalDirPathSync(dir: string): string {
  mkdirSync(dir, { recursive: true });
  return realpathSync.native(dir);
}

function requireRelativePath(relPath: unknown): string {
  if (typeof relPath !== 'string' || relPath === '') throw new Error('Path must be a non-empty string');

  const posixPath = toPosixRelPath(relPath);
  if (/^(\/|[a-z]:)/i.test(posixPath)) throw new Error('Absolute paths not allowed');
  return posixPath;
}

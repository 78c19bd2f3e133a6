import { resolve } from 'node:path';
import type { CloudStatus } from '@shared/import/importedSong';
import { walkBounded } from './crawl';

const COUNT_LIMITS = { maxDepth: 4, maxDirs: 2000 };
const COUNT_BUDGET_MS = 1000;

/** Tested in order, on a path with forward slashes that ends in one. */
const CLOUD_ROOTS: [RegExp, string][] = [
  [/Library\/Mobile Documents/i, 'iCloud Drive'],
  [/Library\/CloudStorage\/OneDrive/i, 'OneDrive'],
  [/Library\/CloudStorage\/GoogleDrive/i, 'Google Drive'],
  [/Library\/CloudStorage\/Dropbox/i, 'Dropbox'],
  [/Library\/CloudStorage\/Box/i, 'Box'],
  [/\/iCloud ?Drive\//i, 'iCloud Drive'],
  [/\/OneDrive( -|\/)/i, 'OneDrive'],
  [/\/(Google ?Drive|My Drive|Shared drives)\//i, 'Google Drive'],
  [/\/Dropbox\//i, 'Dropbox'],
  [/\/Box( Sync)?\//i, 'Box'],
];

export function detectCloudProvider(path: string): string | undefined {
  const slashed = `/${path.replaceAll('\\', '/')}/`;
  const known = CLOUD_ROOTS.find(([pattern]) => pattern.test(slashed))?.[1];
  return known ?? (/Library\/CloudStorage\/([^/-]*)/i.exec(slashed)?.[1]?.trim() || undefined);
}

/** The name of the file that an iCloud placeholder stands for. Other drives' placeholders look like real files. */
export function evictedRealName(name: string): string | undefined {
  return /^\.(.+)\.icloud$/i.exec(name)?.[1];
}

/** Which cloud drive holds a library, if any, and how many of its songs are not on this computer. */
export async function describeCloudStatus(
  libraryPath: string,
  songFile: RegExp,
): Promise<CloudStatus | undefined> {
  const provider = detectCloudProvider(resolve(libraryPath));
  if (!provider) return undefined;

  let notDownloadedCount = 0;
  for await (const { files } of walkBounded([libraryPath], {
    ...COUNT_LIMITS,
    deadline: Date.now() + COUNT_BUDGET_MS,
  })) {
    notDownloadedCount += files.filter((name) => songFile.test(evictedRealName(name) ?? '')).length;
  }
  return { provider, notDownloadedCount };
}

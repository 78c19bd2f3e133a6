import type { Dirent } from 'node:fs';
import { readdir } from 'node:fs/promises';
import { join } from 'node:path';
import type { ImportedSong } from '@shared/import/importedSong';
import { ZipTooLargeError } from './formats/zipReadBudget';
import type { NoticeList } from './NoticeList';

/** A folder that cannot be listed counts as empty. */
export function listFolder(folder: string): Promise<Dirent[]> {
  return readdir(folder, { withFileTypes: true }).catch(() => []);
}

/** The regular files below a folder, depth first. Links are never followed. */
export async function collectFiles(
  root: string,
  { maxDepth = Number.POSITIVE_INFINITY, maxFiles = Number.POSITIVE_INFINITY } = {},
): Promise<string[]> {
  const files: string[] = [];

  async function walk(folder: string, depth: number): Promise<void> {
    for (const entry of await listFolder(folder)) {
      if (files.length >= maxFiles) return;

      if (entry.isFile()) files.push(join(folder, entry.name));
      else if (entry.isDirectory() && depth < maxDepth) await walk(join(folder, entry.name), depth + 1);
    }
  }

  await walk(root, 0);
  return files;
}

/** Reads one source after another. One that fails is counted and never stops the rest; an item without slides is left out. */
export async function readEach<Source>(
  sources: readonly Source[],
  notices: NoticeList,
  read: (source: Source) => Promise<ImportedSong | ImportedSong[]>,
): Promise<ImportedSong[]> {
  const items: ImportedSong[] = [];

  for (const source of sources) {
    try {
      items.push(...[await read(source)].flat());
    } catch (error) {
      notices.count(error instanceof ZipTooLargeError ? 'too-large' : 'skipped-files');
    }
  }
  return items.filter(({ slides }) => slides.length > 0);
}

/** A file's name without folder or extension. Composed, since macOS stores accents and Hangul taken apart. */
export function fileStem(path: string): string {
  return path
    .replace(/^.*[/\\]/s, '')
    .replace(/\.[^.]*$/, '')
    .normalize('NFC');
}

/** Text in UTF-8, or in whatever its byte-order mark says. */
export function decodeText(bytes: Buffer): string {
  const mark = bytes.toString('hex', 0, 2);
  const encoding = { fffe: 'utf-16le', feff: 'utf-16be' }[mark] ?? 'utf-8';
  return new TextDecoder(encoding).decode(bytes);
}

import type { Dirent } from 'node:fs';
import { readdir, readFile, stat } from 'node:fs/promises';
import { join } from 'node:path';
import type { ImportedSong } from '@shared/import/importedSong';
import { createPacer } from '@shared/utils/createPacer';
import { MAX_DOCUMENT_BYTES } from './formats/readLimits';
import { ZipTooLargeError } from './formats/zipReadBudget';
import type { NoticeList } from './NoticeList';

type OnUnreadable = (folder: string, error: unknown) => void;

interface CollectOptions {
  maxDepth?: number;
  maxFiles?: number;
  /** Whether a link to a file counts as that file. */
  withLinks?: boolean;
  onUnreadable?: OnUnreadable;
}

/**
 * What a system or a program puts beside a document, under its name: the `._` twin that a Mac writes to a USB drive
 * or a ZIP archive, and the `~$` lock of a deck that is open. Neither is a song that failed.
 */
export function isCompanionFile(path: string): boolean {
  return /(^|[/\\])(\._|~\$)[^/\\]*$/.test(path);
}

/** A folder that cannot be listed counts as empty. */
export function listFolder(folder: string, onUnreadable?: OnUnreadable): Promise<Dirent[]> {
  return readdir(folder, { withFileTypes: true }).catch((error: unknown) => {
    onUnreadable?.(folder, error);
    return [];
  });
}

export async function readDocument(path: string): Promise<Buffer> {
  if ((await stat(path)).size > MAX_DOCUMENT_BYTES)
    throw new Error('The file is larger than any presentation');
  return readFile(path);
}

export function isFile(path: string): Promise<boolean> {
  return stat(path).then(
    (stats) => stats.isFile(),
    () => false,
  );
}

/** The files below a folder, depth first. A link to a folder is never followed. */
export async function collectFiles(
  root: string,
  {
    maxDepth = Number.POSITIVE_INFINITY,
    maxFiles = Number.POSITIVE_INFINITY,
    withLinks,
    onUnreadable,
  }: CollectOptions = {},
): Promise<string[]> {
  const files: string[] = [];

  async function walk(folder: string, depth: number): Promise<void> {
    for (const entry of await listFolder(folder, onUnreadable)) {
      if (files.length >= maxFiles) return;

      const path = join(folder, entry.name);
      if (entry.isDirectory()) {
        if (depth < maxDepth) await walk(path, depth + 1);
      } else if (!isCompanionFile(entry.name) && (entry.isFile() || (withLinks && (await isFile(path))))) {
        files.push(path);
      }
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
  const pace = createPacer();

  for (const source of sources) {
    await pace();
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

const UNREADABLE = '\ufffd';

/** Text in UTF-8, or in whatever its byte-order mark says. */
export function decodeText(bytes: Buffer): string {
  const mark = bytes.toString('hex', 0, 2);
  const encoding = { fffe: 'utf-16le', feff: 'utf-16be' }[mark] ?? 'utf-8';
  const text = new TextDecoder(encoding).decode(bytes);

  // Where no letter beyond ASCII is whole, the file is no UTF-8 but what older Windows editors save.
  const isWesternWindows = text.includes(UNREADABLE) && !/[^\0-\x7f\ufffd]/.test(text);
  return isWesternWindows ? new TextDecoder('windows-1252').decode(bytes) : text;
}

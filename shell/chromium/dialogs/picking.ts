/*
 * Decides what a picker shows and what the text in its name field leads to. `listFolder` supplies
 * the entries of a folder, and `choose` turns text into a folder to enter, a refusal, a file that
 * would be replaced or the chosen paths. Both look at the disk anew on each call and keep no state
 * between calls.
 */
import { readdirSync, statSync } from 'node:fs';
import { basename, dirname, extname, join, resolve } from 'node:path';
import type { FileFilter } from '../../dialogs';
import type { Choice, FolderListing, PickerRequest } from './dialogRequest';

/**
 * Links are followed, so a link to a folder is a folder. A broken link or a path that cannot be
 * looked up is 'missing', and whatever else is no folder counts as a file.
 */
export function kindOf(path: string): 'folder' | 'file' | 'missing' {
  try {
    return statSync(path).isDirectory() ? 'folder' : 'file';
  } catch {
    return 'missing';
  }
}

/**
 * The extensions of all filters are pooled, and one match is enough. Without any extensions every
 * name passes.
 */
function passes(name: string, filters: FileFilter[]): boolean {
  const extensions = filters.flatMap((filter) => filter.extensions);
  const matches = (extension: string) => extension === '*' || name.toLowerCase().endsWith(`.${extension}`);
  return extensions.length === 0 || extensions.some(matches);
}

export function listFolder(folder: string, { mode, filters }: PickerRequest): FolderListing {
  // Folders stay whatever the filters say, so that the user can move through them. They sort
  // first, and numbers sort by value: `take2` comes before `take10`.
  const entries = readdirSync(folder)
    .filter((name) => !name.startsWith('.'))
    .map((name) => ({ name, path: join(folder, name), isFolder: kindOf(join(folder, name)) === 'folder' }))
    .filter(({ name, isFolder }) => isFolder || (mode !== 'folder' && passes(name, filters)))
    .sort(
      (a, b) =>
        Number(b.isFolder) - Number(a.isFolder) || a.name.localeCompare(b.name, 'en', { numeric: true }),
    );

  // The root of a drive is its own parent, so going up ends there.
  return { folder, parent: dirname(folder), entries };
}

/** One name, or several in double quotes. */
function namesIn(text: string): string[] {
  const quoted = [...text.matchAll(/"([^"]+)"/g)].flatMap(([, name]) => name ?? []);
  return quoted.length > 0 ? quoted : [text.trim()];
}

function chooseSaveTarget(typed: string, filters: FileFilter[]): Choice {
  const extension = filters[0]?.extensions[0] ?? '*';
  // The extension is added before the look at the disk, so that the warning concerns the path that
  // is returned. If the first filter begins with `mid`, `song` becomes `song.mid`, while
  // `song.txt` stays.
  const path = extname(typed) || extension === '*' ? typed : `${typed}.${extension}`;

  if (kindOf(dirname(path)) !== 'folder')
    return { outcome: 'refused', reason: 'That folder does not exist.' };
  return { outcome: kindOf(path) === 'missing' ? 'chosen' : 'would-replace', paths: [path] };
}

/** Decides what the text in a picker's name field means in `folder`. */
export function choose(text: string, folder: string, { mode, filters }: PickerRequest): Choice {
  // An absolute name ignores `folder`, and empty text resolves to `folder` itself. The button on
  // an empty field therefore chooses the folder on show in folder mode, and enters it again in the
  // others.
  const paths = namesIn(text).map((name) => resolve(folder, name));
  // `namesIn` gives at least one name, so the fallback only satisfies the type.
  const [first = folder] = paths;

  // This must come before the save branch, which would take the folder's name for that of a file.
  if (mode !== 'folder' && paths.length === 1 && kindOf(first) === 'folder') {
    return { outcome: 'enter', folder: first };
  }
  if (mode !== 'files' && paths.length > 1) return { outcome: 'refused', reason: 'Choose only one.' };
  if (mode === 'save') return chooseSaveTarget(first, filters);

  const wanted = mode === 'folder' ? 'folder' : 'file';
  const wrong = paths.find((path) => kindOf(path) !== wanted);
  if (wrong) return { outcome: 'refused', reason: `There is no ${wanted} named "${basename(wrong)}".` };
  return { outcome: 'chosen', paths };
}

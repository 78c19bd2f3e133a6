import { parseReference } from '@shared/bible/referenceParser';

// ProPresenter names a presentation's file after it, with "_" for the characters a file name cannot hold.
const FILE_NAME_REPLACED_CHARS = /[:|"]/g;

/** "John 3_16" becomes "John 3:16", but only where that makes a citation. */
export function restoreProPresenterTitle(name: string): string {
  const restored = name.replace(/(\d)_(\d)/g, '$1:$2');
  return restored !== name && parseReference(restored).success ? restored : name;
}

function trimStrayQuotes(name: string): string {
  return /[^"\s](?:.*[^"\s])?/s.exec(name)?.[0] ?? '';
}

/** The file name decides, as in ProPresenter 7 itself: the internal name is often "Untitled", or out of date. */
export function proPresenterTitle(fileStem: string, internalName = ''): string {
  const stem = fileStem.trim();
  const name = internalName.trim();
  const unquoted = trimStrayQuotes(name);

  if (stem === '') return restoreProPresenterTitle(unquoted);
  if (unquoted && name !== stem && name.replace(FILE_NAME_REPLACED_CHARS, '_') === stem) return unquoted;
  return restoreProPresenterTitle(stem.replace(/_+$/, '').trim());
}

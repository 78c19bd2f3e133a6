const collator = new Intl.Collator(undefined, { numeric: true, sensitivity: 'base' });

/** The order of every list of names: letter case and accents aside, with "2" before "10". */
export function compareLibraryNames(a: string, b: string): number {
  return collator.compare(a, b);
}

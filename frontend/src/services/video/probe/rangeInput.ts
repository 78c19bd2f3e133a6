import type { MediaRange } from '@shared/bridge/mediaNormalize';
import { ALL_FORMATS, CustomSource, Input } from 'mediabunny';

export type ReadRange = (start: number, end: number) => Promise<MediaRange>;

/** A video that is read piece by piece, as the toolkit asks. An empty range must answer the file's size. */
export function openRangeInput(readRange: ReadRange): Input {
  const source = new CustomSource({
    getSize: async () => (await readRange(0, 0)).totalSize,
    read: async (start, end) => (await readRange(start, end)).bytes,
    prefetchProfile: 'fileSystem',
    // A read ahead that fails matters only once those bytes are asked for, and it then fails again.
    handleUnhandledError: () => {},
  });

  return new Input({ source, formats: ALL_FORMATS });
}

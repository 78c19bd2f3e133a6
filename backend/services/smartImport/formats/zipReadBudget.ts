const MIB = 1024 ** 2;

/** Real slide and song parts are a few kilobytes, and rarely more than a few megabytes. */
const DEFAULT_ZIP_READ_LIMITS = { maxEntryBytes: 64 * MIB, maxTotalBytes: 256 * MIB };

/** Kept apart from damage, because the operator can do something about it: split the file. */
export class ZipTooLargeError extends Error {
  override readonly name = 'ZipTooLargeError';

  constructor() {
    super('This file unpacks to more data than Orvane will import.');
  }
}

/** Bounds what is inflated from one archive. Parts that are never read, such as videos, cost nothing. */
export function createZipReadBudget({ maxEntryBytes, maxTotalBytes } = DEFAULT_ZIP_READ_LIMITS) {
  let total = 0;

  return {
    claim({ size, compressedSize }: { size: number; compressedSize: number }): void {
      const isUnbounded = size === 0 && compressedSize > 0;
      // The packed bytes are read too, and many entries may point at the same ones.
      const cost = Math.max(size, compressedSize);
      if (isUnbounded || cost > maxEntryBytes || total + cost > maxTotalBytes) throw new ZipTooLargeError();
      total += cost;
    },
  };
}

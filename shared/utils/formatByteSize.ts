const UNITS = ['B', 'KB', 'MB', 'GB', 'TB'];

/** "512 B", "1.5 MB", "240 MB". */
export function formatByteSize(bytes: number): string {
  // 1536 bytes give step 1 and "1.5 KB"; the floor of 1 keeps zero out of the logarithm.
  const step = Math.min(Math.floor(Math.log2(Math.max(bytes, 1)) / 10), UNITS.length - 1);
  const size = bytes / 1024 ** step;

  return `${Number(size.toFixed(size < 10 ? 1 : 0))} ${UNITS[step]}`;
}

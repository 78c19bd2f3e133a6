import { open } from 'node:fs/promises';

/** The first `length` bytes of a file, or all of a shorter one. */
export async function readFileHead(path: string, length: number): Promise<Buffer<ArrayBuffer>> {
  await using file = await open(path);

  const head = Buffer.alloc(Math.min(length, (await file.stat()).size));
  const { bytesRead } = await file.read(head, 0, head.length, 0);

  return head.subarray(0, bytesRead);
}

import { type FileHandle, open } from 'node:fs/promises';
import { inflateRawSync } from 'node:zlib';
import { createZipReadBudget } from './zipReadBudget';

// Our own reader, because ProPresenter's bundles have end records that miss by their own length, which
// strict readers refuse, and because a deck's gigabyte of video should never be loaded to get at its text.

const LOCAL_HEADER = 0x04034b50;
const DIRECTORY_HEADER = 0x02014b50;
const ZIP64_END_RECORD = 0x06064b50;
const END_RECORD = Buffer.from('PK\x05\x06', 'latin1');

const LOCAL_HEADER_BYTES = 30;
const DIRECTORY_HEADER_BYTES = 46;
const END_RECORD_BYTES = 22;
const ZIP64_END_BYTES = 56 + 20;
const ALL_END_RECORDS_BYTES = ZIP64_END_BYTES + END_RECORD_BYTES;
const MAX_COMMENT_BYTES = 0xffff;
const MAX_DIRECTORY_BYTES = 64 * 1024 ** 2;

const SEE_ZIP64_FIELD = 0xffffffff;
const STORED = 0;
const DEFLATED = 8;

export interface ZipEntry {
  /** As written in the archive. It may be any path at all, so it is only ever used as a label. */
  name: string;
  size: number;
  compressedSize: number;
  method: number;
  headerOffset: number;
}

export interface ZipArchive {
  entries: ZipEntry[];
  /** Rejects with `ZipTooLargeError` when the entry does not fit the archive's budget. */
  read(entry: ZipEntry): Promise<Buffer>;
}

export async function withZipArchive<T>(path: string, work: (zip: ZipArchive) => Promise<T>): Promise<T> {
  const file = await open(path);
  try {
    const budget = createZipReadBudget();
    return await work({
      entries: await readDirectory(file),
      async read(entry) {
        budget.claim(entry);
        return readEntry(file, entry);
      },
    });
  } finally {
    await file.close();
  }
}

async function readAt(file: FileHandle, position: number, length: number): Promise<Buffer> {
  const { buffer, bytesRead } = await file.read(Buffer.alloc(length), 0, length, position);
  return buffer.subarray(0, bytesRead);
}

/** Where the directory really ends, and where the end records claim that it starts. */
async function readEndRecords(file: FileHandle) {
  const { size } = await file.stat();
  const tailStart = Math.max(0, size - ALL_END_RECORDS_BYTES - MAX_COMMENT_BYTES);
  const tail = await readAt(file, tailStart, size - tailStart);

  const at = tail.lastIndexOf(END_RECORD, -END_RECORD_BYTES);
  if (at < 0) throw new Error('Not a ZIP archive');

  const at64 = at - ZIP64_END_BYTES;
  return at64 >= 0 && tail.readUInt32LE(at64) === ZIP64_END_RECORD
    ? {
        end: tailStart + at64,
        length: Number(tail.readBigUInt64LE(at64 + 40)),
        start: Number(tail.readBigUInt64LE(at64 + 48)),
      }
    : { end: tailStart + at, length: tail.readUInt32LE(at + 12), start: tail.readUInt32LE(at + 16) };
}

async function readDirectory(file: FileHandle): Promise<ZipEntry[]> {
  const { start, length, end } = await readEndRecords(file);
  const guesses = [start, end - length, start - ALL_END_RECORDS_BYTES, start + ALL_END_RECORDS_BYTES];

  // The earliest guess first: a later one could fall on the header of a later entry.
  for (const guess of guesses.sort((a, b) => a - b)) {
    if (guess < 0 || guess >= end || end - guess > MAX_DIRECTORY_BYTES) continue;

    const entries = parseDirectory(await readAt(file, guess, end - guess));
    if (entries.length > 0) return entries;
  }
  throw new Error('The ZIP archive has no directory');
}

function parseDirectory(directory: Buffer): ZipEntry[] {
  const entries: ZipEntry[] = [];
  let at = 0;

  while (at + DIRECTORY_HEADER_BYTES <= directory.length && directory.readUInt32LE(at) === DIRECTORY_HEADER) {
    const nameEnd = at + DIRECTORY_HEADER_BYTES + directory.readUInt16LE(at + 28);
    const extraEnd = nameEnd + directory.readUInt16LE(at + 30);
    const wideValues = zip64Values(directory.subarray(nameEnd, extraEnd));

    // The wide values stand in this order, each only when its own field is too small.
    const [size = 0, compressedSize = 0, headerOffset = 0] = [24, 20, 42]
      .map((offset) => directory.readUInt32LE(at + offset))
      .map((value) => (value === SEE_ZIP64_FIELD ? (wideValues.shift() ?? value) : value));

    const name = directory.toString('utf8', at + DIRECTORY_HEADER_BYTES, nameEnd);
    entries.push({ name, size, compressedSize, headerOffset, method: directory.readUInt16LE(at + 10) });
    at = extraEnd + directory.readUInt16LE(at + 32);
  }
  return entries;
}

function zip64Values(extra: Buffer): number[] {
  for (let at = 0; at + 4 <= extra.length; at += 4 + extra.readUInt16LE(at + 2)) {
    if (extra.readUInt16LE(at) !== 1) continue;

    const data = extra.subarray(at + 4, at + 4 + extra.readUInt16LE(at + 2));
    return Array.from({ length: Math.floor(data.length / 8) }, (_, index) =>
      Number(data.readBigUInt64LE(index * 8)),
    );
  }
  return [];
}

async function readEntry(
  file: FileHandle,
  { headerOffset, size, compressedSize, method }: ZipEntry,
): Promise<Buffer> {
  const header = await readAt(file, headerOffset, LOCAL_HEADER_BYTES);
  if (header.readUInt32LE(0) !== LOCAL_HEADER) throw new Error('The ZIP entry is damaged');

  const dataStart = headerOffset + LOCAL_HEADER_BYTES + header.readUInt16LE(26) + header.readUInt16LE(28);
  const data = await readAt(file, dataStart, compressedSize);
  if (method === STORED && data.length < size) throw new Error('The ZIP entry is cut short');
  if (size === 0 || method === STORED) return data.subarray(0, size);
  if (method !== DEFLATED) throw new Error('The ZIP entry uses an unknown compression');

  // The budget saw only the declared size, so an entry that lies about it stops here.
  return inflateRawSync(data, { maxOutputLength: size });
}

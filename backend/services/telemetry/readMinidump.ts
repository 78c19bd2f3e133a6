/** All that a report takes from a dump. The rest is memory, which may hold the church's own words. */
interface CrashSite {
  /** As the system numbers them: a signal, or an exception of Windows or the Mac. */
  code: string;
  /** The file of the program, the system or a driver, and how far into it. */
  place: string;
}

const SIGNATURE = 0x504d444d;
const STREAM = { modules: 4, exception: 6, system: 7 };

const MODULE_BYTES = 108;
/** Where a processor's registers, as dumps hold them, have the address of the instruction. */
const INSTRUCTION_AT: Partial<Record<number, number>> = { 9: 248, 12: 264 };

/** Reads the format that Windows and every Chromium write. Throws when the file is cut off or is no dump. */
export function readMinidump(dump: Buffer): CrashSite {
  if (dump.readUInt32LE(0) !== SIGNATURE) throw new Error('Not a dump');

  const exception = findStream(dump, STREAM.exception);
  const architecture = dump.readUInt16LE(findStream(dump, STREAM.system));
  const registers = dump.readUInt32LE(exception + 164);
  const instruction = dump.readBigUInt64LE(registers + (INSTRUCTION_AT[architecture] ?? Number.NaN));

  return {
    code: `0x${dump.readUInt32LE(exception + 8).toString(16)}`,
    place: placeOf(dump, instruction),
  };
}

function findStream(dump: Buffer, wanted: number): number {
  const count = dump.readUInt32LE(8);
  const directory = dump.readUInt32LE(12);

  for (let entry = directory; entry < directory + count * 12; entry += 12) {
    if (dump.readUInt32LE(entry) === wanted) return dump.readUInt32LE(entry + 8);
  }
  throw new Error(`The dump has no stream ${wanted}`);
}

function placeOf(dump: Buffer, address: bigint): string {
  const list = findStream(dump, STREAM.modules);
  const first = list + 4;

  for (let entry = first; entry < first + dump.readUInt32LE(list) * MODULE_BYTES; entry += MODULE_BYTES) {
    const offset = address - dump.readBigUInt64LE(entry);
    if (offset < 0n || offset >= dump.readUInt32LE(entry + 8)) continue;

    const name = dump.readUInt32LE(entry + 20);
    const path = dump.toString('utf16le', name + 4, name + 4 + dump.readUInt32LE(name));
    return `${path.slice(Math.max(path.lastIndexOf('/'), path.lastIndexOf('\\')) + 1)}+0x${offset.toString(16)}`;
  }
  return 'no known file';
}

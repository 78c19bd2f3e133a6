/*
 * Writes small handmade crash dumps into a temporary folder and checks what is logged about them
 * and which files are left. Each dump holds only the few fields needed to place the crash in a
 * loaded file.
 */
import { mkdirSync, readdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { tempFolder } from '@backend/testing/tempFolder';
import { addMainErrorSink } from '@backend/utils/logger';
import { expect, it } from 'vitest';
import { reportNativeCrashes } from './nativeCrashes';

const DRIVER = 'C:\\Windows\\System32\\nvoglv64.dll';

/** Of a 64-bit PC, with one file loaded at 0x7ff000000000, and a song in its memory. */
function makeDump(instruction: bigint): Buffer {
  const dump = Buffer.alloc(1200);
  // Offsets chosen for this dump, far enough apart that the parts do not overlap.
  const [system, exception, registers, modules, name] = [100, 200, 400, 700, 900];

  dump.write('MDMP');
  dump.writeUInt32LE(3, 8);
  dump.writeUInt32LE(32, 12);
  for (const [index, [type, at]] of Object.entries([
    [7, system],
    [6, exception],
    [4, modules],
  ] as const)) {
    // The directory starts at byte 32, as the header says, with 12 bytes an entry: 32, 44 and 56.
    // The position of each part stands 8 bytes into its entry.
    dump.writeUInt32LE(type, 32 + 12 * Number(index));
    dump.writeUInt32LE(at, 32 + 12 * Number(index) + 8);
  }
  dump.writeUInt16LE(9, system);
  dump.writeUInt32LE(0xc0000005, exception + 8);
  dump.writeUInt32LE(registers, exception + 164);
  dump.writeBigUInt64LE(instruction, registers + 248);
  dump.writeUInt32LE(1, modules);
  dump.writeBigUInt64LE(0x7ff000000000n, modules + 4);
  dump.writeUInt32LE(0x10000, modules + 4 + 8);
  dump.writeUInt32LE(name, modules + 4 + 20);
  // The length is in bytes, two for each UTF-16 character.
  dump.writeUInt32LE(DRIVER.length * 2, name);
  dump.write(DRIVER, name + 4, 'utf16le');
  dump.write('Amazing grace', 1100);
  return dump;
}

it('tells where a process crashed, once, and nothing while nothing may be told', async () => {
  const folder = tempFolder();
  const dumps = join(folder, 'reports');
  const told: unknown[] = [];
  const stop = addMainErrorSink((_context, _message, error) => told.push(error?.stack));
  mkdirSync(dumps);

  writeFileSync(join(dumps, 'secret.dmp'), makeDump(0x7ff000001234n));
  await reportNativeCrashes(folder, false);
  // Cut at byte 500, before the module list at 700. It must add no report and not keep the other
  // dumps from being read.
  writeFileSync(join(dumps, 'cut-off.dmp'), makeDump(0x7ff000001234n).subarray(0, 500));
  writeFileSync(join(dumps, 'driver.dmp'), makeDump(0x7ff000001234n));
  // The file takes up 0x10000 bytes from 0x7ff000000000, so this address is the first one past its
  // end.
  writeFileSync(join(dumps, 'elsewhere.dmp'), makeDump(0x7ff000010000n));
  writeFileSync(join(folder, 'settings.dat'), '');
  await reportNativeCrashes(folder, true);
  // The second run finds nothing to tell, as the first deleted the dumps.
  await reportNativeCrashes(folder, true);
  stop();

  expect(told).toEqual([
    'NativeCrash: 0xc0000005 in nvoglv64.dll+0x1234',
    'NativeCrash: 0xc0000005 in no known file',
  ]);
  expect(readdirSync(folder, { recursive: true })).toEqual(['reports', 'settings.dat']);
});

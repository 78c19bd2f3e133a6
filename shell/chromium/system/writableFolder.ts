import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

export function isWritableFolder(folder: string): boolean {
  const path = join(folder, `write-check-${process.pid}.tmp`);

  try {
    mkdirSync(folder, { recursive: true });
    writeFileSync(path, '');
    rmSync(path);
    return true;
  } catch {
    return false;
  }
}

/** A browser does not start on a profile that it cannot write to, and without one nobody can be told why. */
export function writableOrTemporary(folder: string): string {
  if (isWritableFolder(folder)) return folder;

  const temporary = mkdtempSync(join(tmpdir(), 'orvane-temporary-'));
  process.once('exit', () => rmSync(temporary, { recursive: true, force: true, maxRetries: 3 }));
  return temporary;
}

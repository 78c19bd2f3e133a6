import { existsSync, readdirSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { setImmediate } from 'node:timers/promises';
import type { MediaIndex } from '../mediaIndex/MediaIndex';
import { mastersAmong } from './itemFolders';

/** Between two such runs, the main process serves whatever else is waiting. */
const ROWS_CHECKED_AT_ONCE = 100;

/**
 * Marks the items whose master somebody has taken out of the folder, perhaps a virus scanner, and those that have it back.
 * Answers whether there were any.
 */
export async function noteLostMasters({
  root,
  index,
}: {
  root: string;
  index: MediaIndex;
}): Promise<boolean> {
  let hasChanged = false;
  for (const [place, { id, relPath, broken }] of index.getAll().entries()) {
    if (place % ROWS_CHECKED_AT_ONCE === 0) await setImmediate();

    const isLost = !existsSync(join(dirname(root), relPath)) && hasLostMaster(join(root, id));
    if (isLost === broken) continue;

    index.setBroken(id, isLost);
    hasChanged = true;
  }
  return hasChanged;
}

/** A video that was just converted has its master under another name, and a folder that is gone may be in the trash. */
function hasLostMaster(itemDir: string): boolean {
  try {
    return mastersAmong(readdirSync(itemDir)).length === 0;
  } catch {
    return false;
  }
}

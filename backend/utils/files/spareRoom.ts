import { randomBytes } from 'node:crypto';
import { existsSync, statfsSync } from 'node:fs';
import { open, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { errorFields } from '@shared/utils/errorName';
import { fileLogger as log } from '../fileLogger';
import { removeQuietly } from './removeQuietly';
import { removeWithRetrySync } from './renameWithRetry';

const MIB = 1024 ** 2;
const BLOCK_MIB = 32;
/** A small disk has better uses for it. */
const ROOM_TO_TAKE_SOME_MIB = 1024;

const BLOCKS = ['spare-room-1.bin', 'spare-room-2.bin', 'spare-room-3.bin'];

/** Whoever needs room leaves a block to those after it. */
const NEEDS = {
  /** A save has failed. Under a quota that happens while the disk itself has room. */
  save: { blocks: 1, belowMib: Number.POSITIVE_INFINITY },
  quit: { blocks: 2, belowMib: 8 },
  start: { blocks: 3, belowMib: BLOCK_MIB },
};

function freeMibIn(folder: string): number {
  const { bavail, bsize } = statfsSync(folder);
  return (bavail * bsize) / MIB;
}

/**
 * On a full disk the service could neither be opened nor saved, and the web engine drops every setting of the page once
 * it cannot store them. So the program keeps files for no other sake than to give back their room, one at a time.
 */
export function giveBackSpareRoom(folder: string, need: keyof typeof NEEDS, freeMib = freeMibIn): boolean {
  const { blocks, belowMib } = NEEDS[need];
  try {
    const paths = BLOCKS.slice(0, blocks).map((name) => join(folder, name));
    const block = paths.find(existsSync);
    if (!block || freeMib(folder) >= belowMib) return false;

    removeWithRetrySync(block);
    return true;
  } catch (error) {
    log.warn('Spare room could not be given back', errorFields(error));
    return false;
  }
}

/** Whether there is hardly more than what was given back. */
export function isAlmostFull(folder: string): boolean {
  try {
    return freeMibIn(folder) < 2 * BLOCK_MIB;
  } catch (error) {
    log.warn('Free space could not be read', errorFields(error));
    return false;
  }
}

export async function keepSpareRoom(folder: string, freeMib = freeMibIn): Promise<void> {
  try {
    for (const name of BLOCKS)
      if (freeMib(folder) > ROOM_TO_TAKE_SOME_MIB) await keepBlock(join(folder, name));
  } catch (error) {
    log.warn('Spare room could not be kept', errorFields(error));
  }
}

async function keepBlock(path: string): Promise<void> {
  const kept = await stat(path).catch(() => null);
  if (kept?.size === BLOCK_MIB * MIB) return;

  try {
    await fill(path);
  } catch (error) {
    // Under a quota there was less room than the disk has, and half a block would take the last of it.
    await removeQuietly(path);
    throw error;
  }
}

async function fill(path: string): Promise<void> {
  // Random, so that a disk that compresses really sets the room aside.
  const noise = randomBytes(MIB);
  await using file = await open(path, 'w');
  for (let written = 0; written < BLOCK_MIB; written++) await file.write(noise);
}

import { join } from 'node:path';
import { createLogger } from '@backend/utils/logger';
import { errorFields } from '@shared/utils/errorName';
import pLimit from 'p-limit';
import { indexEntryOf } from './item/indexEntryOf';
import { FOLDERS_AT_ONCE } from './item/itemFolders';
import { finalizeLostNames, isLostMediaName } from './item/lostNames';
import { type MediaItemInfo, readMediaItemInfo } from './item/mediaItemInfo';
import type { MediaIndexEntry, MediaIndexRow } from './mediaIndex/indexRecords';

const log = createLogger('MediaLibrary');

export interface WalkedItem {
  entry: MediaIndexEntry;
  /** Null for a broken item, whose entry is its last known row. */
  info: MediaItemInfo | null;
}

async function walkFolder(root: string, id: string, row: MediaIndexRow | undefined): Promise<WalkedItem[]> {
  try {
    const info = await readMediaItemInfo(join(root, id), id);
    if (info) return [{ info, entry: await indexEntryOf(info, row?.addedAt) }];

    // A known item whose master went missing stays in sight, so that the operator can relink it.
    return row ? [{ info, entry: { ...row, thumbRelPath: null, broken: true } }] : [];
  } catch (error) {
    log.warn('[MediaHandler] Error reading media item', { id, ...errorFields(error) });
    return [];
  }
}

/** Reads the given item folders, in their order. `rows` supplies what the disk cannot say. */
export async function walkLibrary(
  root: string,
  ids: readonly string[],
  rows: ReadonlyMap<string, MediaIndexRow>,
): Promise<WalkedItem[]> {
  const items = (await pLimit(FOLDERS_AT_ONCE).map(ids, (id) => walkFolder(root, id, rows.get(id)))).flat();

  const broken = items.filter(({ info }) => !info).length;
  if (broken > 0)
    log.info('[MediaHandler] Surfaced items as broken (index row survives, original file missing)', {
      count: broken,
    });

  finalizeLostNames(items.filter(({ info }) => info && isLostMediaName(info)).map(({ entry }) => entry));
  return items;
}

export function rowsById(rows: readonly MediaIndexRow[]): Map<string, MediaIndexRow> {
  return new Map(rows.map((row) => [row.id, row]));
}

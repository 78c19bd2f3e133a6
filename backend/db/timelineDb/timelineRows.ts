/*
 * Moves a whole timeline between memory and the `timeline_items` table, and blanks licensed text
 * in rows already stored. A save flattens groups and slides into rows; a load rebuilds them from
 * two columns, `parent_id` for membership and `position` for order. A NULL `parent_id` marks a
 * top-level entry. Writes run in a transaction, so a failure partway leaves the earlier rows in
 * place.
 */
import { createLogger } from '@backend/utils/logger';
import { slideTextMustGo } from '@shared/bible/licensedSlides';
import type { LicensedTextRemovalPolicy } from '@shared/bible/removalPolicy';
import type { GroupV3 } from '@shared/timeline/group';
import type { SlideV3 } from '@shared/timeline/slide';
import type { TimelineV3 } from '@shared/timeline/timeline';
import { errorFields } from '@shared/utils/errorName';
import { removeRowText } from '../licensedText/slideText';
import type { Connection } from '../sqliteSafety/connection';
import { deserializeToGroupV3, deserializeToSlideV3 } from './v3Adapter/deserialize';
import { COLUMN_NAMES, type SlideRow, type TimelineRow } from './v3Adapter/row';
import { serializeGroupV3, serializeSlideV3 } from './v3Adapter/serialize';
import { validateV3BeforeSave } from './v3Adapter/validate';

const logger = createLogger('TimelineDB');

/**
 * Column names double as parameter names, so a row object must have a property for every entry of
 * COLUMN_NAMES.
 */
const INSERT_ROW = `INSERT INTO timeline_items (${COLUMN_NAMES.join(', ')})
  VALUES (${COLUMN_NAMES.map((column) => `@${column}`).join(', ')})`;

/**
 * Milliseconds matter because this stamp is compared with the one in the newest backup, and two
 * saves can fall in the same second. It is an UPDATE, so it relies on the row that the schema
 * set-up inserts.
 */
const STAMP_SAVE = `UPDATE timeline_metadata
  SET value = strftime('%Y-%m-%d %H:%M:%f', 'now'), updated_at = datetime('now')
  WHERE key = 'last_saved_at'`;

/**
 * Replaces everything in the file, in one transaction. At the size of a service that costs little, and
 * no outdated row can survive it. When it throws, the file is unchanged.
 */
export function saveTimeline(db: Connection, timeline: TimelineV3): void {
  // Checked before the transaction starts, so a refused timeline never reaches the DELETE.
  const { valid, errors } = validateV3BeforeSave(timeline);
  if (!valid) throw new Error(`Timeline validation failed: ${errors.join(', ')}`);

  try {
    const insert = db.prepare(INSERT_ROW);
    db.transaction(() => {
      db.exec('DELETE FROM timeline_items');
      for (const row of rowsOf(timeline)) insert.run(row);
      // Belongs to the same transaction as the rows. An emptied timeline is stamped too, which is
      // what tells it apart from a file that was never saved.
      db.exec(STAMP_SAVE);
    })();
  } catch (error) {
    logger.error('[TimelineDB] SAVE FAILED', {
      ...errorFields(error),
      trigger: 'saveTimeline transaction',
      entries: timeline.timelineOrder.length,
      slides: timeline.slides.size,
      groups: timeline.groups.size,
    });
    throw error;
  }
}

function rowsOf({ timelineOrder, slides, groups }: TimelineV3): TimelineRow[] {
  // A slide with a parent is skipped here, as it belongs to its group's rows. Filtering comes
  // before numbering: for the order slide A, child C, group G, A gets position 0 and G gets 1.
  return timelineOrder
    .filter((id) => groups.has(id) || !slides.get(id)?.parentId)
    .flatMap((id, position) => {
      const group = groups.get(id);
      if (group) return serializeGroupV3(group, position, slides);

      const slide = slides.get(id);
      // An id that matches nothing yields no row but still uses up a position. The gap is
      // harmless, since loading only sorts by position.
      return slide ? [serializeSlideV3(slide, null, position)] : [];
    });
}

/** Children whose group is missing from the file are left behind. */
export function loadTimeline(db: Connection): TimelineV3 {
  const rows = db.prepare<[], TimelineRow>('SELECT * FROM timeline_items ORDER BY position').all();
  // Rows of different parents can be mixed in the sorted result, but grouping keeps their order
  // within each parent.
  const rowsByParent = Map.groupBy(rows, (row) => row.parent_id);
  const topLevel = rowsByParent.get(null) ?? [];

  const slides = new Map<string, SlideV3>();
  const groups = new Map<string, GroupV3>();
  for (const row of topLevel) {
    if (row.type !== 'GROUP') {
      slides.set(row.id, deserializeToSlideV3(row));
      continue;
    }

    // Groups do not nest: a GROUP row that has a parent is left out.
    const childRows = (rowsByParent.get(row.id) ?? []).filter((child) => child.type !== 'GROUP');
    groups.set(row.id, deserializeToGroupV3(row, childRows));
    for (const child of childRows) slides.set(child.id, deserializeToSlideV3(child));
  }
  // Only top-level ids are listed. Children are reached through `childIds` of their group, and
  // their slides are in the same map.
  return { timelineOrder: topLevel.map((row) => row.id), slides, groups };
}

export function readSlideRows(db: Connection): SlideRow[] {
  return db.prepare<[], SlideRow>("SELECT * FROM timeline_items WHERE type != 'GROUP'").all();
}

/** Blanks the text that the policy covers, in the live file or in a kept copy, and counts the rows. */
export function removeLicensedTextRows(db: Connection, policy: LicensedTextRemovalPolicy): number {
  const update = db.prepare('UPDATE timeline_items SET content = ?, metadata = ? WHERE id = ?');

  return db.transaction(() => {
    let changed = 0;
    for (const row of readSlideRows(db)) {
      // The policy judges the deserialized slide, because the raw columns may hold sealed text.
      if (!slideTextMustGo(deserializeToSlideV3(row), policy)) continue;

      const { content, metadata, removed } = removeRowText(row);
      // Rows with nothing removed are not written or counted, so a result of 0 tells the caller
      // that the file did not change.
      if (removed) changed += update.run(content, metadata, row.id).changes;
    }
    return changed;
  })();
}

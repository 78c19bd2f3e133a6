/*
 * Stores the folders as flat rows that name their parent, and builds the tree only when it is
 * read. Both writes that can set a parent first ask a recursive query whether that parent lies
 * beneath the group, so the reading side can recurse without a guard of its own. Which preset
 * belongs to which group is kept in a separate table, and the number of presets is counted afresh
 * at each read.
 */
import { randomUUID } from 'node:crypto';
import type { PresetGroup, PresetGroupFields } from '@shared/presets/library/presetGroup';
import type { Connection } from '../sqliteSafety/connection';

type GroupRow = Omit<PresetGroup, 'children' | 'parentId'> & { parentId: string | null };

/**
 * The join leaves trashed presets out of the count although their membership rows remain, so a
 * restored preset is counted again.
 */
const SELECT_GROUPS = `
  SELECT id, name, color, icon, position, parent_id AS parentId, created_at AS createdAt, modified_at AS modifiedAt,
    (SELECT COUNT(*) FROM preset_group_members JOIN presets ON presets.id = preset_id
      WHERE group_id = preset_groups.id AND NOT is_deleted) AS presetCount
  FROM preset_groups
  ORDER BY position, name`;

/**
 * The walk starts with the group itself, so naming a group as its own parent is caught too. With A
 * above B above C, the subtree of A is A, B and C, and moving A under C finds a row. UNION drops
 * repeated ids, which ends the walk even if the stored rows form a loop.
 */
const SELECT_IN_SUBTREE = `
  WITH RECURSIVE subtree(id) AS (
    SELECT @id UNION SELECT preset_groups.id FROM preset_groups JOIN subtree ON parent_id = subtree.id
  )
  SELECT 1 FROM subtree WHERE id = @parentId`;

/** The folders of the preset library. */
export class PresetGroups {
  constructor(private readonly db: Connection) {}

  createGroup(fields: PresetGroupFields): PresetGroup {
    const now = Date.now();
    const group = {
      id: fields.id || randomUUID(),
      name: fields.name || 'New Group',
      color: fields.color || '#3B82F6',
      icon: fields.icon || 'folder',
      parentId: fields.parentId || undefined,
      position: fields.position ?? 0,
      createdAt: now,
      modifiedAt: now,
    };
    // A caller may bring its own id, so even a new group could name itself as parent.
    this.refuseCycle(group.id, group.parentId);

    this.db
      .prepare(`
        INSERT INTO preset_groups (id, name, color, icon, parent_id, position, created_at, modified_at)
        VALUES (@id, @name, @color, @icon, @parentId, @position, @createdAt, @modifiedAt)`)
      .run({ ...group, parentId: group.parentId ?? null });
    return { ...group, presetCount: 0, children: [] };
  }

  /** The top-level groups, each with the groups beneath it. */
  getGroups(): PresetGroup[] {
    // Grouping keeps the order of the query, so siblings stay sorted by position and then by name
    // at every level.
    const byParent = Map.groupBy(this.db.prepare<[], GroupRow>(SELECT_GROUPS).all(), (row) => row.parentId);
    const childrenOf = (parentId: string | null): PresetGroup[] =>
      (byParent.get(parentId) ?? []).map((row) => ({
        ...row,
        parentId: parentId ?? undefined,
        children: childrenOf(row.id),
      }));

    return childrenOf(null);
  }

  updateGroup(id: string, { name, color, icon, position, parentId }: PresetGroupFields): void {
    // Only undefined means "leave as it is". A null parentId counts as a change and moves the
    // group to the top level.
    const changes = Object.entries({ name, color, icon, position, parent_id: parentId }).filter(
      ([, value]) => value !== undefined,
    );
    if (changes.length === 0) return;
    this.refuseCycle(id, parentId);

    // The column names come from the keys written above, never from the caller, so they can go
    // into the SQL as text. The values are bound in the same order, followed by the time and the
    // id.
    const assignments = changes.map(([column]) => `${column} = ?`).join(', ');
    this.db
      .prepare(`UPDATE preset_groups SET ${assignments}, modified_at = ? WHERE id = ?`)
      .run(...changes.map(([, value]) => value), Date.now(), id);
  }

  /** The groups beneath it go too. Their presets stay in the library. */
  deleteGroup(id: string): void {
    this.db.prepare('DELETE FROM preset_groups WHERE id = ?').run(id);
  }

  deleteAll(): void {
    this.db.exec('DELETE FROM preset_groups');
  }

  addPresetToGroup(presetId: string, groupId: string): void {
    this.db
      .prepare('INSERT OR IGNORE INTO preset_group_members (preset_id, group_id, added_at) VALUES (?, ?, ?)')
      .run(presetId, groupId, Date.now());
  }

  removePresetFromGroup(presetId: string, groupId: string): void {
    this.db
      .prepare('DELETE FROM preset_group_members WHERE preset_id = ? AND group_id = ?')
      .run(presetId, groupId);
  }

  /** A group beneath itself could not be reached from the top level, and would vanish with its subtree. */
  private refuseCycle(id: string, parentId: string | null | undefined): void {
    if (parentId && this.db.prepare(SELECT_IN_SUBTREE).get({ id, parentId })) {
      throw new Error("A folder can't be moved into itself");
    }
  }
}

import type { Connection } from '@backend/db/sqliteSafety/connection';
import { logger } from '@backend/utils/logger';
import type { MediaDisplaySettings } from '@shared/media/displaySettings';
import type { MediaOrigin, NormalizeState, VideoInfo } from '@shared/media/manifest';
import { errorFields } from '@shared/utils/errorName';
import { type MediaColumns, toParams, toRow, UPSERT_SQL } from './indexColumns';
import type { MediaIndexEntry, MediaIndexRow } from './indexRecords';
import { createMediaTables } from './indexTables';

type MirroredVideoFacts = Pick<
  VideoInfo,
  'width' | 'height' | 'fps' | 'codec' | 'audioCodec' | 'durationMs' | 'alpha'
>;

export interface ReplacedMaster {
  relPath: string;
  ext: string;
  bytes: number;
  video: MirroredVideoFacts;
  normalizeState: NormalizeState;
}

function videoColumns(facts: MirroredVideoFacts): Partial<MediaColumns> {
  return {
    video_width: facts.width,
    video_height: facts.height,
    video_fps: facts.fps,
    video_codec: facts.codec,
    audio_codec: facts.audioCodec ?? '',
    duration_ms: facts.durationMs,
    alpha: Number(facts.alpha === true),
  };
}

function prepareStatements(db: Connection) {
  const select = <Params extends unknown[]>(clause: string) =>
    db.prepare<Params, MediaColumns>(`SELECT * FROM media ${clause}`);

  return {
    all: select<[]>('ORDER BY added_at DESC'),
    one: select<[string]>('WHERE id = ?'),
    unhashed: select<[number]>('WHERE sha256 IS NULL ORDER BY added_at LIMIT ?'),
    videos: select<[]>("WHERE type = 'video' AND broken = 0 ORDER BY added_at"),
    idOfMaster: db
      .prepare<[string], string>(
        'SELECT id FROM media WHERE sha256 = ? AND derived_from_media_id IS NULL ORDER BY added_at LIMIT 1',
      )
      .pluck(),
    ids: db.prepare<[], string>('SELECT id FROM media').pluck(),
    sizes: db.prepare<[], [string, number]>('SELECT id, bytes FROM media').raw(),
    brokenIds: db.prepare<[], string>('SELECT id FROM media WHERE broken = 1').pluck(),
    countUserItems: db
      .prepare<[], number>("SELECT COUNT(*) FROM media WHERE COALESCE(origin, 'user') = 'user'")
      .pluck(),
    upsert: db.prepare(UPSERT_SQL),
    remove: db.prepare('DELETE FROM media WHERE id = ?'),
    noteInCloud: db.prepare('UPDATE media SET was_in_cloud = 1 WHERE id = ? AND was_in_cloud = 0'),
    onceInCloud: db.prepare<[], string>('SELECT id FROM media WHERE was_in_cloud = 1').pluck(),
    getMeta: db.prepare<[string], string>('SELECT value FROM media_meta WHERE key = ?').pluck(),
    setMeta: db.prepare('INSERT OR REPLACE INTO media_meta (key, value) VALUES (?, ?)'),
  };
}

/**
 * A cache of the item folders, which are the truth: change the folder first, then mirror the change here
 * through `withMediaIndex`. A setter does nothing for an id without a row.
 */
export class MediaIndex {
  private readonly statements: ReturnType<typeof prepareStatements>;

  /** `database` is shared with the folder store, which keeps its own two tables on it. */
  constructor(readonly database: Connection) {
    createMediaTables(database);
    this.statements = prepareStatements(database);
  }

  /** Newest first. */
  getAll(): MediaIndexRow[] {
    return this.statements.all.all().map(toRow);
  }

  get(id: string): MediaIndexRow | null {
    const columns = this.statements.one.get(id);
    return columns ? toRow(columns) : null;
  }

  getIds(): Set<string> {
    return new Set(this.statements.ids.all());
  }

  /** The item whose master has this digest. An edited copy begins with its original's bytes, and never counts. */
  findByMaster(sha256: string): string | undefined {
    return this.statements.idOfMaster.get(sha256);
  }

  /** Leaves out what the program itself installed. */
  countUserItems(): number {
    return this.statements.countUserItems.get() ?? 0;
  }

  /** Oldest first. */
  listUnhashed(limit: number): MediaIndexRow[] {
    return this.statements.unhashed.all(limit).map(toRow);
  }

  /** Every video that is not broken, oldest first. */
  listNormalizeCandidates(): MediaIndexRow[] {
    return this.statements.videos.all().map(toRow);
  }

  upsert(entry: MediaIndexEntry): void {
    this.statements.upsert.run(toParams(entry));
  }

  /** Makes the table equal to what a walk saw, except for the ids of which the index knows better. */
  reconcile(entries: readonly MediaIndexEntry[], leaveAlone: ReadonlySet<string> = new Set()): void {
    const walked = new Set(entries.map(({ id }) => id));

    this.database.transaction(() => {
      for (const id of this.getIds().difference(walked).difference(leaveAlone)) this.remove(id);
      for (const entry of entries.filter(({ id }) => !leaveAlone.has(id))) this.upsert(entry);
    })();
  }

  /** In bytes, by id. */
  readSizes(): Map<string, number> {
    return new Map(this.statements.sizes.all());
  }

  /** Of items that have lost their file. */
  listBrokenIds(): string[] {
    return this.statements.brokenIds.all();
  }

  remove(id: string): boolean {
    return this.statements.remove.run(id).changes > 0;
  }

  noteInCloud(id: string): void {
    this.statements.noteInCloud.run(id);
  }

  /** What the church's cloud has had at some time, for a sync that has lost its own notes. */
  listOnceInCloud(): string[] {
    return this.statements.onceInCloud.all();
  }

  setSha256(id: string, sha256: string): void {
    this.update(id, { sha256 });
  }

  /** A setting that is not given keeps its value. */
  setDisplaySettings(id: string, { rotation, aspectBehavior }: MediaDisplaySettings): void {
    this.update(id, { rotation, aspect_behavior: aspectBehavior });
  }

  setBroken(id: string, broken: boolean): void {
    this.update(id, { broken: Number(broken) });
  }

  setName(id: string, name: string): void {
    this.update(id, { name });
  }

  setOrigin(id: string, origin: MediaOrigin): void {
    this.update(id, { origin });
  }

  setThumb(id: string, thumbRelPath: string | null): void {
    this.update(id, { thumb_rel_path: thumbRelPath });
  }

  setVideoInfo(id: string, facts: MirroredVideoFacts): void {
    this.update(id, videoColumns(facts));
  }

  setNormalizeState(id: string, state: NormalizeState): void {
    this.update(id, { normalize_state: state });
  }

  setProxy(id: string, proxyRelPath: string | null): void {
    this.update(id, { proxy_rel_path: proxyRelPath });
  }

  /** The digest and the proxy described the old master, so they go. The thumbnail still shows the same picture. */
  replaceMaster(id: string, master: ReplacedMaster): void {
    this.update(id, {
      ...videoColumns(master.video),
      rel_path: master.relPath,
      ext: master.ext,
      bytes: master.bytes,
      normalize_state: master.normalizeState,
      sha256: null,
      proxy_rel_path: null,
    });
  }

  getMeta(key: string): string | null {
    return this.statements.getMeta.get(key) ?? null;
  }

  setMeta(key: string, value: string): void {
    this.statements.setMeta.run(key, value);
  }

  close(): void {
    try {
      this.database.close();
    } catch (error) {
      logger.error('Media index close failed', errorFields(error));
    }
  }

  private update(id: string, changes: Partial<MediaColumns>): void {
    const given = Object.entries({ ...changes, updated_at: Date.now() }).filter(
      ([, value]) => value !== undefined,
    );
    const assignments = given.map(([column]) => `${column} = ?`).join(', ');

    this.database
      .prepare(`UPDATE media SET ${assignments} WHERE id = ?`)
      .run(...given.map(([, value]) => value), id);
  }
}

/** Uses the index where there is one. A failure is only logged: the next walk of the disk repairs the row. */
export function withMediaIndex<Value>(
  index: MediaIndex | null,
  action: string,
  use: (index: MediaIndex) => Value,
): Value | undefined {
  try {
    return index ? use(index) : undefined;
  } catch (error) {
    logger.warn('[MediaHandler] Media index update failed', { action, ...errorFields(error) });
    return undefined;
  }
}

/*
 * Writes small SQLite databases to disk in the layout of other programs' song libraries. Both
 * writers go through one helper that starts from a fresh file, fills it in a single transaction
 * and closes it. Songs are tied to their words or authors by their position in the list.
 */
import { mkdirSync, rmSync } from 'node:fs';
import { dirname, join } from 'node:path';
import Database from 'better-sqlite3';

function writeDatabase(path: string, schema: string, fill: (db: Database.Database) => void): void {
  mkdirSync(dirname(path), { recursive: true });
  // A database left at this path would make `CREATE TABLE` fail.
  rmSync(path, { force: true });

  const db = new Database(path).exec(schema);
  // `transaction` returns a function, hence the second call. `fill` must be synchronous, and if it
  // throws, its rows are rolled back.
  db.transaction(() => fill(db))();
  db.close();
}

export interface OpenLpSong {
  title: string;
  /** By key, such as "v1", or " v1" for its second part; a text stands for the lyrics XML itself. */
  verses: Record<string, string> | string;
  order?: string;
  authors?: string[];
}

/** Of an old version, without a CCLI column, and in WAL mode. */
export function writeOpenLpLibrary(folder: string, songs: OpenLpSong[]): void {
  const schema = `PRAGMA journal_mode = WAL;
    CREATE TABLE songs (id INTEGER PRIMARY KEY, title, copyright, lyrics, verse_order);
    CREATE TABLE authors (id INTEGER PRIMARY KEY, display_name);
    CREATE TABLE authors_songs (song_id, author_id)`;

  // An object can't hold one key twice, so the space sets the second part apart. Trimmed, both
  // give type "v" and label "1".
  const verseXml = ([key, text]: [string, string]) =>
    `<verse type="${key.trim().charAt(0)}" label="${key.trim().slice(1)}"><![CDATA[${text}]]></verse>`;

  writeDatabase(join(folder, 'songs', 'songs.sqlite'), schema, (db) => {
    // Ids are list positions, so the first song has id 0.
    for (const [id, { title, verses, order = '', authors = [] }] of songs.entries()) {
      const lyrics =
        typeof verses === 'string'
          ? verses
          : `<?xml version='1.0' encoding='UTF-8'?>\n<song version="1.0"><lyrics>${Object.entries(verses).map(verseXml).join('')}</lyrics></song>`;
      db.prepare("INSERT INTO songs VALUES (?, ?, '', ?, ?)").run(id, title, lyrics, order);

      for (const name of authors) {
        // A name gets a new row for each song, even if an earlier song had it.
        const author = db.prepare('INSERT INTO authors (display_name) VALUES (?)').run(name).lastInsertRowid;
        db.prepare('INSERT INTO authors_songs VALUES (?, ?)').run(id, author);
      }
    }
  });
}

/** Answers the profile's Data folder. */
export function writeEasyWorshipProfile(
  profileFolder: string,
  songs: { title: string; words: string | Buffer | null; reference?: string }[],
): string {
  const data = join(profileFolder, 'v6.1', 'Databases', 'Data');
  // `NOCASE` is a collation that SQLite knows, so the index and the rows can be written before the
  // name is swapped.
  const schema =
    'CREATE TABLE song (title TEXT COLLATE NOCASE, author TEXT, reference_number TEXT); CREATE INDEX by_title ON song (title)';

  writeDatabase(join(data, 'Songs.db'), schema, (db) => {
    for (const { title, reference } of songs)
      db.prepare('INSERT INTO song VALUES (?, NULL, ?)').run(title, reference);

    // A collation that only EasyWorship has can't be declared, only written in.
    db.unsafeMode().exec(
      "PRAGMA writable_schema = ON; UPDATE sqlite_master SET sql = replace(sql, 'NOCASE', 'UTF8_U_CI')",
    );
  });
  // `song` has no id column, so `song_id` refers to its rowid, which starts at 1 in a new table.
  writeDatabase(join(data, 'SongWords.db'), 'CREATE TABLE word (song_id INTEGER, words)', (db) => {
    for (const [index, { words }] of songs.entries())
      db.prepare('INSERT INTO word VALUES (?, ?)').run(index + 1, words);
  });
  return data;
}

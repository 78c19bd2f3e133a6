/*
 * Finds the EasyWorship databases below a folder and turns their songs into imported ones. The
 * tree is searched level by level for folders that hold both a song and a words database, and each
 * such pair becomes one profile. Profiles are then read one after another, their two tables joined
 * in memory by song id and the RTF words split into slides. A profile that fails does not stop the
 * others; the caller's notice list collects what was left out.
 */
import { join } from 'node:path';
import { parseCcliNumber } from '@shared/import/ccliNumber';
import type { ImportedSong, ImportSourceApp } from '@shared/import/importedSong';
import {
  isLockedError,
  isSqliteFile,
  type Row,
  readForeignDatabase,
  textColumn,
} from '../formats/foreignDatabase';
import type { NoticeList } from '../NoticeList';
import { toSlidesAndSections } from '../rules/labelledSlides';
import { listFolder, readEach } from '../sourceFiles';
import { splitEasyWorshipRtf } from './easyWorshipSlideSplit';

/** Deep enough to reach a profile's Data folder from Documents. */
const MAX_DESCENT_DEPTH = 6;

/** EasyWorship holds its files while it runs; that should be quick to report. */
const BUSY_TIMEOUT_MS = 1000;

interface Profile {
  songsPath: string;
  wordsPath: string;
}

/** Reads every profile below a folder; versions 6 and 7 share one format. Rejects when no profile can be read. */
export async function parseEasyWorshipData(dataPath: string, notices: NoticeList): Promise<ImportedSong[]> {
  const songs: ImportedSong[][] = [];
  const failures: unknown[] = [];

  for (const profile of await scanEasyWorshipTree(dataPath, notices)) {
    try {
      songs.push(await parseOneDataDir(profile, notices));
    } catch (error) {
      if (isLockedError(error)) notices.note('library-locked');
      else failures.push(error);
    }
  }

  // Locked profiles are not among the failures, so when they are all there is, the result is an
  // empty list and a notice.
  if (failures.length > 0) {
    if (songs.length === 0) throw failures[0];
    notices.note('library-unreadable');
  }
  return songs.flat();
}

async function scanEasyWorshipTree(root: string, notices: NoticeList): Promise<Profile[]> {
  const profiles: Profile[] = [];
  const otherFiles: string[] = [];
  let level = [root];

  // Depth 0 is the root itself, so folders up to six levels below it are listed and deeper ones
  // are ignored.
  for (let depth = 0; depth <= MAX_DESCENT_DEPTH; depth++) {
    const next: string[] = [];

    for (const folder of level.sort()) {
      const entries = await listFolder(folder);
      const files = entries.filter((entry) => entry.isFile()).map(({ name }) => name);
      const [songsPath, wordsPath, memoPath] = ['songs.db', 'songwords.db', 'songs.mb'].map((wanted) => {
        const name = files.find((file) => file.toLowerCase() === wanted);
        return name && join(folder, name);
      });

      const isSqlite = songsPath !== undefined && (await isSqliteFile(songsPath));
      if (isSqlite && wordsPath) {
        profiles.push({ songsPath, wordsPath });
        // Nothing below a profile is searched, and its own files are not counted as unsupported.
        continue;
      }

      // The 2009 version used the same file names, but not SQLite.
      if ((songsPath && !isSqlite) || memoPath) notices.count('unsupported-format', 1, 'easyworship2009');
      for (const file of files) otherFiles.push(file);
      for (const entry of entries)
        if (entry.isDirectory() && !entry.name.startsWith('.')) next.push(join(folder, entry.name));
    }
    level = next;
  }

  notices.countUnsupported(otherFiles, ['ews', 'ewsx']);
  return profiles;
}

async function parseOneDataDir(
  { songsPath, wordsPath }: Profile,
  notices: NoticeList,
): Promise<ImportedSong[]> {
  // Never sort or filter these: their text columns use a collation that only EasyWorship has.
  const songs = await readForeignDatabase(songsPath, BUSY_TIMEOUT_MS, (query) =>
    query('SELECT rowid AS song_id, * FROM song'),
  );
  const words = await readForeignDatabase(wordsPath, BUSY_TIMEOUT_MS, (query) =>
    query('SELECT song_id, words FROM word'),
  );

  // The two tables are in separate files, so they are joined here. Ids are compared as text: rowid
  // 12 meets a song_id stored as 12 or '12'. If several rows share an id, the first one's words
  // are used.
  const wordsOfSong = Map.groupBy(words, (row) => String(row.song_id));
  return readEach(songs, notices, async (song) =>
    toSong(song, wordsOfSong.get(String(song.song_id))?.[0]?.words, notices.app),
  );
}

function toSong(row: Row, words: unknown, sourceApp: ImportSourceApp): ImportedSong {
  // Latin-1 keeps one character for each byte, which the RTF reader needs to decode code pages
  // itself.
  const slides = splitEasyWorshipRtf(textColumn(words, 'latin1') ?? '');

  return {
    title: textColumn(row.title)?.trim() || (slides[0]?.lines[0] ?? ''),
    sourceApp,
    artist: textColumn(row.author),
    copyright: textColumn(row.copyright),
    ccli: parseCcliNumber(textColumn(row.reference_number)),
    ...toSlidesAndSections(slides),
  };
}

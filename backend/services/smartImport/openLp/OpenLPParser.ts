/*
 * Turns an OpenLP song database into imported songs. Songs and author names are read by two
 * queries and joined in memory by song id. The lyrics XML of a song becomes verses, each holding
 * slides of lines, and the verse order then arranges and repeats them. Only after that are the
 * verses flattened into labelled slides, so repeats are written out in full.
 */
import { basename, dirname, join } from 'node:path';
import type { ImportedSong } from '@shared/import/importedSong';
import { type Row, readForeignDatabase, textColumn } from '../formats/foreignDatabase';
import { createRepeatGuard } from '../formats/readLimits';
import { childAt, childrenNamed, parseXml, type XmlElement } from '../formats/xml';
import type { NoticeList } from '../NoticeList';
import { toSlidesAndSections } from '../rules/labelledSlides';
import { isFile, readEach } from '../sourceFiles';
import { createMarkupStripper } from './openLpMarkup';

const BUSY_TIMEOUT_MS = 5000;
const FOLDER_PROBE_SUBPATHS = [
  'songs.sqlite',
  'Data/songs/songs.sqlite',
  'data/songs/songs.sqlite',
  'songs/songs.sqlite',
];
const SLIDE_BREAK = /\[--\}\{--\]|\[---\]/;

const VERSE_TYPE_LABELS: Record<string, string> = {
  v: 'Verse',
  c: 'Chorus',
  b: 'Bridge',
  p: 'Pre-Chorus',
  i: 'Intro',
  e: 'Ending',
};

interface Verse {
  /** How the verse order names it: "v1", "c2". */
  key: string;
  /**
   * The number keeps its spelling here, while the key fills it in: type "c" without a number gives
   * "Chorus" but "c1".
   */
  label: string;
  slides: string[][];
}

/** Takes the database or a folder above it. Rejects when the database is there but cannot be read. */
export async function parseOpenLPLibrary(path: string, notices: NoticeList): Promise<ImportedSong[]> {
  const dbPath = await resolveDbPath(path);
  // No database is an empty library, not a failure.
  if (!dbPath) return [];

  const { songs, authors } = await readForeignDatabase(dbPath, BUSY_TIMEOUT_MS, (query) => ({
    songs: query('SELECT * FROM songs'),
    // One person is often listed twice, for the words and for the music.
    authors: query(
      'SELECT DISTINCT song_id, display_name FROM authors_songs JOIN authors ON authors.id = author_id ORDER BY display_name',
    ),
  }));

  const authorsOfSong = Map.groupBy(authors, (row) => row.song_id);
  return readEach(songs, notices, async (song) => toSong(song, authorsOfSong.get(song.id) ?? []));
}

async function resolveDbPath(path: string): Promise<string | undefined> {
  const folder = basename(path) === 'songs.sqlite' ? dirname(path) : path;

  // The given path comes first, so a database by another name is accepted when named directly.
  for (const candidate of [path, ...FOLDER_PROBE_SUBPATHS.map((subpath) => join(folder, subpath))]) {
    if (await isFile(candidate)) return candidate;
  }
  return undefined;
}

function toSong(row: Row, authors: Row[]): ImportedSong {
  const verses = applyVerseOrder(
    parseLyricsXml(textColumn(row.lyrics) ?? ''),
    textColumn(row.verse_order) ?? '',
  );
  const slides = verses.flatMap(({ label, slides }) => slides.map((lines) => ({ label, lines })));

  return {
    title: textColumn(row.title) ?? slides[0]?.lines[0] ?? '',
    sourceApp: 'openlp',
    artist: authors.flatMap((author) => textColumn(author.display_name) ?? []).join(', ') || undefined,
    copyright: textColumn(row.copyright),
    ccli: textColumn(row.ccli_number),
    ...toSlidesAndSections(slides),
  };
}

function parseLyricsXml(xml: string): Verse[] {
  if (xml.trim() === '') return [];

  // Built from the whole song, because a closing tag or a clear chord in one verse decides how the
  // others are read.
  const linesOf = createMarkupStripper(xml);
  return childrenNamed(childAt(parseXml(xml), 'song', 'lyrics'), 'verse').map((verse) =>
    readVerse(verse, linesOf),
  );
}

function readVerse({ attributes, cdata, text }: XmlElement, linesOf: (slideText: string) => string[]): Verse {
  const type = (attributes.type || 'v').charAt(0).toLowerCase();
  const number = attributes.label?.trim() ?? '';

  return {
    key: type + (number.toLowerCase() || '1'),
    label: `${VERSE_TYPE_LABELS[type] ?? 'Other'} ${number}`.trim(),
    slides: (cdata || text)
      .split(SLIDE_BREAK)
      .map(linesOf)
      .filter((lines) => lines.length > 0),
  };
}

/** The verses as they are sung, repeats included, and then any that the order leaves out. */
function applyVerseOrder(verses: Verse[], verseOrder: string): Verse[] {
  const tokens = verseOrder.toLowerCase().match(/\S+/g) ?? [];
  // A bare letter means number 1, as in `readVerse`: "V1 C B2" becomes v1, c1, b2.
  const keys = tokens.map((token) => (/\d/.test(token) ? token : `${token}1`));
  // Verses that share a key are sung together at each mention. A key without a verse adds nothing.
  const byKey = Map.groupBy(
    verses.filter(({ slides }) => slides.length > 0),
    ({ key }) => key,
  );
  const sung = keys.flatMap((key) => byKey.get(key) ?? []);

  const guard = createRepeatGuard();
  for (const { slides } of sung) guard(slides.flat());

  // Compared by identity: v1, c1, v2 with the order "v1 c1 v1" gives v1, c1, v1, v2. An empty
  // order leaves the verses as stored.
  return [...sung, ...new Set(verses).difference(new Set(sung))];
}

/*
 * Turns a folder of text downloads into songs. Candidate files are read one at a time; each is
 * parsed, its lyrics are cut into slides, and a file that gives no slides is passed over. The
 * caller gets the songs, while the notices it passed in receive the number passed over.
 */
import { readFile, stat } from 'node:fs/promises';
import { createLogger } from '@backend/utils/logger';
import type { ImportedSong } from '@shared/import/importedSong';
import { parseSongSelectText } from '@shared/import/songSelectText';
import { formatSectionLabel, parseSectionTag } from '@shared/song/sectionLabels';
import type { NoticeList } from './NoticeList';
import { splitStanzas, toSlidesAndSections } from './rules/labelledSlides';
import { collectFiles, decodeText } from './sourceFiles';

const logger = createLogger('SongSelectFolderParser');

// The folder is often Downloads, which holds anything at all and must still be quick to look through.
const MAX_FILE_BYTES = 256 * 1024;
const MAX_FILES_SCANNED = 2000;
const MAX_SUBFOLDER_DEPTH = 1;

export async function parseSongSelectFolder(
  folderPath: string,
  notices: NoticeList,
): Promise<ImportedSong[]> {
  const files = await collectFiles(folderPath, {
    maxDepth: MAX_SUBFOLDER_DEPTH,
    maxFiles: MAX_FILES_SCANNED,
  });
  const texts = files.filter((file) => /\.txt$/i.test(file));

  const songs: ImportedSong[] = [];
  for (const file of texts) {
    // A failed read counts as no song, so one unreadable file cannot end the scan.
    const song = await readDownload(file).catch(() => null);
    if (song?.slides.length) songs.push(song);
  }

  // Covers files too large, unreadable, unrecognised or without slides: 5 texts and 2 songs give
  // 3. Zero adds no notice.
  const skipped = texts.length - songs.length;
  notices.count('non-songselect-files', skipped);
  logger.debug('SongSelect folder scan complete', {
    filesScanned: texts.length,
    kept: songs.length,
    skipped,
  });
  return songs;
}

async function readDownload(file: string): Promise<ImportedSong | null> {
  // The size is checked before reading, so a huge file is never loaded; exactly 262,144 bytes
  // still passes.
  if ((await stat(file)).size > MAX_FILE_BYTES) return null;

  const download = parseSongSelectText(decodeText(await readFile(file)));
  if (!download) return null;

  const { title, artist, ccli, copyright, lyricText } = download;
  const slides = splitStanzas(lyricText, (line) => {
    const tag = parseSectionTag(line);
    return tag && formatSectionLabel(tag.type, tag.number);
  });
  return {
    title,
    artist,
    ccli,
    copyright,
    sourceApp: 'songselect',
    taggedLyricText: lyricText,
    ...toSlidesAndSections(slides),
  };
}

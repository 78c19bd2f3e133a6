import { normalizeWords } from '@shared/import/normalizeText';
import type { SongData } from '@shared/song/song';
import { keyboardAwareSimilarity } from '@shared/utils/textSimilarity';
import type { ScannedItem } from './phoneItems';

/** A song with its texts made ready for comparing. */
export interface SearchedSong {
  song: SongData;
  title: string;
  /** Without what stands in brackets at its end. */
  plainTitle: string;
  firstLine: string;
  lyrics: string;
}

/** What a printed line stands for. One that is neither a song nor a verse becomes a slide with its words. */
export type ScanMatch =
  { kind: 'song'; song: SongData } | { kind: 'verse'; reference: string } | { kind: 'slide' };

const TITLE_THRESHOLD = 0.8;
const SONG_LYRICS_THRESHOLD = 0.75;
/** For a line that was not marked as a song. */
const OTHER_LYRICS_THRESHOLD = 0.6;

/** "Prayer" and "Closing hymn" stand in every order of service, and in the words of many songs. */
const LEAST_WORDS_OF_LYRICS = 3;

/** The line was printed, not typed: no wrong letter in it is a neighbouring key. */
const titleLikeness = (line: string, title: string) =>
  keyboardAwareSimilarity(line, title, { useKeyboardProximity: false });

const withoutBrackets = (title: string) => title.replace(/\s*\([^()]*\)\s*$/, '');

/** A title without what is often printed behind it: "Amazing Grace - Choir", "Holy by Smith". */
function cleanedTitle(title: string): string {
  const withoutVersion = title.replace(/\s*[-–—][^-–—]*$/, '').replace(/\s+by\s.*$/i, '');
  return normalizeWords(withoutBrackets(withoutVersion).replace(/\s+(?:feat|ft)\.?\s.*$/i, ''));
}

export function searchedSong(song: SongData): SearchedSong {
  const lines = song.slides.flatMap((slide) => slide.lines);

  return {
    song,
    title: normalizeWords(song.title),
    plainTitle: normalizeWords(withoutBrackets(song.title)),
    firstLine: (lines.find((line) => line.trim()) ?? '').toLowerCase(),
    lyrics: lines.join('\n').toLowerCase(),
  };
}

function titleScore({ title, plainTitle }: SearchedSong, wanted: string, cleaned: string): number {
  const hasCleaned = cleaned !== '' && cleaned !== wanted;
  let score = titleLikeness(wanted, title);

  if (hasCleaned) score = Math.max(score, 0.98 * titleLikeness(cleaned, title));
  if (plainTitle !== title) {
    const plain = titleLikeness(wanted, plainTitle);
    if (plain > score + 0.1) score = 0.95 * plain;
    if (hasCleaned) score = Math.max(score, 0.93 * titleLikeness(cleaned, plainTitle));
  }

  if (wanted.length > 5 && title.startsWith(wanted)) score = Math.max(score, 0.8);
  return cleaned !== '' && cleaned === title ? Math.max(score, 0.95) : score;
}

/** Among equals the first, in the library's order. */
function bestOf(
  songs: readonly SearchedSong[],
  threshold: number,
  scoreOf: (song: SearchedSong) => number,
): SongData | undefined {
  let best: { song?: SongData; score: number } = { score: 0 };

  for (const searched of songs) {
    const score = scoreOf(searched);
    if (score >= threshold && score > best.score) best = { song: searched.song, score };
  }
  return best.song;
}

function matchByTitle(title: string, songs: readonly SearchedSong[]): SongData | undefined {
  const wanted = normalizeWords(title);
  if (!wanted) return undefined;

  const cleaned = cleanedTitle(title);
  return bestOf(songs, TITLE_THRESHOLD, (song) => titleScore(song, wanted, cleaned));
}

function lyricsScore({ firstLine, lyrics, title }: SearchedSong, query: string): number {
  const words = query.split(/\s+/);
  const likeness = titleLikeness(query, title);
  const byTitle = likeness >= TITLE_THRESHOLD ? 0.8 * likeness : 0;
  if (words.length < LEAST_WORDS_OF_LYRICS) return byTitle;

  const telling = words.filter((word) => word.length > 2);
  const shareIn = (text: string) =>
    telling.filter((word) => text.includes(word)).length / Math.max(1, telling.length);

  if (firstLine.includes(query)) return 0.9;
  const inFirstLine = shareIn(firstLine);
  if (inFirstLine >= 0.5) return 0.7 * inFirstLine;
  return lyrics.includes(query) ? 0.75 : byTitle;
}

/** The song whose words are most like a printed line. */
function matchByLyrics(
  line: string,
  songs: readonly SearchedSong[],
  threshold: number,
): SongData | undefined {
  const query = line.toLowerCase().trim();
  return query.length < 3 ? undefined : bestOf(songs, threshold, (song) => lyricsScore(song, query));
}

function songOf(
  { title, originalText, matchedFromLibrary }: ScannedItem,
  songs: readonly SearchedSong[],
): SongData | undefined {
  const wanted = normalizeWords(title);
  const known = matchedFromLibrary && wanted ? songs.find((song) => song.title === wanted) : undefined;

  return (
    known?.song ??
    matchByTitle(title, songs) ??
    matchByLyrics(originalText ?? title, songs, SONG_LYRICS_THRESHOLD)
  );
}

export function matchScannedItem(item: ScannedItem, songs: readonly SearchedSong[]): ScanMatch {
  const { type, title } = item;
  if (type === 'verse') return { kind: 'verse', reference: title };

  const isOther = type === 'other' || type === 'sermon';
  const song =
    type === 'song' ? songOf(item, songs) : isOther && matchByLyrics(title, songs, OTHER_LYRICS_THRESHOLD);
  return song ? { kind: 'song', song } : { kind: 'slide' };
}

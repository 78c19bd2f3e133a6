import { referenceTranslationCode, stripReferenceDecoration } from '@shared/bible/referenceDecoration';
import { parseReference } from '@shared/bible/referenceParser';
import type { ImportClassification } from '@shared/import/importedSong';
import { countWords } from '@shared/slides/elements';

export interface ClassificationSignals {
  title: string;
  slides: string[][];
  /** A number that passed the CCLI rule. */
  ccli?: string;
  sectionLabels?: string[];
  /** The source program's own category, and its own Scripture marker. */
  category?: string;
  hasBibleReference?: boolean;
}

const SONG_SECTION =
  /\b(verse|chorus|bridge|prechorus|refrain|tag|intro|outro|ending|interlude|vamp|hook|turnaround|coda|reprise|stanza)\b/i;
const CREED_TITLE =
  /\b(creeds?|catechism|(confession|affirmation|articles|statement) of faith|doctrinal statement)\b/i;
const ANNOUNCEMENT_TITLE =
  /\b(announcements?|notices|bulletins?|sermons?|prayer requests?|upcoming events?|church calendar)\b/i;
const SERVICE_SECTION =
  /^(welcome|(?:closing )?announcements?|scripture reading|sermon|offering|(?:opening|closing) song|prayer|benediction|call to worship|prelude|postlude|invocation|communion)\b/i;

// Whole words in any alphabet: "María" and "Marching" are no dates, though both begin like one.
const DATE_OR_TIME = [
  /(sun|mon|tue|wed|thu|fri|sat)(s|day|nes?day|rsday|urday)?|tuesday/,
  /jan(uary)?|feb(ruary)?|mar(ch)?|apr(il)?|may|june?|july?|aug(ust)?|sept?(ember)?|oct(ober)?|nov(ember)?|dec(ember)?/,
  /\d{1,2}(\s*[ap]m|:\d{2})/,
].map(({ source }) => new RegExp(`(?<![\\p{L}\\p{M}\\p{N}_])(${source})(?![\\p{L}\\p{M}\\p{N}_])`, 'iu'));

const MAX_LYRIC_LINE_WORDS = 10;
const MIN_LYRIC_LINE_SHARE = 0.7;
const MAX_UNPROSAIC_LINE_WORDS = 20;
const MIN_SERVICE_SLIDES = 6;

/**
 * Song, Scripture or something else. The order keeps real songs in the song library: song signals come
 * before the creed rule (songs are built on creeds), and whatever stays in doubt is a song. Creeds, notices
 * and whole services come before the shape of the text, since all are short-lined enough to pass as lyrics.
 */
export function classifyImportedItem({
  title,
  slides,
  ccli,
  sectionLabels = [],
  category = '',
  hasBibleReference,
}: ClassificationSignals): ImportClassification {
  if (ccli || sectionLabels.some((label) => SONG_SECTION.test(label)) || /\bsong\b/i.test(category))
    return 'song';
  if (hasBibleReference || /scripture|bible|verse|passage/i.test(category)) return 'verse';
  if (titleIsScriptureCitation(title))
    return titleCarriesSongName(title) && looksLikeLyrics(slides) ? 'song' : 'verse';

  const lines = slides.flat();
  if (CREED_TITLE.test(title) || readsLikeCreed(lines) || ANNOUNCEMENT_TITLE.test(title)) return 'other';
  if (looksLikeWholeService(slides)) {
    return lines.some((line) => /\d\s*:\s*\d/.test(line) && titleIsScriptureCitation(line))
      ? 'verse'
      : 'other';
  }
  if (looksLikeLyrics(slides)) return 'song';

  const looksLikeProse =
    DATE_OR_TIME.some((token) => token.test(title)) ||
    lines.some((line) => countWords(line) > MAX_UNPROSAIC_LINE_WORDS);
  return looksLikeProse ? 'other' : 'song';
}

/** One slide that opens like a part of a service could be an odd lyric; two kinds are no coincidence. */
export function looksLikeWholeService(slides: string[][]): boolean {
  const kinds = slides.flatMap(
    ([first = '']) => SERVICE_SECTION.exec(first.trim())?.[1]?.toLowerCase().replace(/s$/, '') ?? [],
  );
  return slides.length >= MIN_SERVICE_SLIDES && new Set(kinds).size >= 2;
}

function titleIsScriptureCitation(text: string): boolean {
  return parseReference(text).success;
}

/** "Psalm 23 (I Am Not Alone)" does; "John 3:16 (NIV)" does not. */
function titleCarriesSongName(title: string): boolean {
  return stripReferenceDecoration(title) !== title.trim() && !referenceTranslationCode(title);
}

function readsLikeCreed(lines: string[]): boolean {
  return (
    /^\s*(i|we)\s+believe\b/i.test(lines[0] ?? '') &&
    lines.filter((line) => /\bbeliev(e|ed|ing)\b/i.test(line)).length >= 2
  );
}

function looksLikeLyrics(slides: string[][]): boolean {
  const lines = slides.flat();
  const short = lines.filter((line) => countWords(line) <= MAX_LYRIC_LINE_WORDS);
  return slides.length >= 2 && short.length / lines.length >= MIN_LYRIC_LINE_SHARE;
}

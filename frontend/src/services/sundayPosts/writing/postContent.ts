/*
 * Connects the code for posts with the app's stores, song library and Bible service, through two
 * objects of functions: one for reading what posts are made of, one for checking the final copy.
 * Both share the same fetching of verse text, where a passage counts only if every verse came back
 * in the translation that was asked for. A Bible reply that is not ok becomes null, or no match in
 * the search.
 */
import type { PassageAddress } from '@shared/bible/passage';
import { sameTranslationCode } from '@shared/bible/translation';
import type { SongData } from '@shared/song/song';
import { overlapWordForms } from '@shared/sundayPosts/wordOverlap';
import type { TimelineV3 } from '@shared/timeline/timeline';
import { bibleTextService, type VerseRecord } from '@/services/bible/bibleTextService';
import { getTranslation, useBibleStore } from '@/stores/bible/bibleStore';
import { SongLibraryClient } from '@/stores/library/SongLibraryClient';
import { useUnifiedStore } from '@/stores/unifiedStore';
import type { FinalCopyDependencies } from './finalCopyCheck';

/** As many as the longest chapter has. */
const ALL_VERSES = 176;
const BIBLE_SEARCH_LIMIT = 100;
const QUERY_WORDS = 3;

interface ChapterText {
  text: string;
  /**
   * The highest verse number that was found, which can be lower than the one asked for.
   */
  lastVerse: number;
}

/** Where the songs, verses and slides of a service are read. */
export interface PostContent {
  timeline: Pick<TimelineV3, 'groups' | 'slides'>;
  getLibrarySong(id: string): SongData | null;
  listLibrarySongs(): readonly SongData[];
  /** False when the songs could not be read. */
  libraryReady(): Promise<boolean>;
  fetchVerseText(reference: string, translation: string): Promise<string | null>;
  fetchChapterText(
    chapter: Pick<PassageAddress, 'book' | 'chapter'>,
    translation: string,
    lastVerse?: number,
  ): Promise<ChapterText | null>;
  /** Their codes, in capitals. */
  publicDomainTranslations: readonly string[];
}

/**
 * The timeline and the translation codes are taken once, at the time of this call, while songs and
 * verses are looked up at each use.
 */
export function livePostContent(): PostContent {
  return {
    timeline: useUnifiedStore.getState().timeline,
    getLibrarySong: (id) => SongLibraryClient.getSong(id),
    listLibrarySongs: () => SongLibraryClient.getAllSongs(),
    async libraryReady() {
      // The wait comes first, because whether loading failed is only worth asking once it has
      // ended.
      await SongLibraryClient.whenReady();
      return !SongLibraryClient.loadFailed();
    },
    fetchVerseText,
    fetchChapterText,
    publicDomainTranslations: publicDomainTranslations(),
  };
}

export function liveFinalCopyDeps(): FinalCopyDependencies {
  return {
    librarySongs: () => SongLibraryClient.getAllSongs(),
    // Read from the store at each call, so a change of the selected version is picked up.
    churchTranslations: () => [useUnifiedStore.getState().bible.selectedVersion],
    canReadTranslation: (code) => getTranslation(code) !== undefined,
    fetchVerseText,
    appearsInPublicDomainBible,
  };
}

function publicDomainTranslations(): string[] {
  return useBibleStore
    .getState()
    .translations.filter(({ capabilities }) => capabilities.isPublicDomain)
    .map(({ code }) => code.toUpperCase());
}

/** Null also when another translation answered, since its words are not the ones that were asked for. */
async function versesIn(
  translation: string,
  passage: string | PassageAddress,
): Promise<[VerseRecord, ...VerseRecord[]] | null> {
  const found = await bibleTextService.fetchPassageVerses(passage, { translation });
  if (!found.ok) return null;

  // An empty reply passes the check of every verse below, so the first verse is tested separately.
  // The return type then promises callers at least one verse.
  const [first, ...rest] = found.verse;
  const isAsked = found.verse.every((verse) => sameTranslationCode(verse.translation.code, translation));
  return first && isAsked ? [first, ...rest] : null;
}

const joined = (verses: readonly VerseRecord[]) =>
  verses
    .map(({ text }) => text.trim())
    .join(' ')
    .trim();

async function fetchVerseText(reference: string, translation: string): Promise<string | null> {
  const verses = await versesIn(translation, reference);
  // Verses that hold nothing but spaces give null too, never an empty string.
  return (verses && joined(verses)) || null;
}

async function fetchChapterText(
  chapter: Pick<PassageAddress, 'book' | 'chapter'>,
  translation: string,
  lastVerse = 0,
): Promise<ChapterText | null> {
  // Left out, zero or one, the last verse means the whole chapter, asked for as 1 to 176; with 20
  // it is 1 to 20.
  const verseEnd = lastVerse > 1 ? lastVerse : ALL_VERSES;
  const verses = await versesIn(translation, { ...chapter, verseStart: 1, verseEnd });
  const text = verses && joined(verses);
  return text ? { text, lastVerse: Math.max(...verses.map(({ verseStart }) => verseStart)) } : null;
}

/** Looks for the run's longest words, and then for the run itself in what was found. */
async function appearsInPublicDomainBible(run: string): Promise<boolean> {
  // Each word counts once, longest first: "the grace of the lord" is searched as "grace lord the".
  // An empty run leaves an empty query, which finds nothing.
  const words = [...new Set(run.split(' '))].sort((a, b) => b.length - a.length);
  const query = words.slice(0, QUERY_WORDS).join(' ');
  if (!query) return false;

  for (const translation of publicDomainTranslations()) {
    const found = await bibleTextService.searchBibleText(query, { translation, limit: BIBLE_SEARCH_LIMIT });
    // The spaces around both sides make only whole words match, so "is" is not found in "this".
    // The run is compared as it stands and must already be written the way the word forms are.
    // Each verse is tested alone, so a run that goes on into the next verse does not match.
    const holdsRun = ({ text }: VerseRecord) =>
      overlapWordForms(text).some((form) => ` ${form.join(' ')} `.includes(` ${run} `));
    // The first translation that holds the run ends the search. One whose search fails is passed
    // over like one without a match.
    if (found.ok && found.verse.some(holdsRun)) return true;
  }
  return false;
}

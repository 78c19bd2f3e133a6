/*
 * Compares generated text with the song library and with Bible passages, and says whether it is
 * clear, needs a warning or must be replaced. Text and sources are turned into word forms, the
 * runs they share are found, and runs that belong to a title or stand in a public-domain Bible are
 * dropped. Songs are compared first, then the passages that the text cites or that aired. Two
 * caches live as long as the checker, while the limit on Bible searches starts anew with each
 * check.
 */
import type { SongData } from '@shared/song/song';
import { postSongTitle } from '@shared/sundayPosts/postSongTitle';
import { libraryWords } from '@shared/sundayPosts/songWords';
import { type VerseCredit, verseCreditText } from '@shared/sundayPosts/verseCredit';
import { overlapRunKey, overlapWordForms, overlapWords } from '@shared/sundayPosts/wordOverlap';
import { createPacer } from '@shared/utils/createPacer';
import { errorName } from '@shared/utils/errorName';
import { createRendererLogger } from '@/utils/logger';
import { citedReferences } from '@/utils/sundayPosts/writing/citedReferences';
import {
  type IndexedWords,
  indexWords,
  isTellingRun,
  sharedRuns,
} from '@/utils/sundayPosts/writing/sharedRuns';

const MAX_REASONS = 5;
/**
 * Together with the two limits below this bounds the fetches of one check: 4 citations in 3
 * translations plus 6 aired verses make at most 18.
 */
const MAX_CITED = 4;
const MAX_AIRED = 6;
const MAX_TRANSLATIONS = 3;
const MAX_BIBLE_SEARCHES = 12;
const WARNING_WINDOW_MS = 60_000;

interface AiredVerse {
  reference: string;
  translation: string;
}

export interface FinalCopyDependencies {
  librarySongs(): readonly SongData[];
  /** Those that the church uses. */
  churchTranslations(): readonly string[];
  /**
   * Receives codes that are already trimmed and in upper case.
   */
  canReadTranslation(code: string): boolean;
  fetchVerseText(reference: string, translation: string): Promise<string | null>;
  appearsInPublicDomainBible(run: string): Promise<boolean>;
}

interface FinalCopyInput {
  /**
   * Spans marked given are ignored; only generated text is judged.
   */
  spans: readonly { text: string; source: 'generated' | 'given' }[];
  /**
   * May throw or reject. The check then goes on as if nothing had aired.
   */
  airedVerses?(): Promise<readonly AiredVerse[]> | readonly AiredVerse[];
}

interface FinalCopyReason {
  kind: 'song_words' | 'bible_text' | 'bible_unchecked';
  sourceId: string;
  label: string;
  /**
   * Length of the longest run left after the exemptions, and 0 when a verse could not be checked.
   */
  matchedRunWords: number;
  /**
   * One key for each kept run, longest first, so the reason does not carry the matched words
   * themselves.
   */
  hashedRuns: string[];
  credit?: VerseCredit;
  suggestedCredit?: string;
}

export interface FinalCopyVerdict {
  /** Song words must be replaced. Bible words may need a credit. */
  verdict: 'clear' | 'warn' | 'replace';
  reasons: FinalCopyReason[];
}

export type FinalCopyCheck = (input: FinalCopyInput) => Promise<FinalCopyVerdict>;

interface ComparedSource {
  id: string;
  label: string;
  /** A song may be called by its name. */
  titleWords: string;
  forms: string[][];
}

/**
 * The position is the severity: the sort puts earlier kinds first, and the verdict is read from
 * the first reason.
 */
const KIND_RANK: readonly FinalCopyReason['kind'][] = ['song_words', 'bible_text', 'bible_unchecked'];

const logger = createRendererLogger('FinalCopyCheck');

/** The last look before words go out: no song of the library, and no Bible text without its credit. */
export function createFinalCopyCheck(dependencies: FinalCopyDependencies): FinalCopyCheck {
  // Keyed by the song object, not its id. A changed song must arrive as a new object, or its old
  // words are compared.
  const comparedSongs = new Map<SongData, ComparedSource | null>();
  // Holds only lookups that were answered, and saves later checks from asking again.
  const foundInBible = new Map<string, boolean>();

  return async ({ spans, airedVerses = () => [] }) => {
    const texts = spans.filter(({ source, text }) => source === 'generated' && text).map(({ text }) => text);
    const generated = texts.flatMap(overlapWordForms).map(indexWords);
    // Also true when there is no generated text at all, so such a check ends before any song or
    // verse is read.
    if (generated.every(({ starts }) => starts.size === 0)) return { verdict: 'clear', reasons: [] };

    // One budget serves the whole check. The songs come first, so the passages get what is left of
    // it.
    const isPublicDomain = limitedBibleSearch(dependencies, foundInBible);
    const pace = createPacer();
    const reasons: FinalCopyReason[] = [];

    for (const song of dependencies.librarySongs()) {
      const source = comparedSongs.get(song) ?? comparedSong(song);
      comparedSongs.set(song, source);

      const match = source && (await matchOf(source, generated, isPublicDomain));
      if (match) reasons.push({ kind: 'song_words', ...match });
      await pace();
    }

    const { passages, unchecked } = await readPassages(dependencies, texts, await airedOf(airedVerses));
    for (const { text, ...credit } of passages) {
      const { reference, translation } = credit;
      const source = {
        id: `${translation}:${reference}`,
        label: `${translation} ${reference}`,
        titleWords: '',
        forms: overlapWordForms(text),
      };
      // Passages get the same exemption as songs: words that also stand in a public-domain Bible
      // give no reason for a credit.
      const match = await matchOf(source, generated, isPublicDomain);
      if (match)
        reasons.push({ kind: 'bible_text', ...match, credit, suggestedCredit: verseCreditText(credit) });
    }
    for (const reference of unchecked) {
      const label = `${reference} (couldn't check the translation)`;
      reasons.push({
        kind: 'bible_unchecked',
        sourceId: reference,
        label,
        matchedRunWords: 0,
        hashedRuns: [],
      });
    }

    if (reasons.length === 0) return { verdict: 'clear', reasons };
    // Must come before the verdict and the cut. A song match of 5 words goes ahead of a Bible
    // match of 9, so the verdict is replace and the song cannot fall off the end of the list.
    reasons.sort(
      (a, b) =>
        KIND_RANK.indexOf(a.kind) - KIND_RANK.indexOf(b.kind) || b.matchedRunWords - a.matchedRunWords,
    );
    const verdict = reasons[0]?.kind === 'song_words' ? 'replace' : 'warn';
    return { verdict, reasons: reasons.slice(0, MAX_REASONS) };
  };
}

/** Null for a song that anyone may quote. */
function comparedSong(song: SongData): ComparedSource | null {
  const words = libraryWords(song);
  if (words.length === 0 || /\bpublic domain\b/i.test(song.copyright ?? '')) return null;

  const title = postSongTitle(song.title);
  return {
    id: song.id,
    label: title || 'A song without a title',
    titleWords: overlapWords(title).join(' '),
    forms: words.flatMap(overlapWordForms),
  };
}

async function matchOf(
  { id, label, titleWords, forms }: ComparedSource,
  generated: readonly IndexedWords[],
  isPublicDomain: (run: string) => Promise<boolean>,
) {
  const shared = generated.flatMap((text) => forms.flatMap((form) => sharedRuns(form, text)));
  // The added spaces make the title match by whole words, so a run that ends inside a title word
  // is not excused. Passages have an empty title, which excuses nothing.
  const telling = [...new Set(shared)].filter(
    (run) => isTellingRun(run) && !` ${titleWords} `.includes(` ${run} `),
  );
  const lengthOf = (run: string) => run.split(' ').length;

  const kept: string[] = [];
  // Longest first, so the limited searches go to the runs that matter most and the first one kept
  // is the longest.
  for (const run of telling.sort((a, b) => lengthOf(b) - lengthOf(a))) {
    if (!(await isPublicDomain(run))) kept.push(run);
  }
  const [longest] = kept;
  if (!longest) return null;
  return { sourceId: id, label, matchedRunWords: lengthOf(longest), hashedRuns: kept.map(overlapRunKey) };
}

/** A run that also stands in a free Bible is nobody's. What cannot be looked up is somebody's. */
function limitedBibleSearch(
  { appearsInPublicDomainBible }: FinalCopyDependencies,
  known: Map<string, boolean>,
): (run: string) => Promise<boolean> {
  let searches = 0;

  return async (run) => {
    // Known answers come before the counter and cost no search.
    const answer = known.get(run);
    if (answer !== undefined) return answer;
    // The first 12 new runs are looked up. From the 13th on the answer is false, which keeps the
    // run as a match. It is not stored, so a later check can still ask.
    if (searches++ >= MAX_BIBLE_SEARCHES) return false;

    try {
      const isFound = await appearsInPublicDomainBible(run);
      known.set(run, isFound);
      return isFound;
    } catch (error) {
      const message = 'Final-copy check could not search the Bible';
      logger.throttle('public-domain-lookup-failed', WARNING_WINDOW_MS, 'warn', message, errorName(error));
      // A failure is not stored either, so one bad moment does not settle the answer for later
      // checks.
      return false;
    }
  };
}

async function airedOf(
  airedVerses: NonNullable<FinalCopyInput['airedVerses']>,
): Promise<readonly AiredVerse[]> {
  try {
    // The await is needed: a bare return would let a rejected promise slip past this catch.
    return await airedVerses();
  } catch (error) {
    const message = 'Final-copy check could not list aired verses';
    logger.throttle('aired-verses-failed', WARNING_WINDOW_MS, 'warn', message, errorName(error));
    return [];
  }
}

interface Passage extends AiredVerse {
  text: string;
}

/** The passages that the texts name in the church's translations, and those that aired in their own. */
async function readPassages(
  { churchTranslations, canReadTranslation, fetchVerseText }: FinalCopyDependencies,
  texts: readonly string[],
  airedVerses: readonly AiredVerse[],
): Promise<{ passages: Passage[]; unchecked: string[] }> {
  const codeOf = (translation: string) => translation.trim().toUpperCase();
  // Codes are normalised before duplicates are removed, so " kjv" and "KJV" count as one.
  const readable = (codes: readonly string[]) => [...new Set(codes.map(codeOf))].filter(canReadTranslation);

  // A reference to a whole chapter has no verse to compare and is left out.
  const cited = texts
    .flatMap(citedReferences)
    .flatMap(({ reference, hasVerse }) => (hasVerse ? reference : []));
  const citations = [...new Set(cited)].slice(0, MAX_CITED);
  // Filtered before the cut, so verses in an unreadable translation do not take up the six places.
  const aired = airedVerses
    .map(({ reference, translation }) => ({ reference, translation: codeOf(translation) }))
    .filter(({ translation }) => canReadTranslation(translation))
    .slice(0, MAX_AIRED);
  // The church's own translations stand first and so get the three places for cited verses before
  // those that only aired.
  const translations = readable([...churchTranslations(), ...aired.map(({ translation }) => translation)]);

  const requests = new Map<string, AiredVerse & { isCited: boolean }>();
  const ask = (verse: AiredVerse, isCited: boolean) => {
    const key = `${verse.translation}:${verse.reference}`;
    // The first request for a verse wins. Cited verses are asked for before aired ones, so a verse
    // that is both stays marked as cited and is reported when its text is missing.
    if (!requests.has(key)) requests.set(key, { ...verse, isCited });
  };
  for (const reference of citations) {
    for (const translation of translations.slice(0, MAX_TRANSLATIONS)) ask({ reference, translation }, true);
  }
  for (const verse of aired) ask(verse, false);

  // A fetch that rejects becomes a null text, so one failure does not sink the others.
  const answers = await Promise.all(
    [...requests.values()].map(async ({ isCited, ...verse }) => ({
      ...verse,
      isCited,
      text: await fetchVerseText(verse.reference, verse.translation).catch(() => null),
    })),
  );
  // One translation without an answer is enough to list a cited verse as unchecked, even if
  // another gave its text. Aired verses without text are passed over.
  const missing = answers.filter(({ isCited, text }) => isCited && !text).map(({ reference }) => reference);
  // Without a readable translation no cited verse was requested, so each citation has to be listed
  // here.
  const unread = translations.length === 0 ? citations : [];
  return {
    passages: answers.flatMap(({ reference, translation, text }) =>
      text ? { reference, translation, text } : [],
    ),
    unchecked: [...new Set([...missing, ...unread])],
  };
}

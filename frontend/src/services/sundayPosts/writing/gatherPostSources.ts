/*
 * Collects from a service record the songs, verses and sermon points that posts may be built on,
 * together with an index of the lyrics and Bible words they must not repeat. The order matters:
 * lyrics and passages are read first, the overlap index is built from them, and only then can song
 * titles, the sermon title and slide points be tested against it. What is left out is mostly
 * tallied in one skipped object that the helpers share and change. Lookups are made through the
 * PostContent that is passed in.
 */
import { SOCIAL_POST_REQUEST_LIMITS as LIMITS } from '@cloud/postWriter';
import { isLicensedTranslation } from '@shared/bible/capabilities';
import type { PassageAddress } from '@shared/bible/passage';
import { parseReference } from '@shared/bible/referenceParser';
import type { SpokenRun } from '@shared/bridge/sundayPosts';
import type { AiredEntry, ServiceRecord, SnapshotItem } from '@shared/serviceRecord/serviceRecord';
import { postSongTitle } from '@shared/sundayPosts/postSongTitle';
import { libraryWords } from '@shared/sundayPosts/songWords';
import {
  buildOverlapIndex,
  findOverlap,
  OverlapIndex,
  type OverlapSources,
} from '@shared/sundayPosts/wordOverlap';
import { getGroupChildren } from '@shared/timeline/queries';
import { isScriptureKind, isSongKind } from '@shared/timeline/slideKinds';
import { createPacer } from '@shared/utils/createPacer';
import { wordsOf } from '../../serviceRecord/checkMaterial';
import { isSameLanguage } from './isSameLanguage';
import type { PostContent } from './postContent';
import { sermonDeckOf } from './sermonDeck';

/**
 * Limits how much is read for a long reference; chapters past the fifth are not read whole.
 */
const MAX_CHAPTERS = 5;
const FALLBACK_TRANSLATION = 'BSB';
/**
 * Matches titles that name no particular song, such as "Song 2", "Opening Song", "12" or an empty
 * one.
 */
const GENERIC_TITLE =
  /^(?:untitled|new|worship|praise|opening|closing|welcome|song|hymn)?(?:\s*(?:song|hymn|set|slides?))?\s*\d*$/i;

export interface GatheredVerse {
  reference: string;
  translation: string;
  /**
   * Empty when the verses were only listed and not looked up.
   */
  text: string;
}

/** What the posts of one service may be made of. */
export interface GatheredContent {
  songs: { groupId: string; title: string }[];
  verses: GatheredVerse[];
  /**
   * Null when no sermon deck was found, its title is blank, or the title repeats a lyric or verse.
   */
  sermonTitle: string | null;
  slidePoints: string[];
  /** The point that was on screen before a verse. */
  versePoints: ReadonlyMap<string, string>;
  overlap: OverlapSources;
  /** False when something aired whose words are unknown: a quote could then repeat them. */
  quotesAllowed: boolean;
  skipped: {
    songsWithoutWords: number;
    songsTitledLikeLyrics: number;
    versesWithoutText: number;
    versesNotChecked: number;
    pointsOverlapping: number;
  };
}

interface GatherOptions {
  /** References whose words are known to be among the record's hashes. */
  vouchedRefs?: ReadonlySet<string>;
  /** Off when earlier services are only listed. */
  lookUpVerses?: boolean;
  /** What was said, which tells the sermon from other decks. */
  speech?: readonly SpokenRun[];
}

type Aired = AiredEntry & { ref: string };

const hasReference = (entry: AiredEntry): entry is Aired => entry.ref !== undefined;
/**
 * Cuts by code points, so a character made of two code units is not split. The second trim removes
 * a space left at the cut: "Grace and truth" at 6 gives "Grace".
 */
const clip = (text: string, most: number) => [...text.trim()].slice(0, most).join('').trim();

/** Gathers the songs, verses and points of a service. Whatever could put a lyric or a verse on a picture is left out. */
export async function gatherPostSources(
  record: ServiceRecord,
  content: PostContent,
  { vouchedRefs = new Set(), lookUpVerses = true, speech = [] }: GatherOptions = {},
): Promise<GatheredContent> {
  // A record without a snapshot offers no songs, but its aired verses are still gathered.
  const items = record.snapshot?.items ?? [];
  const airedGroups = new Set(record.aired.map(({ groupId }) => groupId));
  const skipped: GatheredContent['skipped'] = {
    songsWithoutWords: 0,
    songsTitledLikeLyrics: 0,
    versesWithoutText: 0,
    versesNotChecked: 0,
    pointsOverlapping: 0,
  };

  // Covers each song in the running order, aired or not, so the words of a song that was skipped
  // are guarded against as well.
  const lyrics = lyricsByItem(items, content);
  const songs = airedSongs(items, airedGroups, lyrics, skipped);
  const { verses, texts } = lookUpVerses
    ? await readVerses(record.aired.filter(hasReference), content, vouchedRefs, skipped)
    : { verses: listedVerses(record.aired.filter(hasReference)), texts: [] };

  // Built before anything is offered, since titles and points are tested against it. When verses
  // are only listed, the verse part is built from no texts.
  const overlap: OverlapSources = {
    verses: buildOverlapIndex(texts),
    lyrics: await lyricIndex(record, [...lyrics.values()].flat(), content),
  };
  const offered = songs.filter(({ title }) => !GENERIC_TITLE.test(title) && !findOverlap(title, overlap));
  // Generic titles fall under this count too, not only those that overlap.
  skipped.songsTitledLikeLyrics = songs.length - offered.length;

  return {
    songs: offered,
    verses,
    ...sermonOf(record, sermonDeckOf(record, speech), content, overlap, skipped),
    overlap,
    quotesAllowed: uncheckedIn(record) === 0,
    skipped,
  };
}

/** An older record without the count is complete only if it holds any hashes. */
function uncheckedIn({ uncheckedAirings, checkRunKeys, aired }: ServiceRecord): number {
  // With no count, no keys and 8 airings, all 8 are taken as unchecked and quotes are not allowed.
  // A stored count of 0 is kept, because only a missing one falls through.
  return uncheckedAirings ?? (checkRunKeys?.length ? 0 : aired.length);
}

/** Every text that a song of the running order may have been sung from. */
function lyricsByItem(items: readonly SnapshotItem[], content: PostContent): Map<string, string[]> {
  const { groups, slides } = content.timeline;
  const titleKey = (title: string) => title.trim().toLowerCase();
  // Songs that share a title are kept together, since the title alone cannot tell which of them
  // was sung.
  const byTitle = Map.groupBy(content.listLibrarySongs(), ({ title }) => titleKey(title));

  const songs = items.filter(({ kind }) => kind === 'song');
  return new Map(
    songs.map(({ id, title }) => {
      const linkedId = groups.get(id)?.songMetadata?.songId;
      const linked = linkedId ? content.getLibrarySong(linkedId) : null;
      const alone = slides.get(id);
      // Joins four places where the words may be: the slides of the group, the linked library
      // song, a single slide with this id, and library songs of the same title. Wrong extras only
      // make the overlap test stricter.
      const texts = [
        getGroupChildren(id, groups, slides).map(wordsOf).filter(Boolean).join('\n'),
        ...(linked ? libraryWords(linked) : []),
        alone ? wordsOf(alone) : '',
        ...(title ? (byTitle.get(titleKey(title)) ?? []).flatMap(libraryWords) : []),
      ];
      // An item whose words are unknown gets an empty list, which airedSongs takes as a reason to
      // leave the song out.
      return [id, [...new Set(texts.filter(Boolean))]];
    }),
  );
}

function airedSongs(
  items: readonly SnapshotItem[],
  airedGroups: ReadonlySet<string | null>,
  lyrics: ReadonlyMap<string, string[]>,
  skipped: GatheredContent['skipped'],
): GatheredContent['songs'] {
  // Keyed by the title in lower case, so a song that was sung twice is offered once, with the
  // group of its first usable airing.
  const songs = new Map<string, GatheredContent['songs'][number]>();
  for (const { id, kind, title } of items) {
    if (kind !== 'song' || !airedGroups.has(id) || !title) continue;

    const name = postSongTitle(clip(title, LIMITS.songTitleChars));
    // Titles that come out empty, too long in words or already listed are passed over without
    // being counted as skipped.
    if (!name || name.split(/\s+/).length > LIMITS.songTitleWords || songs.has(name.toLowerCase())) continue;
    // A song without words does not claim its title, so a later item of the same name that has
    // words can still be offered.
    if (lyrics.get(id)?.length) songs.set(name.toLowerCase(), { groupId: id, title: name });
    else skipped.songsWithoutWords += 1;
  }
  return [...songs.values()].slice(0, LIMITS.songs);
}

async function lyricIndex(
  { aired, checkRunKeys = [] }: ServiceRecord,
  texts: readonly string[],
  { timeline, listLibrarySongs }: PostContent,
): Promise<OverlapIndex> {
  const index = new OverlapIndex();
  // The record's keys go in as they are. They cover words that aired even if the slide has since
  // changed or gone.
  for (const key of checkRunKeys) index.addKey(key);
  for (const { slideId } of aired) {
    const slide = timeline.slides.get(slideId);
    // Slides that are no longer in the timeline are passed over.
    if (slide && isSongKind(slide.kind)) index.add(wordsOf(slide));
  }
  for (const text of texts) index.add(text);

  const pace = createPacer();
  // The whole library is indexed, not just this service's songs, so a post cannot repeat a lyric
  // that was not sung that day.
  for (const song of listLibrarySongs()) {
    for (const text of libraryWords(song)) index.add(text);
    await pace();
  }
  return index;
}

/** Each reference once, in the order of the service. */
const firstAirings = (aired: readonly Aired[]) =>
  [...new Map(aired.toReversed().map((entry) => [entry.ref, entry])).values()].sort((a, b) => a.at - b.at);

/**
 * No lookup is made here, so the text stays empty and the translation is just the fallback code.
 */
function listedVerses(aired: readonly Aired[]): GatheredVerse[] {
  return firstAirings(aired)
    .filter(({ ref }) => ref.length <= LIMITS.referenceChars)
    .slice(0, LIMITS.verses)
    .map(({ ref }) => ({ reference: ref, translation: FALLBACK_TRANSLATION, text: '' }));
}

/**
 * Reads the passages that aired, whole chapters of them, to know their words again in a post. A verse whose words
 * cannot be known is not offered.
 */
async function readVerses(
  aired: readonly Aired[],
  content: PostContent,
  vouchedRefs: ReadonlySet<string>,
  skipped: GatheredContent['skipped'],
): Promise<{ verses: GatheredVerse[]; texts: string[] }> {
  const { publicDomainTranslations, timeline } = content;
  const isFree = (code: string) => publicDomainTranslations.includes(code);
  const texts = new Set<string>();
  const unchecked = new Set<string>();
  const readPassage = passageReader(content, isFree);

  // Goes through each airing, repeats included, because the same verse may have been shown in
  // another translation or on another slide.
  for (const { ref, version, slideId, kind, licensed } of aired) {
    const slide = timeline.slides.get(slideId);
    const slideText = slide && isScriptureKind(kind) ? wordsOf(slide) : '';
    if (slideText) texts.add(slideText);

    const own = version?.toUpperCase();
    let isOwnRead = false;
    // The set keeps a translation from being read twice: with BSB and KJV as the free ones and KJV
    // shown, two are read, not three.
    for (const code of new Set([...publicDomainTranslations, ...(own ? [own] : [])])) {
      const found = await readPassage(ref, code);
      for (const text of found) texts.add(text);
      // Only text in the translation that was shown proves that its words are known. Finds in the
      // others just add to the index.
      if (code === own && found.length > 0) isOwnRead = true;
    }

    // Any one of the four is enough for this airing. Still, a reference with one unknown airing is
    // dropped altogether, even if another airing of it was known.
    const isKnown = isOwnRead || slideText !== '' || licensed === false || vouchedRefs.has(ref);
    if (!isKnown) unchecked.add(ref);
  }
  skipped.versesNotChecked = unchecked.size;

  const verses: GatheredVerse[] = [];
  for (const entry of firstAirings(aired)) {
    if (unchecked.has(entry.ref)) continue;
    // A reference that is too long is not looked up, and is counted with the verses that have no
    // text.
    const verse = entry.ref.length <= LIMITS.referenceChars ? await offeredVerse(entry, content) : null;
    if (verse) verses.push(verse);
    else skipped.versesWithoutText += 1;
  }
  // The limit applies to the verses on offer. The texts stay complete, because the overlap index
  // needs all of them.
  return { verses: verses.slice(0, LIMITS.verses), texts: [...texts] };
}

/** Gives the texts of a passage in one translation. Each chapter is read once. */
function passageReader({ fetchChapterText, fetchVerseText }: PostContent, isFree: (code: string) => boolean) {
  // Stores the promise and not the result, so a second request for the same chapter joins the
  // first even while it is still running.
  const chapters = new Map<string, Promise<string | null>>();
  // Keyed without the translation: the last verse learned from one translation is passed along
  // when the same chapter is read in the next.
  const lastVerses = new Map<string, number>();

  const readChapter = (book: string, chapter: number, code: string) => {
    const place = `${book} ${chapter}`;
    const key = `${code} ${place}`;
    const reading =
      chapters.get(key) ??
      fetchChapterText({ book, chapter }, code, lastVerses.get(place)).then((found) => {
        if (found) lastVerses.set(place, found.lastVerse);
        return found?.text ?? null;
      });
    chapters.set(key, reading);
    return reading;
  };

  return async (reference: string, code: string): Promise<string[]> => {
    const found: (string | null)[] = [];
    for (const { book, chapter } of chaptersOf(reference)) found.push(await readChapter(book, chapter, code));
    // The exact passage is fetched as well for a free translation, and for any other when no
    // chapter gave text. That is also the way out for a reference that cannot be parsed, which has
    // no chapters.
    if (isFree(code) || !found.some(Boolean)) found.push(await fetchVerseText(reference, code));
    return found.filter((text) => text !== null);
  };
}

function chaptersOf(reference: string): Pick<PassageAddress, 'book' | 'chapter'>[] {
  const parsed = parseReference(reference);
  if (!parsed.success) return [];

  const { book, chapter, endChapter = chapter } = parsed.reference;
  // Chapters 3 to 5 give 5 - 3 + 1 = 3, so 3, 4 and 5 are read. Chapters 1 to 8 are cut to the
  // first five.
  const count = Math.min(MAX_CHAPTERS, endChapter - chapter + 1);
  return Array.from({ length: count }, (_, index) => ({ book, chapter: chapter + index }));
}

/**
 * In a translation that anyone may print: the one that was shown, else the one we prefer, else any. It must be in the
 * language that was shown.
 */
async function offeredVerse(
  { ref, version, licensed, slideId }: Aired,
  { publicDomainTranslations, fetchVerseText, timeline }: PostContent,
): Promise<GatheredVerse | null> {
  const shown = version?.toUpperCase();
  // Both signs are needed, the record's explicit false and a code that is not on the licensed
  // side. An unknown licence does not count as free.
  const isShownFree = shown !== undefined && licensed === false && !isLicensedTranslation(shown);
  // A set keeps the order of insertion, so this is the order of preference, and a shown BSB is
  // tried only once.
  const choices = new Set([
    ...(isShownFree ? [shown] : []),
    FALLBACK_TRANSLATION,
    ...publicDomainTranslations,
  ]);

  const slide = timeline.slides.get(slideId);
  // The slide's own words come first, then a fetch of the shown version. If neither gives text,
  // the language cannot be compared and the first translation with text is taken.
  const shownText = (slide && wordsOf(slide)) || (version && (await fetchVerseText(ref, version)));
  for (const translation of choices) {
    const text = await fetchVerseText(ref, translation);
    if (text && (!shownText || isSameLanguage(text, shownText))) return { reference: ref, translation, text };
  }
  return null;
}

function sermonOf(
  { aired }: ServiceRecord,
  sermon: SnapshotItem | null,
  { timeline }: PostContent,
  overlap: OverlapSources,
  skipped: GatheredContent['skipped'],
): Pick<GatheredContent, 'sermonTitle' | 'slidePoints' | 'versePoints'> {
  // Each refusal adds to the skipped count, so a text should pass through here only once.
  const allowed = (text: string | null) => {
    if (!text || !findOverlap(text, overlap)) return text;
    skipped.pointsOverlapping += 1;
    return null;
  };

  const title = clip(sermon?.title ?? '', LIMITS.slidePointChars) || null;
  const pointOfSlide = new Map<string, string>();
  for (const { slideId, groupId, kind } of aired) {
    // Without a sermon deck no slide gives a point. Songs and verses inside the deck are passed
    // over as well.
    if (!sermon || groupId !== sermon.id || isSongKind(kind) || isScriptureKind(kind)) continue;
    const point = clip(timeline.slides.get(slideId)?.title ?? '', LIMITS.slidePointChars);
    // A slide that just repeats the sermon title is no point of its own.
    if (point && point !== title) pointOfSlide.set(slideId, point);
  }

  // Duplicates go first, so a refused point that was shown on several slides is counted once. The
  // limit comes last, so refused points take no place.
  const points = [...new Set(pointOfSlide.values())]
    .filter((point) => allowed(point))
    .slice(0, LIMITS.slidePoints);
  return {
    sermonTitle: allowed(title),
    slidePoints: points,
    versePoints: versePointsOf(aired, sermon?.id ?? null, pointOfSlide, new Set(points)),
  };
}

/** Walks back from a verse to the point before it. Anything that is no part of the sermon ends the walk. */
function versePointsOf(
  aired: readonly AiredEntry[],
  sermonId: string | null,
  pointOfSlide: ReadonlyMap<string, string>,
  points: ReadonlySet<string>,
): Map<string, string> {
  const found = new Map<string, string>();
  const seen = new Set<string>();

  for (const [index, { ref }] of aired.entries()) {
    if (!ref || seen.has(ref)) continue;
    // Marked even when no point is found, so only the first airing of a verse decides and a later
    // repeat cannot attach it to another point.
    seen.add(ref);

    // Looks for the nearest earlier entry that is a point or lies outside the sermon. After point
    // A, verse 1 and verse 2, both verses get A. With a song from another group between A and the
    // verse, the walk stops at the song and the verse gets none.
    const before = aired
      .slice(0, index)
      .findLast((entry) => pointOfSlide.has(entry.slideId) || !isOfSermon(entry, sermonId));
    const point = before && pointOfSlide.get(before.slideId);
    // A point that was refused for overlap or fell past the limit is not attached to a verse
    // either.
    if (point && points.has(point)) found.set(ref, point);
  }
  return found;
}

function isOfSermon({ ref, kind, groupId }: AiredEntry, sermonId: string | null): boolean {
  // Verses count as part of the sermon wherever they are grouped, so the walk passes over them.
  // The null test keeps an entry without a group from matching a missing sermon id.
  return ref !== undefined || isScriptureKind(kind) || (groupId !== null && groupId === sermonId);
}

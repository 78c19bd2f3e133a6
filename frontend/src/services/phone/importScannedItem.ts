/*
 * Turns one match from a scan into an item at the end of the timeline. A song goes in as a song
 * group and a Bible reference as a slide or a scripture group; whatever is left becomes a title
 * slide. Verses take the longest path: the reference is parsed, its places are completed, and
 * their words are fetched. Words that can't be had for now don't stop the import, since slides
 * marked as lacking them go in instead. The verse path is also the one that asks `isStopped`,
 * because it waits before it adds anything.
 */
import { formatCitation, formatReference, type PassageAddress } from '@shared/bible/passage';
import { parseReference } from '@shared/bible/referenceParser';
import { createSlideContent } from '@shared/presets/content/contentFactories';
import { contentToPayload } from '@shared/timeline/contentToPayload';
import { bibleTextService, type FetchError } from '@/services/bible/bibleTextService';
import { inFigures, withLastVerse } from '@/services/bible/followingVerses';
import { passageCardItems } from '@/services/bible/verseCardItems';
import { browserItemToSlideData } from '@/services/timeline/drops/browserItemToSlideData';
import { buildScriptureGroup } from '@/services/timeline/drops/buildScriptureGroup';
import { slideFromDropData } from '@/services/timeline/drops/slideFromDropData';
import { presetIdToStore } from '@/stores/presets/effectivePreset';
import { useUnifiedStore } from '@/stores/unifiedStore';
import type { ScanMatch } from '@/utils/phone/matchScannedItem';
import { createVerseSlide } from '@/utils/timeline/createVerseSlide';
import { isScriptureGroupItem } from '@/utils/timeline/drag/dropSlideData';
import { newGroup } from '@/utils/timeline/groups/groupRecords';

/** Why words can be missing for now. */
const COME_LATER: FetchError['kind'][] = ['network-error', 'online-unavailable'];

const timeline = () => useUnifiedStore.getState().timeline;
/**
 * Reads the store afresh at each call, so an insert after an await lands behind whatever was added
 * in the meantime.
 */
const end = () => timeline().timelineOrder.length;

/**
 * Adds a printed line to the end of the service, unless it is `isStopped` before its words have come. Answers the id of
 * what was added, or nothing when it could not be.
 */
export function importScannedItem(
  match: ScanMatch,
  title: string,
  isStopped: () => boolean,
): Promise<string | undefined> {
  if (match.kind === 'song') {
    const { song } = match;
    // `presetId` stands after the spread, so the song's default preset wins over a `presetId` that
    // the song may carry itself.
    return timeline().createSongGroup({ ...song, presetId: song.defaultPreset }, end());
  }
  return match.kind === 'verse' ? importVerses(match.reference, isStopped) : importTitle(title);
}

async function importVerses(reference: string, isStopped: () => boolean): Promise<string | undefined> {
  const parsed = parseReference(inFigures(reference));
  if (!parsed.success) return undefined;

  // The first place sits in the reference itself and the further ones in `others`. `Promise.all`
  // keeps this order for the citation.
  const cited = [parsed.reference, ...parsed.reference.others];
  const places = (await Promise.all(cited.map((place) => withLastVerse(place)))).flatMap(
    (place) => place ?? [],
  );
  // One place that could not be completed ends the import: with three cited and two left, nothing
  // is added rather than a passage with a gap.
  if (places.length < cited.length) return undefined;
  const passage = await bibleTextService.fetchPassageVerses(formatCitation(places));
  // Asked before both outcomes of the fetch, so that a stopped import adds no wordless slides
  // either.
  if (isStopped()) return undefined;
  // Other kinds of failure fall through: `item` stays undefined and nothing is added.
  if (!passage.ok && COME_LATER.includes(passage.error.kind)) return addWordless(places);
  const [item] = passage.ok ? passageCardItems(places, passage.verse) : [];
  if (!item) return undefined;

  const data = browserItemToSlideData({ item, sourceType: 'phone' });
  if (isScriptureGroupItem(data)) {
    const { group, children } = await buildScriptureGroup(data);
    // Building the group waited once more, so the earlier answer may be out of date.
    if (isStopped()) return undefined;
    return timeline().insertGroupWithChildren(group, children, end());
  }

  const slide = slideFromDropData(data);
  return slide && !isStopped() ? timeline().insertSlide(slide, end()) : undefined;
}

/** Whoever looks after missing words brings them once they can be had. */
function addWordless(places: readonly PassageAddress[]): string | undefined {
  const presetId = presetIdToStore('scripture');
  const version = useUnifiedStore.getState().bible.selectedVersion;
  const slides = versesOf(places).map((reference) => ({
    ...createVerseSlide({ text: '', reference, title: reference, version, presetId }),
    textOmitted: true,
  }));

  // A single slide goes in bare; several get a group whose `childIds` follow the order of the
  // slides.
  const [first, second] = slides;
  if (first && !second) return timeline().insertSlide(first, end());
  const childIds = slides.map(({ id }) => id);
  const group = newGroup('SCRIPTURE', formatCitation(places), { presetId, childIds });
  return timeline().insertGroupWithChildren(group, slides, end());
}

/** One citation for each slide. How many verses a whole chapter has is not known without its words. */
function versesOf(places: readonly PassageAddress[]): string[] {
  const [place, another] = places;
  // A place without a last verse counts as a range of one verse.
  const { verseStart, verseEnd = verseStart, endChapter } = place ?? {};
  // Verses can be counted out just for one place inside one chapter. Several places, a whole
  // chapter or a range across chapters share one slide with the full citation.
  if (!place || another || verseStart === undefined || verseEnd === undefined || endChapter !== undefined)
    return [formatCitation(places)];

  // Verses 16 to 18 give a length of 3 and the citations of 16, 17 and 18.
  return Array.from({ length: verseEnd - verseStart + 1 }, (_, index) =>
    formatReference({ book: place.book, chapter: place.chapter, verseStart: verseStart + index }),
  );
}

async function importTitle(scanned: string): Promise<string | undefined> {
  // `||` rather than `??`, so that an empty scan gets the fallback title too.
  const title = scanned || 'Untitled';

  return timeline().insertSlide(
    {
      id: crypto.randomUUID(),
      kind: 'slide',
      originalType: 'SLIDE',
      title,
      content: title,
      presetId: presetIdToStore('slide'),
      layout: 'title',
      payload: contentToPayload(createSlideContent({ title }), 'title') ?? undefined,
    },
    end(),
  );
}

/*
 * Builds a scripture group and its verse slides, or throws if even one verse stays without text.
 * Copies of the children are switched to the selected translation, one passage fetch fills the
 * blank ones, and resolveVerseText asks singly for the rest. The group's childIds follow the order
 * of the verses. Inserting the result is left to the caller.
 */
import type { GroupV3 } from '@shared/timeline/group';
import type { SlideV3 } from '@shared/timeline/slide';
import { bibleTextService } from '@/services/bible/bibleTextService';
import { presetIdToStore } from '@/stores/presets/effectivePreset';
import { createRendererLogger } from '@/utils/logger';
import type { DropSlideData } from '@/utils/timeline/drag/dropSlideData';
import { newGroup } from '@/utils/timeline/groups/groupRecords';
import { verseSlideFromDropData } from './slideFromDropData';
import { resolveVerseText, switchToSelectedTranslation, verseTextOf, withFetchedVerse } from './verseText';

const log = createRendererLogger('DropStrategies');

/**
 * The message counts verses for the log; userMessage names them for the toast. Verses without a
 * reference are left out of the list, and if none has one, "That verse" or "Those verses" stands
 * in.
 */
export class ScriptureGroupResolutionError extends Error {
  override readonly name = 'ScriptureGroupResolutionError';
  readonly userMessage: string;

  constructor(unresolved: readonly DropSlideData[], total: number) {
    super(`${unresolved.length} of ${total} verses could not be resolved`);

    const references = unresolved.flatMap((verse) => verse.ref || []).join(', ');
    const subject = references || (unresolved.length === 1 ? 'That verse' : 'Those verses');
    this.userMessage = `${subject} couldn't be loaded, so nothing was added. ${adviceFor(unresolved)}`;
  }
}

function adviceFor(unresolved: readonly DropSlideData[]): string {
  // The first unresolved verse with an online translation decides the advice. Its code is named
  // only while the browser reports a connection.
  const online = unresolved
    .map((verse) => bibleTextService.getTranslation(verse.version ?? ''))
    .find((translation) => translation?.source === 'online');

  return online && navigator.onLine
    ? `${online.code} isn't available right now. Choose a translation stored on this computer.`
    : 'Check your internet connection, or choose a translation stored on this computer.';
}

/** A passage in the selected translation. One verse without text refuses the whole of it. */
export async function buildScriptureGroup(
  request: DropSlideData,
): Promise<{ group: GroupV3; children: SlideV3[] }> {
  // Copies, because switchToSelectedTranslation changes its argument in place and the request must
  // keep its children. translationSource moves to `source`, the field that verseSlideFromDropData
  // reads.
  const candidates = (request.children ?? []).map(({ translationSource, ...verse }) => ({
    ...verse,
    source: translationSource,
  }));
  for (const candidate of candidates) switchToSelectedTranslation(candidate);

  const verses = await Promise.all((await fillFromOnePassage(candidates)).map(resolveVerseText));
  // A null holds the place of a failed verse, so the index below still matches verse to slide.
  const slides = verses.map((verse) => (verseTextOf(verse) ? verseSlideFromDropData(verse) : null));

  const unresolved = verses.filter((_, index) => !slides[index]);
  if (unresolved.length > 0) {
    log.error('Scripture group drop failed: verse text unresolved', {
      unresolved: unresolved.length,
      total: verses.length,
    });
    throw new ScriptureGroupResolutionError(unresolved, verses.length);
  }

  const children = slides.filter((slide) => slide !== null);
  const childIds = children.map((child) => child.id);
  return {
    group: newGroup('SCRIPTURE', request.title ?? '', {
      presetId: presetIdToStore('scripture'),
      childIds,
    }),
    children,
  };
}

/** One fetch for all the verses that lack text. What it leaves unfilled is then asked for verse by verse. */
async function fillFromOnePassage(verses: DropSlideData[]): Promise<DropSlideData[]> {
  // The range runs from the first blank verse to the last. Verses between them that have text may
  // be fetched too, but keep their own words.
  const blank = verses.filter((verse) => !verseTextOf(verse));
  const { book, chapter, verse: verseStart } = blank[0]?.metadata ?? {};
  const { chapter: lastChapter, verse: lastVerse } = blank.at(-1)?.metadata ?? {};
  const translation = blank[0]?.version;
  // Also the way out when no verse is blank, as there is then no first one to read from.
  if (!book || !chapter || !translation) return verses;

  // John 3:36 to 4:1 gives endChapter 4 and verseEnd 1; 3:16 to 3:18 gives only verseEnd 18; a
  // lone 3:16 gives neither. Across chapters verseEnd is set even if both verse numbers are equal.
  const endChapter = lastChapter === chapter ? undefined : lastChapter;
  const verseEnd = endChapter || lastVerse !== verseStart ? lastVerse : undefined;
  const result = await bibleTextService.fetchPassageVerses(
    { book, chapter, verseStart, verseEnd, endChapter },
    { translation },
  );
  if (!result.ok) return verses;

  // Keyed by chapter and verse, since verse numbers repeat when a passage crosses chapters. The
  // book is not in the key, so it is compared separately.
  const fetched = new Map(result.verse.map((verse) => [`${verse.chapter}:${verse.verseStart}`, verse]));
  return verses.map((verse) => {
    const found =
      verse.metadata?.book === book && fetched.get(`${verse.metadata.chapter}:${verse.metadata.verse}`);
    return found && !verseTextOf(verse) ? withFetchedVerse(verse, found) : verse;
  });
}

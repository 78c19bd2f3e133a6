/*
 * Finds slides whose licensed online text has reached a set age, fetches that text again and
 * writes it back without an undo step. A run collects the due slides, groups them by translation
 * and chapter, fetches a few groups at a time, and only then updates the slides that are still as
 * they were when collected. Two module variables keep runs from overlapping and remember calls
 * that arrive meanwhile. Callers come in through an immediate check, or through a watcher that
 * waits for the stores to be ready and then starts one run.
 */
import {
  isScriptureTextRemoved,
  REFRESH_SOURCE_MAX_AGE_MS,
  readScriptureFetchedAt,
  scriptureAgeDays,
  scriptureFetchedMetadata,
} from '@shared/bible/fetchDate';
import { slideHoldsOnlineLicensedText } from '@shared/bible/licensedSlides';
import type { PassageAddress } from '@shared/bible/passage';
import { parseReference } from '@shared/bible/referenceParser';
import { sameTranslationCode } from '@shared/bible/translation';
import type { SlideV3 } from '@shared/timeline/slide';
import { isScriptureKind, isTextOmitted } from '@shared/timeline/slideKinds';
import pLimit from 'p-limit';
import { useAccountStore } from '@/stores/account/accountStore';
import { useBibleStore } from '@/stores/bible/bibleStore';
import { runWithoutTimelineHistory } from '@/stores/timelineHistory';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { useOnlineStatusStore } from '@/stores/workspace/onlineStatusStore';
import { createRendererLogger } from '@/utils/logger';
import { bibleTextService, type VerseRecord } from './bibleTextService';
import { joinVerseTexts, withVerseText } from './verseText';

/** Publishers let a copy of their text be shown for a month. */
const DUE_AFTER_DAYS = 23;
const FETCHES_AT_ONCE = 3;

const logger = createRendererLogger('refreshStaleScripture');

/**
 * Holds the slide as it was when collected. It is compared with the store's slide before writing,
 * and the object itself is the key under which its new text is kept.
 */
interface DueSlide {
  slide: SlideV3;
  version: string;
  /** Null for a whole chapter, a passage over several and several places, which are fetched by themselves. */
  address: VerseAddress | null;
}

/**
 * Both ends are filled in, so a single verse carries its number twice: John 3:16 has 16 and 16.
 */
type VerseAddress = Pick<PassageAddress, 'book' | 'chapter'> & { verseStart: number; verseEnd: number };

interface FreshText {
  text: string;
  fumsToken?: string;
  fetchedAt: string;
}

/**
 * The numbers refreshed, failed and skipped add up to due.
 */
interface ScriptureRefreshCounts {
  due: number;
  refreshed: number;
  /** Their text did not come. */
  failed: number;
  /** Their text came, but they had changed or gone live meanwhile. */
  skipped: number;
  /**
   * One for each group, so John 3:16 and John 3:18-20 in one translation count as a single call.
   */
  calls: number;
}

type Reason = 'app-start' | 'deck-open' | 'pull';

/**
 * Set from the first call until its last pass has settled.
 */
let running: Promise<ScriptureRefreshCounts> | null = null;
let mustRunAgain = false;

/** Fetches the service's online verses again that are due. Calls during a run cause one more, and share its answer. */
function refreshStaleScripture(reason: Reason): Promise<ScriptureRefreshCounts> {
  if (running) mustRunAgain = true;
  // Clearing in finally matters when a run fails: otherwise later calls would be handed the same
  // rejected promise. Further passes keep the reason of the call that began the run.
  running ??= runUntilSettled(reason).finally(() => {
    running = null;
  });
  return running;
}

/**
 * A call while signed out or offline is dropped, not kept for later.
 */
export function refreshStaleScriptureIfReady(reason: Reason): void {
  if (canRefreshOnlineScripture()) void refreshStaleScripture(reason);
}

/** Once the service is loaded, somebody is signed in and the online translations are known. Answers its clean-up. */
export function refreshStaleScriptureAtStart(): () => void {
  // Any of the four stores may be the last to become ready, so a change in each leads to the same
  // check.
  const subscriptions = [useUnifiedStore, useAccountStore, useOnlineStatusStore, useBibleStore].map((store) =>
    store.subscribe(check),
  );
  const stop = () => {
    for (const unsubscribe of subscriptions) unsubscribe();
  };

  function check(): void {
    if (useUnifiedStore.getState().init.status !== 'ready') return;
    if (useBibleStore.getState().onlineStatus !== 'ready' || !canRefreshOnlineScripture()) return;

    // Unsubscribing comes first, so that store changes made by the run cannot start it again.
    stop();
    void refreshStaleScripture('app-start');
  }
  return stop;
}

function canRefreshOnlineScripture(): boolean {
  const { authStatus, currentUser, sessionIdTokenSentToMain } = useAccountStore.getState();
  // An account alone is not enough: its session token must have been sent on as well.
  const isSignedIn = authStatus === 'ready' && currentUser !== null && sessionIdTokenSentToMain;
  return isSignedIn && useOnlineStatusStore.getState().isOnline;
}

/**
 * A slide needs both a reference to ask by and words to replace; if either is blank it is passed
 * over. An age of exactly the limit is due.
 */
function isDueForScriptureRefresh(slide: SlideV3, now: number): boolean {
  return (
    !isTextOmitted(slide) &&
    !isScriptureTextRemoved(slide.metadata) &&
    isScriptureKind(slide.kind) &&
    slideHoldsOnlineLicensedText(slide) &&
    Boolean(slide.ref?.trim()) &&
    Boolean(slide.content?.trim()) &&
    scriptureAgeDays(readScriptureFetchedAt(slide.metadata), now) >= DUE_AFTER_DAYS
  );
}

async function runUntilSettled(reason: Reason): Promise<ScriptureRefreshCounts> {
  let counts: ScriptureRefreshCounts;
  do {
    // Cleared before the pass and not after it, so a call that comes while the pass is waiting
    // still brings another. A call during the second pass brings a third.
    mustRunAgain = false;
    counts = await runOnce(reason);
  } while (mustRunAgain);
  // These are the counts of the last pass, not a sum over all passes.
  return counts;
}

async function runOnce(trigger: Reason): Promise<ScriptureRefreshCounts> {
  const due = findDueSlides();
  if (due.length === 0) return { due: 0, refreshed: 0, failed: 0, skipped: 0, calls: 0 };

  // Verses of John 3 in HLT share the key "HLT\|John\|3", also when a slide spells the version
  // "hlt". A slide without an address is keyed by its own id and so stays alone.
  const groups = Map.groupBy(due, ({ slide, version, address }) =>
    address ? `${version.toUpperCase()}|${address.book}|${address.chapter}` : slide.id,
  );
  const limit = pLimit(FETCHES_AT_ONCE);
  // A result that is not ok comes back as an empty list, so it costs its own group the new text
  // but not the others.
  const fetched = await Promise.all([...groups.values()].map((group) => limit(() => fetchGroup(group))));

  const texts = new Map(fetched.flat());
  const refreshed = applyTexts(texts);
  const counts = {
    due: due.length,
    refreshed,
    failed: due.length - texts.size,
    skipped: texts.size - refreshed,
    calls: groups.size,
  };
  if (counts.failed > 0)
    logger.warn('Some stored Bible verses could not be re-checked', { trigger, ...counts });
  else logger.debug('Stored Bible verses re-checked', { trigger, ...counts });
  return counts;
}

function findDueSlides(): DueSlide[] {
  const { timeline, live } = useUnifiedStore.getState();
  const now = Date.now();

  // What is live now is left out here; what goes live during the fetches is caught in applyTexts.
  return [...timeline.slides.values()]
    .filter(({ id }) => id !== live.current?.id && !timeline.rehydration.pending.includes(id))
    .filter((slide) => isDueForScriptureRefresh(slide, now))
    .map((slide) => ({
      slide,
      version: slide.version?.trim() ?? '',
      address: verseAddressOfRef(slide.ref ?? ''),
    }));
}

/**
 * John 3:16 gives verses 16 to 16, as a missing end falls back to the start. Romans 8 has no start
 * verse and gives null, as does a reference that cannot be parsed; those are sent on as the text
 * on the slide.
 */
function verseAddressOfRef(reference: string): VerseAddress | null {
  const parsed = parseReference(reference.trim());
  if (!parsed.success || parsed.reference.others.length > 0) return null;

  const { book, chapter, verseStart, verseEnd = verseStart, endChapter = chapter } = parsed.reference;
  return verseStart === undefined || verseEnd === undefined || endChapter !== chapter
    ? null
    : { book, chapter, verseStart, verseEnd };
}

/** One request for all verses of a chapter. Text of another translation is nobody's. */
async function fetchGroup(group: readonly DueSlide[]): Promise<[DueSlide, FreshText][]> {
  const [first] = group;
  if (!first) return [];

  const { slide, version, address } = first;
  const addresses = group.flatMap((due) => due.address ?? []);
  // Takes one span from the lowest to the highest verse, gaps included: slides with verses 2 and
  // 30 ask for 2 to 30.
  const reference = address
    ? {
        ...address,
        verseStart: Math.min(...addresses.map(({ verseStart }) => verseStart)),
        verseEnd: Math.max(...addresses.map(({ verseEnd }) => verseEnd)),
      }
    : (slide.ref ?? '');

  const result = await bibleTextService.fetchPassageVerses(reference, {
    translation: version,
    maxAgeMs: REFRESH_SOURCE_MAX_AGE_MS,
  });
  const isOwnText = ({ translation }: VerseRecord) =>
    translation.source === 'online' && sameTranslationCode(translation.code, version);
  // A single verse from another translation, or from a source that is not online, discards the
  // answer for the whole group.
  if (!result.ok || !result.verse.every(isOwnText)) return [];

  // A slide whose own verses are not in the answer gets no entry and is counted as failed.
  return group.flatMap((due): [DueSlide, FreshText][] => {
    const fresh = freshTextOf(due, result.verse);
    return fresh ? [[due, fresh]] : [];
  });
}

function freshTextOf({ address }: DueSlide, verses: readonly VerseRecord[]): FreshText | null {
  const own = address
    ? verses.filter(({ verseStart }) => verseStart >= address.verseStart && verseStart <= address.verseEnd)
    : verses;
  const text = joinVerseTexts(own);
  // The first verse stands for all of the slide's verses. The empty default keeps this from
  // throwing when no verse falls in the slide's range.
  const [{ fumsToken, fetchedAt = new Date().toISOString() } = {}] = own;
  // Empty text counts as no answer, so a slide does not lose its words to it.
  return text && fetchedAt ? { text, fumsToken, fetchedAt } : null;
}

/** The operator did not make these changes, so no undo may take them back. Answers how many slides took theirs. */
function applyTexts(texts: ReadonlyMap<DueSlide, FreshText>): number {
  // Reads the store anew, since slides may have been edited, removed or shown while the fetches
  // ran.
  const { timeline, live } = useUnifiedStore.getState();
  // Nothing is written during hydration, and the texts that came are counted as skipped.
  if (timeline.isHydrating) return 0;

  return runWithoutTimelineHistory(() => {
    let refreshed = 0;
    for (const [{ slide: collected }, { text, fumsToken, fetchedAt }] of texts) {
      const slide = timeline.slides.get(collected.id);
      if (!slide || slide.id === live.current?.id || hasChanged(slide, collected)) continue;

      // Takes contentDocument out of the metadata, as it would otherwise stay beside words it was
      // not made with.
      const { contentDocument: _outdated, ...metadata } = slide.metadata ?? {};
      timeline.updateSlide(slide.id, {
        content: text,
        payload: withVerseText(slide.payload, text, fumsToken),
        metadata: {
          ...metadata,
          ...scriptureFetchedMetadata(fetchedAt, slide.version, slide.translationSource),
        },
      });
      refreshed++;
    }
    return refreshed;
  });
}

/**
 * Compares values and not the slide objects, so a change to something else, such as the payload,
 * does not stop the new text. A slide whose text has since been omitted counts as changed.
 */
function hasChanged(slide: SlideV3, collected: SlideV3): boolean {
  const facts = ['content', 'ref', 'version', 'translationSource'] as const;
  return isTextOmitted(slide) || facts.some((fact) => slide[fact] !== collected[fact]);
}

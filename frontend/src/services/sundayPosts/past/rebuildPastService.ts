/*
 * Turns one row of the list of earlier services into a service record, with a draft of what the
 * posts need beyond it. A row that carries a record passes straight through. Otherwise the
 * timeline is read and cut down to the slides that count as shown, their words are hashed, and the
 * verses heard in the row's time window are added. Being offline, or having neither a readable
 * timeline nor a window, ends the rebuild with a code, while verse texts and detections that
 * cannot be fetched only make the result poorer.
 */
import type { ChecklistEntry } from '@cloud/sync/timeline';
import type { PastTimeline } from '@shared/bridge/sundayPosts';
import type { LiveSlide } from '@shared/frames/liveSlide';
import {
  type AiredEntry,
  isValidAiredEntry,
  isValidCheckRunKeys,
  isValidVerseReference,
  type ServiceRecord,
  type TimelineSnapshot,
} from '@shared/serviceRecord/serviceRecord';
import { MAX_EXTRA_LYRIC_RUN_KEYS } from '@shared/sundayPosts/limits';
import { overlapRunKeys } from '@shared/sundayPosts/wordOverlap';
import { getGroupChildren } from '@shared/timeline/queries';
import type { TimelineV3 } from '@shared/timeline/timeline';
import { zonedWallTimeToUtc } from '@shared/utils/zonedTime';
import { buildAiredEntry } from '@/services/serviceRecord/airedEntry';
import { collectCheckMaterial } from '@/services/serviceRecord/checkMaterial';
import { createRendererLogger } from '@/utils/logger';
import { dateOfDay } from '@/utils/sundayPosts/times/calendarDay';
import { buildTimelineSnapshot } from '@/utils/timeline/timelineSnapshot';
import type { PastServiceDraft } from '../writing/weekDraftTypes';
import type { PastServiceDependencies } from './PastServiceDependencies';
import type { PastService } from './pastServiceRows';

const NOON = 12;
/**
 * The cut comes after sorting by time, so the earliest 40 verses stay.
 */
const MAX_DETECTED_VERSES = 40;

export type RebuiltService =
  | { ok: true; record: ServiceRecord; draft: PastServiceDraft | null }
  | { ok: false; code: 'offline' | 'no_content' };

type Reads = Pick<PastServiceDependencies, 'timeline' | 'verseDetections' | 'fetchVerseText'>;

const logger = createRendererLogger('SundayPostsPast');

/** Makes up the record that an earlier service would have left. Without a sure time it was held at noon of its day. */
export async function rebuildPastService(
  { key, day, startedAtMs, from }: PastService,
  { teamId, timeZone, ...reads }: Reads & { teamId: string; timeZone: string | null },
): Promise<RebuiltService> {
  // A kept record needs no rebuilding, and the null draft tells the maker that nothing was made
  // up.
  if (from.record) return { ok: true, record: from.record, draft: null };

  const { window, timelineId } = from;
  const past = timelineId ? await reads.timeline(timelineId) : null;
  // Being offline stops even a service with a window, so that it can be run again later with its
  // timeline. After another failure a window is enough to go on, since the heard verses can still
  // fill the record.
  if (past && !past.ok) {
    if (past.code === 'offline') return { ok: false, code: 'offline' };
    if (!window) return { ok: false, code: 'no_content' };
  }

  const startedAt = startedAtMs ?? zonedWallTimeToUtc(dateOfDay(day), NOON, 0, timeZone);
  // Without a window the service has no length: it ends the moment it starts.
  const endedAt = window?.endMs ?? startedAt;
  const timeline = past?.ok ? timelineOf(past) : null;
  const snapshot = timeline && buildTimelineSnapshot(timeline, startedAt);
  const shown =
    timeline && snapshot && past?.ok
      ? airedOf(snapshot, timeline, past.checklist, { startedAt, endedAt, hasSpeech: window !== null })
      : { slides: [], screenSpans: [] };

  const words = await wordsOnScreen(shown.slides, snapshot, timeline, reads.fetchVerseText);
  const heard = window ? await detectedVerses(window, reads.verseDetections) : [];
  // A verse that was both shown and heard gives the same hashes twice, and the set keeps one of
  // each.
  const checkRunKeys = [...new Set([...words.keys, ...heard.flatMap(({ keys }) => keys)])];
  // Shown and heard entries overlap in time, so the joined list is sorted by time again when it
  // goes into the record.
  const aired = [...shown.slides.map(({ entry }) => entry), ...heard.map(({ entry }) => entry)];

  // In the draft, a heard verse is vouched for only when usable hashes came with it. One without
  // them still stands among the aired entries.
  return {
    ok: true,
    record: {
      schemaVersion: 1,
      id: key,
      status: 'finalized',
      localDate: day,
      startedAt,
      endedAt,
      endReason: 'quiet',
      countsAsService: true,
      sittings: [{ startedAt, endedAt }],
      aired: aired.sort((a, b) => a.at - b.at),
      snapshot,
      launchId: 'past-service',
      teamId,
      checkRunKeys,
      uncheckedAirings: words.unchecked,
    },
    draft: {
      screenSpans: shown.screenSpans,
      timeline: timeline ?? { groups: new Map(), slides: new Map() },
      extraLyricRunKeys: checkRunKeys,
      vouchedRefs: new Set(heard.flatMap(({ entry, keys }) => (keys.length > 0 ? (entry.ref ?? []) : []))),
      // With more words than can be compared, nothing would tell singing from speaking.
      hasSpeech: window !== null && checkRunKeys.length <= MAX_EXTRA_LYRIC_RUN_KEYS,
    },
  };
}

/**
 * The maps give the lookups by id that the functions below rely on.
 */
function timelineOf({ timelineOrder, groups, slides }: PastTimeline): TimelineV3 {
  return { timelineOrder, groups: new Map(groups), slides: new Map(slides) };
}

/**
 * The slide stays beside its entry because hashing needs the slide's own text, and the entry's
 * reference and version when that text will not do.
 */
interface ShownSlide {
  slide: LiveSlide;
  entry: AiredEntry;
}

/** The songs, verses and sermons that were shown. Of a song or a verse the checklist must say so, where there is one. */
function airedOf(
  snapshot: TimelineSnapshot,
  timeline: TimelineV3,
  checklist: readonly ChecklistEntry[],
  service: { startedAt: number; endedAt: number; hasSpeech: boolean },
): { slides: ShownSlide[]; screenSpans: PastServiceDraft['screenSpans'] } {
  // A map keeps the last value set for a key, so reversing first makes the earliest checklist
  // entry of an item win.
  const ticks = new Map(checklist.toReversed().map((entry) => [entry.itemId, entry]));
  const slides: ShownSlide[] = [];
  const spans: { startMs: number; endMs: number | null; kind: 'song' | 'verse' }[] = [];

  for (const { id, kind } of snapshot.items) {
    if (kind !== 'song' && kind !== 'scripture' && kind !== 'sermon') continue;

    const tick = ticks.get(id);
    // True when the item needs a tick, not when it has one. Sermons never need one, and with an
    // empty checklist nothing does, so every song, verse and sermon then counts as shown.
    const isTicked = kind !== 'sermon' && checklist.length > 0;
    if (isTicked && (!tick || tick.state === 'PENDING')) continue;

    const all = slidesOfItem(id, timeline);
    const shown = all.filter((slide) => tick?.airedChildIds?.includes(slide.id ?? ''));
    // All slides of an item share one time. The start of the service stands in for a sermon, or
    // where the checklist has no first time.
    const at = (isTicked && tick?.firstActiveWallMs) || service.startedAt;
    // Where the checklist names none of the item's slides as aired, the whole item counts.
    for (const slide of shown.length > 0 ? shown : all) {
      const entry = buildAiredEntry(slide, at);
      if (entry) slides.push({ slide, entry });
    }
    // Spans serve to set the screen against speech, so they need a window and a real first time.
    // The service's start would be a false one here.
    if (service.hasSpeech && isTicked && tick?.firstActiveWallMs) {
      spans.push({
        startMs: tick.firstActiveWallMs,
        endMs: tick.lastActiveWallMs,
        kind: kind === 'song' ? 'song' : 'verse',
      });
    }
  }

  // The order matters below: a span without an end runs to the start of the next one, and the last
  // to the end of the service. A song from 10:00 with no end, before a verse at 10:05, ends at
  // 10:05. No span ends before it starts.
  spans.sort((a, b) => a.startMs - b.startMs);
  return {
    slides: slides.sort((a, b) => a.entry.at - b.entry.at),
    screenSpans: spans.map(({ startMs, endMs, kind }, index) => ({
      startMs,
      endMs: Math.max(startMs, endMs ?? spans[index + 1]?.startMs ?? service.endedAt),
      kind,
    })),
  };
}

function slidesOfItem(id: string, { groups, slides }: TimelineV3): LiveSlide[] {
  // An item is a group or a lone slide. Group children are copied with their parent's id, which
  // leaves the timeline's own slides unchanged.
  if (groups.has(id))
    return getGroupChildren(id, groups, slides).map((slide) => ({ ...slide, parentId: id }));
  const alone = slides.get(id);
  return alone ? [alone] : [];
}

/** The hashed words of all that was on screen, and of every song that could have been sung. */
async function wordsOnScreen(
  shown: readonly ShownSlide[],
  snapshot: TimelineSnapshot | null,
  timeline: TimelineV3 | null,
  fetchVerseText: Reads['fetchVerseText'],
): Promise<{ keys: string[]; unchecked: number }> {
  if (!timeline) return { keys: [], unchecked: 0 };

  const keys = new Set<string>();
  // Groups whose song was taken whole. Both loops below share it, so a later slide of the same
  // song is collected with that known.
  const captured = new Set<string>();
  const verseTexts = new Map<string, Promise<string | null>>();
  let unchecked = 0;
  const add = (texts: readonly string[]) => {
    for (const text of texts) for (const key of overlapRunKeys(text)) keys.add(key);
  };
  const collect = (slide: LiveSlide) => {
    const material = collectCheckMaterial(slide, timeline, captured);
    if (material.wholeSongGroupId) captured.add(material.wholeSongGroupId);
    add(material.texts);
    return material;
  };

  for (const { slide, entry } of shown) {
    if (!collect(slide).unchecked) continue;

    const { ref, version } = entry;
    // The version is upper-cased so that "kjv" and "KJV" share one fetch. A failed fetch is kept
    // as null too, so it is not repeated, and each airing of that verse counts as unchecked.
    const verse = `${ref} ${version?.toUpperCase()}`;
    const reading =
      verseTexts.get(verse) ?? (ref && version ? fetchVerseText(ref, version).catch(() => null) : null);
    if (reading) verseTexts.set(verse, reading);
    const text = await reading;
    if (text) add([text]);
    else unchecked += 1;
  }

  // Songs that the checklist ruled out are hashed as well, since they may have been sung without
  // being shown. Material that stays unchecked here is not counted, because these slides are not
  // airings.
  for (const { id, kind } of snapshot?.items ?? []) {
    if (kind === 'song') for (const slide of slidesOfItem(id, timeline)) collect(slide);
  }
  return { keys: [...keys], unchecked };
}

/** The verses that were heard, each once, with the hashes of their words where those are known. */
async function detectedVerses(
  { startMs, endMs }: { startMs: number; endMs: number },
  verseDetections: Reads['verseDetections'],
): Promise<{ entry: AiredEntry; keys: string[] }[]> {
  const reply = await verseDetections({ fromMs: startMs, toMs: endMs }).catch(() => {
    logger.warn('Past verse detections could not be read');
    return null;
  });
  if (!reply?.ok) return [];

  const inOrder = reply.verses.toSorted((a, b) => a.detectedAt - b.detectedAt);
  // Reversing makes the first hearing win: a verse heard at 10:05 and 10:20 keeps 10:05. It also
  // leaves the map out of order, which is why the entries are sorted again below.
  const firsts = new Map(inOrder.toReversed().map((verse) => [verse.reference.trim(), verse]));
  return [...firsts]
    .filter(([reference]) => isValidVerseReference(reference))
    .sort(([, a], [, b]) => a.detectedAt - b.detectedAt)
    .slice(0, MAX_DETECTED_VERSES)
    .flatMap(([ref, { detectedAt, checkRunKeys }], index) => {
      const slideId = `detected-${index + 1}`;
      const entry = { at: detectedAt, slideId, groupId: null, kind: 'verse', ref, licensed: true };
      // Unusable hashes are dropped, but the verse itself stays.
      const keys = isValidCheckRunKeys(checkRunKeys) ? checkRunKeys : [];
      return isValidAiredEntry(entry) ? [{ entry, keys }] : [];
    });
}

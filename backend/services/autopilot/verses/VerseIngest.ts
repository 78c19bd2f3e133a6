/*
 * Takes verses that were detected in speech, drops repeats, and sends the rest to the page, the
 * session transcript and the activity log. A verse enters by `ingest`, which filters it, finds its
 * group and text, and hands it to `show`. Transcript text enters by `followReading`, which looks
 * for the opening words of verses in the groups that `ingest` has built, and ends in `show` as
 * well. The two paths share the groups and the times at which verses were shown, so a verse shown
 * by one is not soon shown again by the other's reading match. Everything is held in memory until
 * `reset`.
 */
import type { ActivityClient } from '@backend/services/activity/ActivityClient';
import type { BibleDatabase } from '@backend/services/bible/BibleDatabase';
import type { SessionTranscriptLogger } from '@backend/services/sessionTranscripts/SessionTranscriptLogger';
import { createLogger } from '@backend/utils/logger';
import type { ActivityEvent } from '@cloud/activity';
import type { ServerFrames } from '@cloud/autopilot/serverFrames';
import { CLEAR_CONFIDENCE, type VerseGroupPayload, type VersePayload } from '@shared/autopilot/listening';
import { formatReference } from '@shared/bible/passage';
import { listeningChannels } from '@shared/bridge/ai';
import { errorFields } from '@shared/utils/errorName';
import type { TellPages } from '../tellPages';
import {
  expandRangeToGroup,
  findFingerprintHit,
  type HeardVerse,
  memberOf,
  tryMergeGroup,
} from './verseGroups';

interface VerseIngestOptions {
  bibles: Pick<BibleDatabase, 'lookupPassage'>;
  transcript: Pick<SessionTranscriptLogger, 'logVerseBroadcast'>;
  activity: Pick<ActivityClient, 'enqueue'>;
  tellPages: TellPages;
}

/**
 * The common form that both paths bring a verse into before `show` passes it on.
 */
interface ShownVerse {
  id: string;
  reference: VersePayload['verse_reference'];
  text: string;
  confidence: number;
  /** What was said, where the words themselves led to the verse. */
  snippet?: string;
  provider: VersePayload['pipeline_metadata']['model_used'];
  detectedAt: number;
  provisional?: boolean;
  revisionId?: number;
}

/** The relay names one verse several times, as it grows surer. */
const DEDUP_WINDOW_MS = 4000;
/**
 * Bounds the memory of recent hearings, which would otherwise grow through a whole session.
 */
const DEDUP_MAX_ENTRIES = 16;
const SNIPPET_CHARS = 80;

const log = createLogger('VerseIngest');

/** Written as on the slides, whatever the relay calls it. */
function referenceOf({ book, chapter, verseStart, verseEnd }: HeardVerse): ShownVerse['reference'] {
  // A null end becomes undefined, so that a single verse has no end in its address.
  const address = { book, chapter, verseStart, verseEnd: verseEnd ?? undefined };
  return { ...address, display_text: formatReference(address) };
}

/**
 * A bare verse and a range of one share a key: John 3:16 and John 3:16-16 both give
 * `John|3|16|16`. Confidence stays out of it, so that surer hearings of one verse still meet.
 */
const keyOf = ({ book, chapter, verseStart, verseEnd }: Omit<HeardVerse, 'confidence'>) =>
  [book, chapter, verseStart, verseEnd ?? verseStart].join('|');

/** Turns every verse that was heard, by whichever microphone, into what the page shows. */
export class VerseIngest {
  /**
   * Kept in the order of announcement. Replacing a group under its own id leaves it in its place,
   * which matters to the searches that take the first or the last match.
   */
  private readonly groups = new Map<string, VerseGroupPayload>();
  /** When a verse of a group was last shown, by its id. */
  private readonly shownAt = new Map<string, number>();
  /**
   * When each key was last let through, and whether it was clear then. Dropped repeats are not
   * noted here.
   */
  private readonly lastHeard = new Map<string, { at: number; wasClear: boolean }>();

  /** The verse of each open question. */
  private readonly asked = new Map<string, string>();
  /** Verses that were confirmed. The relay sends each again, as unsure as before, though nothing is surer. */
  private readonly confirmed = new Set<string>();

  constructor(private readonly options: VerseIngestOptions) {}

  /**
   * After this, an answer to an earlier question finds no key and changes nothing.
   */
  reset(): void {
    this.groups.clear();
    this.shownAt.clear();
    this.lastHeard.clear();
    this.asked.clear();
    this.confirmed.clear();
  }

  /**
   * Must come before the answer, which carries the prompt's id but is not read for a verse. The
   * key is built from the book, chapter and verses, so it matches the same verse when it is heard
   * again.
   */
  noteQuestion({ promptId, ...verse }: ServerFrames['verse_confirm']): void {
    this.asked.set(promptId, keyOf(verse));
  }

  noteAnswer({ promptId, decision }: ServerFrames['verse_confirm_resolved']): void {
    const key = this.asked.get(promptId);
    // Any decision closes the question, but only a confirmation leaves something for `ingest` to
    // use.
    this.asked.delete(promptId);
    if (key && decision === 'confirm') this.confirmed.add(key);
  }

  /** A failure costs this one verse. */
  ingest(heard: HeardVerse, source: ActivityEvent['source'] = 'desktop'): void {
    const detectedAt = Date.now();
    // `delete` returns true only if the key was there, so a confirmation raises one hearing and is
    // then spent. Confidence 1 also gets it past an earlier unsure hearing: after 0.4 and a
    // confirmation, the next 0.4 is shown as 1.
    const verse = this.confirmed.delete(keyOf(heard)) ? { ...heard, confidence: 1 } : heard;
    // Comes before any lookup, so a repeat neither reads the Bible nor announces a group.
    if (this.isRepeat(verse, detectedAt)) {
      log.debug('Dropped a repeated verse', referenceOf(verse).display_text);
      return;
    }

    try {
      this.show(this.findVerse(verse, detectedAt), source);
    } catch (error) {
      log.error('A verse was lost', errorFields(error));
    }
  }

  /** Moves on within a passage that is being read, by the first words of each verse. */
  followReading(text: string): void {
    // Without a group there is no passage to move on in, which spares the work of normalizing the
    // text.
    if (this.groups.size === 0) return;

    const detectedAt = Date.now();
    // Reads the same map that `show` writes, so a hit starts its own cooldown and the next piece
    // of transcript does not repeat it.
    const hit = findFingerprintHit(text, this.groups.values(), this.shownAt, detectedAt);
    if (!hit) return;

    const { group, member } = hit;
    this.show({
      id: member.id,
      reference: {
        book: group.book,
        chapter: group.chapter,
        verseStart: member.verseNumber,
        display_text: member.displayText,
      },
      text: member.verseText,
      confidence: member.confidence,
      snippet: text.slice(0, SNIPPET_CHARS),
      provider: 'group-fingerprint',
      detectedAt,
    });
  }

  /** One that has become clear enough to be shown is news. */
  private isRepeat(verse: HeardVerse, now: number): boolean {
    const key = keyOf(verse);
    const isClear = verse.confidence >= CLEAR_CONFIDENCE;
    const last = this.lastHeard.get(key);
    // The window runs from the last hearing let through. An unsure verse blocks other unsure ones,
    // but not a clear one: 0.4 and then 0.9 a second later both pass. The absolute difference
    // keeps a clock that was set back by more than the window from turning later hearings into
    // repeats.
    if (last && Math.abs(now - last.at) <= DEDUP_WINDOW_MS && (last.wasClear || !isClear)) return true;

    this.lastHeard.set(key, { at: now, wasClear: isClear });
    const [oldest] = this.lastHeard.keys();
    // A call adds at most one key, so removing one is enough to stay at 16. A Map yields its keys
    // in the order they were first added.
    if (oldest !== undefined && this.lastHeard.size > DEDUP_MAX_ENTRIES) this.lastHeard.delete(oldest);
    return false;
  }

  private findVerse(verse: HeardVerse, detectedAt: number): ShownVerse {
    const { book, chapter, verseStart, confidence, provisional, revisionId } = verse;
    const heard = { confidence, provider: 'unified-pipeline', detectedAt, provisional, revisionId } as const;

    // Of a range that joined an earlier one, the part just announced is what comes next.
    const group = this.noteRange(verse, detectedAt);
    // After 16-18, a range 19-20 joins that group, and looking up the start of the new range gives
    // 19 and not 16.
    const first = group && memberOf(group, verseStart);
    if (first) {
      // Has no end on purpose: the page already has the range as a group, and is now told which
      // single verse of it to show.
      const reference = { book, chapter, verseStart, display_text: first.displayText };
      return { ...heard, id: first.id, reference, text: first.verseText };
    }

    // Reached by single verses, and by ranges the Bible does not have whole. Taking over a
    // member's id lets its cooldown begin, so that reading it aloud does not show it again.
    // Without a member, the id is made from the time and the address.
    const member = this.findMember(verse);
    return {
      ...heard,
      id: member?.id ?? [detectedAt, book, chapter, verseStart].join('-'),
      reference: referenceOf(verse),
      text: this.readVerseText(verse),
    };
  }

  /** The group that a range makes or joins. The page hears of it before the verse comes. */
  private noteRange(verse: HeardVerse, detectedAt: number): VerseGroupPayload | null {
    const { bibles, tellPages } = this.options;
    const range = expandRangeToGroup(verse, bibles, detectedAt);
    if (!range) return null;

    for (const existing of this.groups.values()) {
      // The first group that touches the range takes it, and the search ends there.
      const merged = tryMergeGroup(existing, range);
      if (!merged) continue;

      // The merged group has the id of the existing one, so it replaces it.
      this.groups.set(merged.groupId, merged);
      tellPages(listeningChannels.onVerseGroupUpdated, merged);
      return merged;
    }

    this.groups.set(range.groupId, range);
    tellPages(listeningChannels.onVerseGroupDetected, range);
    return range;
  }

  private findMember({ book, chapter, verseStart }: HeardVerse) {
    // Searches from the newest group back, so where several hold the verse, the range announced
    // last decides.
    const group = [...this.groups.values()].findLast(
      (group) => group.book === book && group.chapter === chapter && memberOf(group, verseStart),
    );
    return group && memberOf(group, verseStart);
  }

  /** The reference, where this computer's Bible does not have the verse. */
  private readVerseText({ book, chapter, verseStart, verseEnd }: HeardVerse): string {
    const verses = this.options.bibles.lookupPassage({
      book,
      chapter,
      verseStart,
      verseEnd: verseEnd ?? verseStart,
    });
    // A range that is partly there gives the text it has. An empty list joins to nothing, and then
    // the reference of the first verse stands in, such as "Jubilees 3:1".
    return verses.map(({ text }) => text).join(' ') || formatReference({ book, chapter, verseStart });
  }

  private show(verse: ShownVerse, source: ActivityEvent['source'] = 'desktop'): void {
    const { id, reference, text, confidence, snippet = '', provider, detectedAt } = verse;
    const { book, chapter, verseStart, verseEnd, display_text: displayText } = reference;
    const { transcript, activity, tellPages } = this.options;

    // The cooldown in `findFingerprintHit` counts from here, whichever path brought the verse.
    this.shownAt.set(id, detectedAt);
    log.info('Verse heard', displayText);
    // The page gets the time in whole seconds, while the transcript below gets milliseconds. The
    // audio times and durations are zero because a ShownVerse carries none.
    tellPages(listeningChannels.onVerseDetected, {
      id,
      verse_reference: reference,
      verse_text: text,
      context_filter: { verdict: 'show', confidence },
      detection_timestamp: Math.floor(detectedAt / 1000),
      transcription: { text: snippet, confidence, timestamp_start: 0, timestamp_end: 0 },
      pipeline_metadata: { model_used: provider, processing_time_ms: 0, audio_segment_duration_ms: 0 },
      provisional: verse.provisional,
      revision_id: verse.revisionId,
    });

    // The screens come first.
    transcript.logVerseBroadcast({
      displayText,
      book,
      chapter,
      verseStart,
      verseEnd,
      verseText: text,
      confidence,
      provider,
      detectedAt,
    });
    activity.enqueue({
      event_type: 'verse_displayed',
      source,
      metadata: {
        book,
        chapter,
        verse_start: verseStart,
        verse_end: verseEnd,
        display_text: displayText,
        confidence,
        detection_method: 'autopilot',
        source_provider: provider,
      },
    });
  }
}

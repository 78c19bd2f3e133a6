/*
 * Takes in each verse that was heard, lists it in the history and, if it was clear or confirmed,
 * brings it to the screens. Repeats drop out first unless confirmed; then the turn for the screens
 * is taken, the words are found, the row is written, and the turn is checked again before
 * `showVerse`. The provisional row kept here lets a later revision replace a verse that was
 * misheard.
 */
import type { VersePayload } from '@shared/autopilot/listening';
import { isHeldByOperator } from '@/services/autopilot/isHeldByOperator';
import { slideOfVerse } from '@/services/autopilot/slideInService';
import { useAutopilotControlStore } from '@/stores/autopilot/autopilotControlStore';
import { useHeardVersesStore } from '@/stores/autopilot/heardVersesStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import {
  insertVerse,
  type VerseEntry,
  verseKeyOf,
  withdrawMention,
} from '@/utils/autopilot/verses/verseHistory';
import { createRendererLogger } from '@/utils/logger';
import { emitTelemetry } from '@/utils/telemetry/emitTelemetry';
import { showsReference } from '@/utils/timeline/findSlideForReference';
import { isAskedFor } from './isAskedFor';
import { ResultCoordinator } from './ResultCoordinator';
import { showVerse, takeScreenTurn } from './showVerse';
import { toVerseEntry } from './verseEntry';
import { takeConfirmation } from './versePrompts';
import { findHeardWords } from './verseWords';

const SUPERSEDE_WINDOW_MS = 2500;

const logger = createRendererLogger('HeardVerses');

export const resultCoordinator = new ResultCoordinator();

/** A verse that the cloud may still correct, by the row it stands in. */
let provisional: { entryId: string; key: string; revision: number; at: number } | null = null;

/** For a service whose order has changed: what was heard before says nothing about it. */
export function forgetLastHeard(): void {
  provisional = null;
  resultCoordinator.reset();
}

/** Lists every verse, and shows one that was heard clearly enough or that somebody has confirmed. */
export async function takeHeardVerse(heard: VersePayload): Promise<void> {
  const { verse_reference: reference, context_filter } = heard;
  const { confidence } = context_filter;
  logger.live('📥 IPC verse-detected payload received', { id: heard.id, confidence });
  // A confirmed verse skips the check for repeats, the confidence threshold and `isAskedFor`, and
  // is later presented with `force`.
  const confirmedAt = takeConfirmation(reference);
  if (confirmedAt === undefined && !isNews(heard)) return;

  const { confidenceThreshold } = useAutopilotControlStore.getState().config;
  const isClear = confidence >= confidenceThreshold && isAskedFor(heard);
  const isMeant = confirmedAt !== undefined || isClear;
  // Taken before the wait for words, so that the check afterwards compares with the screens as
  // they were at the hearing. A verse that may not be shown takes no turn, and so doesn't cancel
  // an earlier one still waiting.
  const mayShow = isMeant && !isHeldByOperator(confirmedAt) ? takeScreenTurn() : () => false;

  const key = verseKeyOf(reference);
  const slide = slideOfVerse(key);
  const words = slide ?? (await findHeardWords(reference));
  if (!words) return;

  const heardAt = heard.detection_timestamp * 1000;
  const entry = toVerseEntry({ id: heard.id, reference, confidence, heardAt }, words, slide);
  const id = listVerse(heard, entry);

  const { live, selection } = useUnifiedStore.getState();
  // Already on the screens, the verse only becomes the current one, even if it was not clear
  // enough to be shown.
  if (live.current && showsReference(live.current, key)) {
    useHeardVersesStore.setState({ current: { id, reference: key, slide: live.current } });
    return;
  }
  if (!mayShow()) return;

  if (selection.followsShow) selection.clearSelection();
  const shown = slide ? 'timeline slide' : 'verse';
  logger.live(`✅ Auto-presenting ${shown}`, { key: slide?.navigationKey, confidence });
  // Recorded before the presentation is awaited, so that `isNews` can already take it into account
  // if the verse is heard again meanwhile.
  resultCoordinator.recordVerseDetection(key, slide?.navigationKey);
  emitTelemetry({ kind: 'autopilot.verse_displayed', v: 1, props: { confidence } });
  await showVerse(
    { id, reference: key, words, slide: entry.slide },
    { confidence, force: confirmedAt !== undefined, source: 'verse-detection' },
  );
}

/** Not the verse that is on the screens, nor one whose slide the voice has just gone to. */
function isNews({ verse_reference: reference, provisional: mayChange }: VersePayload): boolean {
  const key = verseKeyOf(reference);
  if (useHeardVersesStore.getState().current?.reference !== key) {
    return !resultCoordinator.shouldSuppressVerseDetection(key);
  }
  // A final result settles the verse: the next one listed will not withdraw a row as its
  // correction.
  if (!mayChange) provisional = null;
  return false;
}

/** Answers the id of the row that the verse stands in. */
function listVerse(heard: VersePayload, entry: VerseEntry): string {
  const { revision_id: revision = 0 } = heard;
  const key = verseKeyOf(entry.reference);
  // A provisional verse of revision 1 listed at 10000 ms is replaced by another verse of revision
  // 2 up to 12500 ms; after that both stay listed. Without a revision the verse counts as 0 and
  // replaces nothing of revision 0 or higher.
  const corrected =
    provisional &&
    performance.now() - provisional.at <= SUPERSEDE_WINDOW_MS &&
    revision > provisional.revision &&
    key !== provisional.key
      ? provisional
      : null;

  const { history: before } = useHeardVersesStore.getState();
  const { history, id } = insertVerse(corrected ? withdrawMention(before, corrected.entryId) : before, entry);
  useHeardVersesStore.setState({ history });

  // Overwritten at each listing, so only the verse listed last can still be corrected.
  provisional = heard.provisional ? { entryId: id, key, revision, at: performance.now() } : null;
  return id;
}

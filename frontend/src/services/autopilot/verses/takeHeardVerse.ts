import type { VersePayload } from '@shared/autopilot/listening';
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
import { findTimelineSlideForReference } from '@/utils/timeline/findSlideForReference';
import { ResultCoordinator } from './ResultCoordinator';
import { showVerse, takeScreenTurn } from './showVerse';
import { toVerseEntry } from './verseEntry';
import { findHeardWords } from './verseWords';

const REPEAT_WINDOW_MS = 4000;
const SUPERSEDE_WINDOW_MS = 2500;

const logger = createRendererLogger('HeardVerses');

export const resultCoordinator = new ResultCoordinator();

/** The verse heard last, so that its repeats within a few seconds count as one. */
let lastHeard: { key: string; at: number; wasClear: boolean } | null = null;
/** A verse that the cloud may still correct, by the row it stands in. */
let provisional: { entryId: string; key: string; revision: number; at: number } | null = null;

/** The operator has turned to something else. Heard again, the verse on the screens counts as new. */
export function clearCurrentVerse(): void {
  lastHeard = null;
  provisional = null;
  useHeardVersesStore.setState(({ current }) => ({ current: current && { ...current, isOver: true } }));
}

/** For a service whose order has changed: what was heard before says nothing about it. */
export function forgetLastHeard(): void {
  lastHeard = null;
  provisional = null;
  resultCoordinator.reset();
}

/** Shows a verse that was heard clearly enough, and lists every one. */
export async function takeHeardVerse(heard: VersePayload): Promise<void> {
  const { confidence } = heard.context_filter;
  logger.live('📥 IPC verse-detected payload received', { id: heard.id, confidence });
  if (!isNews(heard)) return;

  const { verse_reference: reference } = heard;
  const key = verseKeyOf(reference);
  const mayShow = isClear(heard) ? takeScreenTurn() : () => false;

  const slide = findTimelineSlideForReference(key, useUnifiedStore.getState().timeline.slides);
  const words = slide ?? (await findHeardWords(reference));
  if (!words) return;

  const heardAt = heard.detection_timestamp * 1000;
  const entry = toVerseEntry({ id: heard.id, reference, confidence, heardAt }, words, slide);
  const id = listVerse(heard, entry);
  if (!mayShow()) return;

  const { selection } = useUnifiedStore.getState();
  if (selection.followsShow) selection.clearSelection();
  const shown = slide ? 'timeline slide' : 'verse';
  logger.live(`✅ Auto-presenting ${shown}`, { key: slide?.navigationKey, confidence });
  resultCoordinator.recordVerseDetection(key, slide?.navigationKey);
  emitTelemetry({ kind: 'autopilot.verse_displayed', v: 1, props: { confidence } });
  await showVerse(
    { id, reference: key, words, slide: entry.slide },
    { confidence, source: 'verse-detection' },
  );
}

const isClear = ({ context_filter: { confidence } }: VersePayload) =>
  confidence >= useAutopilotControlStore.getState().config.confidenceThreshold;

/** Only a verse that is on the screens needs no showing. One that was heard badly may be heard well a moment later. */
function isNews(heard: VersePayload): boolean {
  const key = verseKeyOf(heard.verse_reference);
  const { current } = useHeardVersesStore.getState();
  if (current?.reference === key && !current.isOver) {
    if (!heard.provisional) provisional = null;
    return false;
  }

  const wasClear = isClear(heard);
  const isRepeat = lastHeard?.key === key && performance.now() - lastHeard.at < REPEAT_WINDOW_MS;
  if (isRepeat && (lastHeard?.wasClear || !wasClear)) return false;

  lastHeard = { key, at: performance.now(), wasClear };
  return !resultCoordinator.shouldSuppressVerseDetection(key);
}

/** Answers the id of the row that the verse stands in. */
function listVerse(heard: VersePayload, entry: VerseEntry): string {
  const { revision_id: revision = 0 } = heard;
  const key = verseKeyOf(entry.reference);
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

  provisional = heard.provisional ? { entryId: id, key, revision, at: performance.now() } : null;
  return id;
}

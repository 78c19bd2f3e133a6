/*
 * Sends the lyrics open in the editor through runSmartSplit, with askService as its way to the
 * service, and puts the slides that come back in place of the document. The editor store's `split`
 * field marks a run as under way and also tells which run it is, so the result, the failure and
 * the clean-up check it before they touch anything. The text taken at the start is compared again
 * at the end, and lyrics changed meanwhile win over the result.
 */
import type { SlidePosition, SplitFeatures } from '@cloud/songSplitter';
import { hasText } from '@shared/song/blankEdges';
import { wallSource } from '@shared/song/provenance';
import type { LyricSlide } from '@shared/song/song';
import { errorName } from '@shared/utils/errorName';
import { notifyInfo, notifyWarning } from '@/stores/notifications/notify';
import { changeDocument, commitTyping, useLyricEditorStore } from '@/stores/songs/lyricEditorStore';
import { useOnlineStatusStore } from '@/stores/workspace/onlineStatusStore';
import { createRendererLogger } from '@/utils/logger';
import { documentOfSlides, type LyricDocument } from '@/utils/songs/lyricDocument';
import { runSmartSplit } from './runSmartSplit';
import { SmartSplitError, type SmartSplitFailure } from './SmartSplitError';

const NOTICE_ID = 'smart-split';

const FAILURE_NOTICES: Record<SmartSplitFailure, [title: string, description: string]> = {
  offline: ["You're offline", 'Connect to the internet to use Smart Split. Your lyrics are unchanged.'],
  signed_out: ['Sign in to use Smart Split', 'Your lyrics are unchanged.'],
  unavailable: ["Smart Split isn't available right now", 'Your lyrics are unchanged. Try again in a moment.'],
  failed: ["Smart Split didn't work", 'Your lyrics are unchanged. Try again in a moment.'],
  lines_not_kept: ["Smart Split couldn't keep every line", 'Your lyrics are unchanged.'],
};

const logger = createRendererLogger('SmartSplit');

const editor = useLyricEditorStore.getState;

/** Cuts the lyrics in the editor into slides and names their sections, as one step that can be undone. */
export async function splitOpenSong(): Promise<void> {
  // Must come before the read below, so that the document taken there is the one after the commit.
  commitTyping();
  const { document, source, split } = editor();
  if (split || !document.text.trim()) return;
  // The text isn't blank here, yet no card may hold a line with text. That is told, while an empty
  // editor is passed over in silence.
  if (!document.cards.some(({ block }) => block.lines.some(hasText))) {
    notifyWarning('Nothing to split yet', {
      id: NOTICE_ID,
      description: 'Add some lyrics first, then click Smart Split.',
    });
    return;
  }

  // Another song, another version or a closed editor drops this, and with it whatever comes of the run.
  const run = {};
  // Compared by identity: no other run's object equals this one, though all of them are empty.
  const isCurrent = () => editor().split === run;
  useLyricEditorStore.setState({ split: run });

  try {
    const smartSplitApplied = document.smartSplitApplied || undefined;
    const breaks = smartSplitApplied ? 'engine' : source && wallSource({ ...source, smartSplitApplied });
    const slides = await runSmartSplit(document.text, askService, breaks ?? undefined);
    if (isCurrent()) takeResult(document, slides);
  } catch (error) {
    if (isCurrent()) tellFailure(error);
  } finally {
    // A run that was replaced must leave the field alone, or it would wipe the mark of its
    // successor.
    if (isCurrent()) useLyricEditorStore.setState({ split: null });
  }
}

async function askService(features: SplitFeatures): Promise<SlidePosition[]> {
  const { slides, code } = await window.aiAPI.splitFromFeatures({ features });
  if (slides.length === 0)
    throw new SmartSplitError(code ?? 'unavailable', 'Smart Split returned no slides.');
  return slides;
}

function takeResult(before: LyricDocument, slides: LyricSlide[]): void {
  const { typing, document } = editor();
  if (typing || document.text !== before.text) {
    notifyInfo('Smart Split stopped', {
      id: NOTICE_ID,
      description: 'You changed the lyrics meanwhile, and they stay as you left them.',
    });
    return;
  }

  const split = documentOfSlides(hideAsBefore(before, slides), true);
  changeDocument(({ starter, hiddenLineKeys }) => ({ ...split, starter, hiddenLineKeys }));
}

/** What the operator keeps off the screens stays off them, wherever its lines are now. */
function hideAsBefore({ cards }: LyricDocument, slides: readonly LyricSlide[]): LyricSlide[] {
  // One flag for each line with text, in song order. Cards of 2 and 1 lines, the second hidden,
  // give [false, false, true]; slides of 1 and 2 lines then take [false] and [false, true], and
  // neither is hidden. This holds only while the slides carry the same lines in the same order.
  const isHidden = cards.flatMap((card) => card.block.lines.filter(hasText).map(() => card.isHidden));
  let start = 0;

  return slides.map((slide) => {
    const own = isHidden.slice(start, start + slide.lines.length);
    start += slide.lines.length;
    // `every` is true for an empty list, so without the length check a slide without lines would
    // be hidden.
    return own.length > 0 && own.every(Boolean) ? { ...slide, hidden: true } : slide;
  });
}

function tellFailure(error: unknown): void {
  const isKnown = error instanceof SmartSplitError;
  if (!isKnown) logger.error('Smart Split failed unexpectedly', undefined, { error: errorName(error) });

  const { isOnline } = useOnlineStatusStore.getState();
  const code = isKnown ? error.code : 'failed';
  // Without a connection, signed_out is told as offline, since signing in could not work then
  // either.
  const [title, description] = FAILURE_NOTICES[code === 'signed_out' && !isOnline ? 'offline' : code];
  notifyWarning(title, { id: NOTICE_ID, description });
}

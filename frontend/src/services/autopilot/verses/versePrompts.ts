import type { ServerFrames } from '@cloud/autopilot/serverFrames';
import { orThrow } from '@shared/bridge/contract';
import { errorFields } from '@shared/utils/errorName';
import { useHeardVersesStore } from '@/stores/autopilot/heardVersesStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { insertPrompted, removeUnheard, verseKeyOf } from '@/utils/autopilot/verses/verseHistory';
import { createRendererLogger } from '@/utils/logger';
import { findTimelineSlideForReference } from '@/utils/timeline/findSlideForReference';
import { presentHistoryVerse } from './historyActions';
import { toVerseEntry } from './verseEntry';
import { findHeardWords } from './verseWords';

const logger = createRendererLogger('HeardVerses');
const { getState: get, setState: set } = useHeardVersesStore;

/** How much later than the cloud a question ends here, where the connection that would have told of it was lost. */
const LATE_MS = 2000;

/** The latest question. It may be answered elsewhere while its words are still being fetched. */
let openPromptId: string | null = null;

/** Lists a verse that the cloud is not sure of. Nothing shows until someone confirms it. */
export async function askToConfirm(prompt: ServerFrames['verse_confirm']): Promise<void> {
  const { promptId, confidence, book, chapter, verseStart, verseEnd, timeoutMs } = prompt;
  openPromptId = promptId;
  setTimeout(() => takeAnswer({ promptId, decision: 'deny' }), timeoutMs + LATE_MS);
  logger.live('⚑ verse_confirm prompt received', { promptId, confidence });

  const heard = { book, chapter, verseStart, verseEnd: verseEnd ?? undefined };
  const slide = findTimelineSlideForReference(verseKeyOf(heard), useUnifiedStore.getState().timeline.slides);
  const words = slide ?? (await findHeardWords(heard)) ?? { text: '' };
  if (openPromptId !== promptId) return;

  closePrompt();
  const entry = toVerseEntry(
    { id: promptId, reference: heard, confidence, heardAt: Date.now() },
    words,
    slide,
  );
  const { history, id } = insertPrompted(get().history, { ...entry, mentions: [] });
  set({ history, prompt: { promptId, entryId: id } });
}

/** Ends the question. A row that stood only for it goes with it; a verse that was heard before stays. */
function closePrompt({ keepRow = false } = {}): void {
  const { history, prompt } = get();
  if (prompt) set({ prompt: null, history: keepRow ? history : removeUnheard(history, prompt.entryId) });
}

export function takeAnswer({ promptId, decision, by }: ServerFrames['verse_confirm_resolved']): void {
  if (openPromptId === promptId) openPromptId = null;
  if (get().prompt?.promptId !== promptId) return;

  logger.live('⚑ verse_confirm resolved', { promptId, decision, by });
  closePrompt({ keepRow: decision === 'confirm' });
}

/** A book was named, and its verse may follow. */
export function awaitVerse(pendingBook: ServerFrames['book_pending']): void {
  const { pendingId, timeoutMs } = pendingBook;
  logger.live('⚑ book_pending opened', { pendingId });
  set({ pendingBook });
  setTimeout(() => endAwaiting({ pendingId }), timeoutMs + LATE_MS);
}

export function endAwaiting({ pendingId }: Pick<ServerFrames['book_pending'], 'pendingId'>): void {
  if (get().pendingBook?.pendingId === pendingId) set({ pendingBook: null });
}

/** Nobody listens any more, so that no answer would reach anyone. */
export function dropQuestions(): void {
  openPromptId = null;
  closePrompt();
  set({ pendingBook: null });
}

export function orphanPrompt(): void {
  set(({ prompt }) => ({ prompt: prompt && { ...prompt, isOrphaned: true } }));
}

/** The operator's own answer. A verse that is confirmed comes back from the cloud as one that was heard. */
export function answerPrompt(decision: ServerFrames['verse_confirm_resolved']['decision']): void {
  const { prompt } = get();
  if (!prompt) return;

  const { promptId, entryId, isOrphaned } = prompt;
  takeAnswer({ promptId, decision });
  if (isOrphaned) {
    if (decision === 'confirm') void presentHistoryVerse(entryId);
    return;
  }
  orThrow(window.aiAPI.resolveVerseConfirm(promptId, decision)).catch((error: unknown) => {
    logger.warn('The answer to a verse could not be sent', errorFields(error));
  });
}

import type { ServerFrames } from '@cloud/autopilot/serverFrames';
import { orThrow } from '@shared/bridge/contract';
import { errorFields } from '@shared/utils/errorName';
import { isHeldByOperator } from '@/services/autopilot/isHeldByOperator';
import { slideOfVerse } from '@/services/autopilot/slideInService';
import { useHeardVersesStore } from '@/stores/autopilot/heardVersesStore';
import {
  type HeardReference,
  insertPrompted,
  removeUnheard,
  verseKeyOf,
} from '@/utils/autopilot/verses/verseHistory';
import { createRendererLogger } from '@/utils/logger';
import { presentHistoryVerse } from './historyActions';
import { toVerseEntry } from './verseEntry';
import { findHeardWords } from './verseWords';

const logger = createRendererLogger('HeardVerses');
const { getState: get, setState: set } = useHeardVersesStore;

/** How much later than the cloud a question ends here, where the connection that would have told of it was lost. */
const LATE_MS = 2000;

/** Within it, the cloud sends a confirmed verse once more. */
const CONFIRMED_MS = 10_000;
/** So long the operator waits for that, before the verse is shown without it. */
const OVERDUE_MS = 3000;

/** The verse of each question that can still be answered, here or on a phone. The words of the latest may be on their way. */
const openQuestions = new Map<string, HeardReference>();
/** When each verse was confirmed that is to come again. */
const confirmedAt = new Map<string, number>();

/** Lists a verse that the cloud is not sure of. Nothing shows until someone confirms it. */
export async function askToConfirm(prompt: ServerFrames['verse_confirm']): Promise<void> {
  const { promptId, confidence, book, chapter, verseStart, verseEnd, timeoutMs } = prompt;
  const heard = { book, chapter, verseStart, verseEnd: verseEnd ?? undefined };
  openQuestions.set(promptId, heard);
  setTimeout(() => takeAnswer({ promptId, decision: 'deny' }), timeoutMs + LATE_MS);
  logger.live('⚑ verse_confirm prompt received', { promptId, confidence });

  const slide = slideOfVerse(verseKeyOf(heard));
  const words = slide ?? (await findHeardWords(heard)) ?? { text: '' };
  if ([...openQuestions.keys()].at(-1) !== promptId) return;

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
  const verse = openQuestions.get(promptId);
  openQuestions.delete(promptId);
  if (verse && decision === 'confirm') confirmedAt.set(placeOf(verse), performance.now());
  if (get().prompt?.promptId !== promptId) return;

  logger.live('⚑ verse_confirm resolved', { promptId, decision, by });
  closePrompt({ keepRow: decision === 'confirm' });
}

/** Of a passage, only its first verse comes again. */
const placeOf = (verse: HeardReference) => verseKeyOf({ ...verse, verseEnd: undefined });

/**
 * When somebody confirmed the verse that has just been heard. It counts for one detection, which is as unsure as the one
 * that was asked about.
 */
export function takeConfirmation(heard: HeardReference): number | undefined {
  const place = placeOf(heard);
  const at = confirmedAt.get(place);
  confirmedAt.delete(place);
  return at !== undefined && performance.now() - at < CONFIRMED_MS ? at : undefined;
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
  openQuestions.clear();
  confirmedAt.clear();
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
  const verse = openQuestions.get(promptId);
  takeAnswer({ promptId, decision });
  if (isOrphaned) {
    if (decision === 'confirm') void presentHistoryVerse(entryId);
    return;
  }
  orThrow(window.aiAPI.resolveVerseConfirm(promptId, decision)).catch((error: unknown) => {
    logger.warn('The answer to a verse could not be sent', errorFields(error));
  });
  if (verse && decision === 'confirm') setTimeout(() => showOverdue(placeOf(verse), entryId), OVERDUE_MS);
}

/** A connection can be lost long before anybody notices. */
function showOverdue(place: string, entryId: string): void {
  const at = confirmedAt.get(place);
  if (at !== undefined && !isHeldByOperator(at)) void presentHistoryVerse(entryId);
}

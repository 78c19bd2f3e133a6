/*
 * Carries out the operator's actions on the verse history: putting a row or one verse of a range
 * on the screens, and deleting entries. Presenting registers the pick first, waits for the words,
 * and goes on to `showVerse` only while that same pick stands. Deleting also drops the prompt and
 * the current verse if they point into what was removed.
 */
import { slideOfVerse } from '@/services/autopilot/slideInService';
import { useHeardVersesStore } from '@/stores/autopilot/heardVersesStore';
import { notifyInfo } from '@/stores/notifications/notify';
import { useUnifiedStore } from '@/stores/unifiedStore';
import {
  additionIdOf,
  findMember,
  findVerse,
  removeEntry,
  showMember,
  verseKeyOf,
} from '@/utils/autopilot/verses/verseHistory';
import { showVerse } from './showVerse';
import { findStoredWords } from './verseWords';

const { getState: get, setState: set } = useHeardVersesStore;

/** The operator's click on a verse of the history, or on one verse of a range. */
export async function presentHistoryVerse(id: string): Promise<void> {
  const { history } = get();
  const verse = findVerse(history, id) ?? findMember(history, id);
  if (!verse) return;

  useUnifiedStore.getState().selection.clearSelection();
  const isMember = 'verseNumber' in verse;
  const reference = isMember ? verse.displayText : verseKeyOf(verse.reference);
  const match = isMember ? slideOfVerse(reference) : null;
  const slide = isMember ? match && { key: match.navigationKey, id: match.slideId } : verse.slide;

  // Its words may come late. Until then no voice takes the verse's turn, but whatever the operator picks does.
  useUnifiedStore.getState().live.setPicked({ kind: 'verse', ref: reference, presetId: '' });
  // Read back from the store because the check after the wait compares by identity: a different
  // pick object means that this click has been overtaken.
  const { picked } = useUnifiedStore.getState().live;
  const words = await findStoredWords(reference, verse);
  if (useUnifiedStore.getState().live.picked !== picked) return;
  if (!slide && !words.text) {
    notifyInfo(`${reference} is not available right now`, 'Nothing was sent to the screen.');
    return;
  }

  // The history is read again here, since verses may have been listed while the words were on
  // their way. Writing back the copy from before the wait would lose them.
  if (isMember) set({ history: showMember(get().history, id) });
  const detection = { confidence: verse.confidence, force: true, source: 'operator' };
  await showVerse({ id, reference, words, slide: slide ?? undefined }, detection);
}

export function deleteHistoryEntry(additionId: string): void {
  const { history, prompt, current } = get();
  const removed = history.filter((entry) => additionIdOf(entry) === additionId);
  // Looks inside ranges too, so deleting a range also clears a prompt or current verse that names
  // one of its members.
  const isRemoved = (id = '') => Boolean(findVerse(removed, id) ?? findMember(removed, id));

  set({
    history: removeEntry(history, additionId),
    ...(isRemoved(prompt?.entryId) && { prompt: null }),
    // Heard again, it is listed again.
    ...(isRemoved(current?.id) && { current: null }),
  });
}

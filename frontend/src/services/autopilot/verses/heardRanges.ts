import type { ServerFrames } from '@cloud/autopilot/serverFrames';
import type { VerseGroupPayload } from '@shared/autopilot/listening';
import { bibleTextService } from '@/services/bible/bibleTextService';
import { useHeardVersesStore } from '@/stores/autopilot/heardVersesStore';
import { getEffectivePresetId } from '@/stores/presets/effectivePreset';
import { useUnifiedStore } from '@/stores/unifiedStore';
import {
  addListed,
  fillRange,
  hasRange,
  putRange,
  setVerseWords,
} from '@/utils/autopilot/verses/verseHistory';
import { notePassageAnnounced } from './isAskedFor';
import { toVerseEntry } from './verseEntry';
import { findHeardWords, wordsOf } from './verseWords';

const LISTED_CONFIDENCE = 0.9;

const { getState: get, setState: set } = useHeardVersesStore;

export async function takeHeardRange(range: VerseGroupPayload, isUpdate: boolean): Promise<void> {
  notePassageAnnounced();
  if (hasRange(get().history, range.groupId) !== isUpdate) return;

  const version = useUnifiedStore.getState().bible.selectedVersion;
  const translationSource = bibleTextService.getTranslation(version)?.source;
  const origin = { version, translationSource, presetId: getEffectivePresetId('scripture') };
  set({ history: putRange(get().history, range, origin) });

  const { groupId, book, chapter, verseStart, verseEnd } = range;
  const passage = await bibleTextService.fetchPassageVerses(
    { book, chapter, verseStart, verseEnd },
    { translation: version },
  );
  const verses = passage.ok ? passage.verse : [];
  const words = new Map(verses.map((verse) => [verse.verseStart, wordsOf(verse)]));
  set({ history: fillRange(get().history, groupId, version, words) });
}

/** Verses that the preacher announced together, to be read later. */
export async function takeListedVerses(listed: ServerFrames['verse_list']['verses']): Promise<void> {
  const heardAt = Date.now();
  const entries = listed.map(({ book, chapter, verse }) => {
    const reference = { book, chapter, verseStart: verse };
    const heard = { id: crypto.randomUUID(), reference, confidence: LISTED_CONFIDENCE, heardAt };
    return toVerseEntry(heard, { text: '', version: useUnifiedStore.getState().bible.selectedVersion });
  });
  const added = addListed(get().history, entries);
  set({ history: added });

  for (const { id, reference } of entries.filter((entry) => added.includes(entry))) {
    const words = await findHeardWords(reference);
    if (words) set({ history: setVerseWords(get().history, id, words) });
  }
}

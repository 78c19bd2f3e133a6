import { parseReference } from '@shared/bible/referenceParser';
import { DEFAULT_BIBLE_CODE } from '@shared/bible/translation';
import type { SmartSlideCard } from '@shared/slides/deck';
import type { TextElement } from '@shared/slides/textElement';
import { withoutUndefined } from '@shared/utils/withoutUndefined';
import { bibleTextService, type VerseRecord } from '@/services/bible/bibleTextService';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { cardOf, citesScripture } from './scriptureCards';

/**
 * Gives each cited verse its words, in the translation wanted for its slide or else in the church's. Where a verse
 * cannot be had, the slide keeps what it has, and one without words shows the reference.
 */
export function fillScripture(
  cards: readonly SmartSlideCard[],
  translations: Readonly<Record<string, string>> = {},
): Promise<SmartSlideCard[]> {
  const { selectedVersion } = useUnifiedStore.getState().bible;
  const house = bibleTextService.getTranslation(selectedVersion)?.code ?? DEFAULT_BIBLE_CODE;

  return Promise.all(
    cards.map(async (card) => {
      if (!card.elements.some(citesScripture)) return card;

      const elements = await Promise.all(
        card.elements.map((element) =>
          citesScripture(element) ? fillElement(element, translations[card.id] ?? house) : element,
        ),
      );
      const { wordCount, suggestedDuration } = cardOf(elements);
      return { ...card, elements, wordCount, suggestedDuration };
    }),
  );
}

async function fillElement(element: TextElement, translation: string): Promise<TextElement> {
  const { reference = '' } = element;
  const verse = await findVerse(reference, translation);
  if (!verse) return { ...element, text: element.text.trim() || reference, needsLookup: false };

  return withoutUndefined({
    ...element,
    text: verse.text,
    userText: undefined,
    hasUserEmphasisEdits: undefined,
    needsLookup: false,
    version: verse.translation.code,
    translationSource: verse.translation.source,
    copyright: verse.copyright,
    fumsToken: verse.fumsToken,
    fetchedAt: verse.fetchedAt,
  });
}

/** Not for a whole chapter, which no slide could hold. */
async function findVerse(reference: string, translation: string): Promise<VerseRecord | null> {
  const parsed = parseReference(reference);
  if (!parsed.success || parsed.reference.verseStart === undefined) return null;

  const result = await bibleTextService.fetchVerse(parsed.reference, { translation });
  return result.ok && result.verse.text.trim() ? result.verse : null;
}

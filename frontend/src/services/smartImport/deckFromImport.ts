import type { ImportedSong } from '@shared/import/importedSong';
import { deckSummary, type PlainTextSlideData, type SmartSlideCard } from '@shared/slides/deck';
import { countWords } from '@shared/slides/elements';
import { randomTag } from '@shared/utils/randomTag';
import { toLibraryDeckSlides } from '@/services/slides/deckSections';
import { importTagOf } from './songFromImport';

/** The text of each slide; an item that has none shows its title. */
export function deckTextsOf({ title, slides }: ImportedSong): string[] {
  const texts = slides.map((lines) => lines.join('\n')).filter((text) => text.trim() !== '');
  return texts.length > 0 ? texts : [title];
}

export function toDeck(
  item: ImportedSong,
  { id, presetId, cloudVersion }: Pick<PlainTextSlideData, 'id' | 'presetId' | 'cloudVersion'>,
): PlainTextSlideData {
  const isScripture = item.classification === 'verse';

  const cards = deckTextsOf(item).map(
    (text, order): SmartSlideCard => ({
      id: `import-${order}-${Date.now()}-${randomTag()}`,
      elements: [{ type: 'quote', text, ...(isScripture && { reference: item.title }) }],
      order,
      wordCount: countWords(text),
      primaryType: 'quote',
    }),
  );

  // Imported Scripture may be of any translation, under any licence, so it must never be uploaded.
  const slides = toLibraryDeckSlides(cards).map((slide) =>
    isScripture ? { ...slide, metadata: { ...slide.metadata, keepOnThisComputer: true } } : slide,
  );

  const now = new Date().toISOString();
  return {
    id,
    presetId,
    cloudVersion,
    title: item.title,
    content: deckSummary(slides),
    slides,
    metadata: { createdAt: now, updatedAt: now, tags: [importTagOf(item)] },
  };
}

import type { ImportedSong } from '@shared/import/importedSong';
import { deckSummary, type PlainTextSlideData, type SmartSlideCard } from '@shared/slides/deck';
import { countWords } from '@shared/slides/elements';
import { randomTag } from '@shared/utils/randomTag';
import { toLibraryDeckSlides } from '@/services/slides/deckSections';
import { matchEditedTexts } from '@/utils/library/matchEditedTexts';
import { contentDigest } from './contentDigest';
import { importTagOf } from './songFromImport';

/** The text of each slide; an item that has none shows its title. */
export function deckTextsOf({ title, slides }: ImportedSong): string[] {
  const texts = slides.map((lines) => lines.join('\n')).filter((text) => text.trim() !== '');
  return texts.length > 0 ? texts : [title];
}

export function toDeck(
  item: ImportedSong,
  {
    id,
    sharedId,
    presetId,
    cloudVersion,
    slides: before = [],
  }: Pick<PlainTextSlideData, 'id' | 'sharedId' | 'presetId' | 'cloudVersion' | 'slides'>,
): PlainTextSlideData {
  const isScripture = item.classification === 'verse';
  const texts = deckTextsOf(item);
  const origins = matchEditedTexts(
    before.map((slide) => slide.text),
    texts,
  );

  const cards = texts.map(
    (text, order): SmartSlideCard => ({
      // A service knows the slide by it.
      id: before[origins[order] ?? -1]?.id ?? `import-${order}-${Date.now()}-${randomTag()}`,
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
  const deck = {
    id,
    sharedId,
    presetId,
    cloudVersion,
    title: item.title,
    content: deckSummary(slides),
    slides,
  };
  const tags = [importTagOf(item)];
  return {
    ...deck,
    metadata: { createdAt: now, updatedAt: now, tags, importFingerprint: fingerprintOf(deck) },
  };
}

function fingerprintOf({ title, slides = [] }: PlainTextSlideData): string {
  const facts = slides.map(({ text, muted, metadata }) => [text, Boolean(muted), metadata?.layoutIntent]);
  return contentDigest([title, facts]);
}

/** As of a song: by its content, so that a chosen design is no edit, and a deck of which nobody can tell counts as edited. */
export function isDeckEditedSinceImport(deck: PlainTextSlideData): boolean {
  return deck.metadata?.importFingerprint !== fingerprintOf(deck);
}

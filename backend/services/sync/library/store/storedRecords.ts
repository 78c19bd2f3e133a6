import { deckSummary, type PlainTextSlideData, type SlideSection } from '@shared/slides/deck';
import type { SongData } from '@shared/song/song';

// A synced body leaves out what belongs to one computer. Writing one over an item must not lose that.

export function toStoredSong(pulled: SongData, existing: SongData | null): SongData {
  const { createdAt, importFingerprint } = existing?.metadata ?? {};
  const background = pulled.defaultBackground;
  const ownBackground =
    background && existing?.defaultBackground?.mediaId === background.mediaId
      ? existing?.defaultBackground
      : undefined;

  return {
    ...pulled,
    slides: pulled.slides ?? [],
    ...(pulled.metadata && { metadata: { createdAt, importFingerprint, ...pulled.metadata } }),
    ...(background && { defaultBackground: { ...ownBackground, ...background } }),
  };
}

export function toStoredDeck(pulled: PlainTextSlideData, existing: PlainTextSlideData | null) {
  const { createdAt, importFingerprint } = existing?.metadata ?? {};
  const slides = pulled.slides?.map(withTexts);

  return {
    ...pulled,
    ...(slides?.length && { slides, content: deckSummary(slides) }),
    ...(pulled.metadata && { metadata: { createdAt, importFingerprint, ...pulled.metadata } }),
  };
}

/** Words that were withheld arrive as no text at all, which the readers of a deck do not expect. */
function withTexts(section: SlideSection): SlideSection {
  const { metadata } = section;
  const elements = metadata?.elements?.map((element) => ({ ...element, text: element.text ?? '' }));
  return {
    ...section,
    text: section.text ?? '',
    ...(metadata && { metadata: { ...metadata, ...(elements && { elements }) } }),
  };
}

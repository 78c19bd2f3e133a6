import type { ImportedSong } from '@shared/import/importedSong';
import { normalizeTitle } from '@shared/import/normalizeText';
import { type ClassificationSignals, classifyImportedItem } from './classifyImportedItem';
import { type LabelledSlide, toSlidesAndSections } from './labelledSlides';

type Credits = Pick<ImportedSong, 'title' | 'sourceApp' | 'artist' | 'ccli' | 'copyright'>;

/** The last steps of every reader whose source holds more than songs. The class is decided on the untouched slides. */
export function finishPresentation(
  credits: Credits,
  slides: LabelledSlide[],
  markers: Pick<ClassificationSignals, 'category' | 'hasBibleReference'> = {},
): ImportedSong {
  const classification = classifyImportedItem({
    ...credits,
    ...markers,
    slides: slides.map(({ lines }) => lines),
    sectionLabels: slides.map(({ label }) => label),
  });

  const kept = classification === 'song' ? stripTitleSlide(credits.title, slides) : slides;
  return { ...credits, ...toSlidesAndSections(kept), classification };
}

/**
 * Orvane makes a song's title slide itself, so the source's would show twice. But a first sung line is often
 * the title too, so only a slide that is nothing but the title, and never returns, is taken for one.
 */
function stripTitleSlide(title: string, slides: LabelledSlide[]): LabelledSlide[] {
  const wanted = normalizeTitle(title);
  const isTitleCard = (slide: LabelledSlide) => normalizeTitle(slide.lines.join(' ')) === wanted;

  const [first, ...rest] = slides;
  return wanted && first && rest.length >= 2 && isTitleCard(first) && !rest.some(isTitleCard) ? rest : slides;
}

import type { ImportedSong } from '@shared/import/importedSong';
import { normalizeTitle } from '@shared/import/normalizeText';
import { parseSectionLabel } from '@shared/song/sectionLabels';
import type { SongDetail } from '@shared/song/songDetails';
import { type ClassificationSignals, classifyImportedItem } from './classifyImportedItem';
import { type LabelledSlide, toSlidesAndSections } from './labelledSlides';

type Credits = Pick<ImportedSong, 'title' | 'sourceApp' | SongDetail>;

const SUNG_SECTIONS: ReadonlySet<string | undefined> = new Set(['verse', 'chorus', 'pre-chorus', 'bridge']);

/**
 * The last steps of every reader whose source holds more than songs. The slides come in the groups that the
 * source keeps them in. The class is decided on the untouched slides.
 */
export function finishPresentation(
  credits: Credits,
  groups: LabelledSlide[][],
  markers: Pick<ClassificationSignals, 'category' | 'hasBibleReference'> = {},
): ImportedSong {
  const slides = groups.flat();
  const classification = classifyImportedItem({
    ...credits,
    ...markers,
    slides: slides.map(({ lines }) => lines),
    sectionLabels: slides.map(({ label }) => label),
  });

  const opensWithTitle = classification === 'song' && hasTitleCard(credits.title, groups);
  return { ...credits, ...toSlidesAndSections(opensWithTitle ? slides.slice(1) : slides), classification };
}

/**
 * Orvane makes a song's title slide itself, so the source's would show twice. But a first sung line is often
 * the title too, so only a slide that is nothing but the title, never returns and stands apart is taken for one.
 */
function hasTitleCard(title: string, groups: LabelledSlide[][]): boolean {
  const wanted = normalizeTitle(title);
  const isTitle = (slide: LabelledSlide) => normalizeTitle(slide.lines.join(' ')) === wanted;

  const [first, ...rest] = groups.flat();
  if (!wanted || !first || rest.length < 2 || !isTitle(first) || rest.some(isTitle)) return false;

  const standsApart = groups.find((group) => group.length > 0)?.length === 1;
  return standsApart && !SUNG_SECTIONS.has(parseSectionLabel(first.label).section);
}

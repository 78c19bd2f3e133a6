/*
 * Turns PowerPoint decks into imported items, one for each file. A deck is opened as a ZIP archive
 * and its slides are read one by one, their credit captions going to a footer shared by the whole
 * deck. Lines repeated across slides are removed next, then section labels are taken out. The deck
 * is classified last, and that decides whether hidden slides stay.
 */
import { isAbsenceError } from '@backend/utils/files/pathExists';
import type { ImportedSong } from '@shared/import/importedSong';
import { parseSectionLabel } from '@shared/song/sectionLabels';
import { collapseWhitespace } from '../formats/stripRtf';
import { withZipArchive, type ZipArchive } from '../formats/zipArchive';
import type { NoticeList } from '../NoticeList';
import { looksLikeWholeService } from '../rules/classifyImportedItem';
import { finishPresentation } from '../rules/finishPresentation';
import { type LabelledSlide, toSlidesAndSections } from '../rules/labelledSlides';
import { collectFiles, decodeText, fileStem, readEach } from '../sourceFiles';
import { POWERPOINT_FILE } from './powerPointFile';
import { extractPptxFooterMetadata, type PptxFooterMeta } from './pptxFooterMetadata';
import { stripRepeatedChrome } from './pptxRepeatedLines';
import { orderedSlideEntries } from './pptxSlideOrder';
import { extractSlideLines } from './pptxTextExtraction';
import { reportDeckProblem } from './reportDeckProblem';

/** One item for each deck below a folder: songs, but just as well sermons, notices and readings. */
export async function parsePptxLibrary(libraryPath: string, notices: NoticeList): Promise<ImportedSong[]> {
  const files = await collectFiles(libraryPath, {
    withLinks: true,
    onUnreadable(folder, error) {
      if (!isAbsenceError(error)) reportDeckProblem(`Cannot read folder "${folder}", skipping`, error);
    },
  });
  // Counted under one extension: "a.pps" goes in as "a.ppt".
  notices.countUnsupported(
    files.map((file) => file.replace(/\.pps$/i, '.ppt')),
    ['ppt', 'key', 'odp'],
  );

  const decks = files.filter((file) => POWERPOINT_FILE.test(file));
  return readEach(decks, notices, (file) =>
    withZipArchive(file, (zip) => parseDeck(zip, fileStem(file), notices)).catch((error: unknown) => {
      // Reported here, where the file name is known, then thrown again so that `readEach` still
      // sees the failure.
      reportDeckProblem(`Failed to parse "${file}"`, error);
      throw error;
    }),
  );
}

async function parseDeck(zip: ZipArchive, title: string, notices: NoticeList): Promise<ImportedSong> {
  const entries = await orderedSlideEntries(zip);
  if (entries.length === 0) throw new Error('The deck has no slides');

  const footer: PptxFooterMeta = {};
  const contents: string[][] = [];
  // Positions in `contents`, not slide numbers: if slide 2 has no text, a hidden slide 3 is noted
  // as 1.
  const hiddenContents = new Set<number>();
  let withoutText = 0;

  for (const entry of entries) {
    const { visible, all, isHidden } = extractSlideLines(decodeText(await zip.read(entry)));
    // This filter also fills `footer`. It goes through all lines, since credits are often in the
    // small type that `visible` lacks.
    const captions = new Set(
      all.filter((line) => extractPptxFooterMetadata(line, footer)).map(collapseWhitespace),
    );
    const content = visible.filter((line) => !captions.has(collapseWhitespace(line)));

    // Must run before the push, while the length is still the index this slide will get.
    if (content.length > 0 && isHidden) hiddenContents.add(contents.length);
    if (content.length > 0) contents.push(content);
    else if (captions.size === 0) withoutText++;
  }

  // The index is looked up before empty slides are filtered out, as `hiddenContents` would
  // otherwise point at the wrong ones.
  const slides = stripRepeatedChrome(contents)
    .map((lines, index) => ({ ...takeSectionLabel(lines), isHidden: hiddenContents.has(index) }))
    .filter(({ lines }) => lines.length > 0);
  const whole = finishPresentation(
    { title, sourceApp: 'pptx', ...footer },
    slides.map((slide) => [slide]),
  );

  // A song keeps its hidden verses, which may be sung another time. Notices are hidden because they are over.
  const shown = slides.filter(({ isHidden }) => !isHidden);
  // A deck with nothing but hidden slides is kept whole rather than emptied. Otherwise the old
  // sections are cleared first, so they cannot outlast the slides they were made for.
  const item =
    whole.classification === 'song' || shown.length === 0
      ? whole
      : { ...whole, sections: undefined, ...toSlidesAndSections(shown) };

  if (item.classification !== 'song' && looksLikeWholeService(item.slides)) notices.count('whole-service');
  notices.count('no-text-slides', withoutText);
  return item;
}

/** A slide's first line that names a section is its label. It is not carried to the slides after it. */
function takeSectionLabel(lines: string[]): LabelledSlide {
  // The label may stand below other lines. Without one the index is -1, which matches no position,
  // so every line stays.
  const index = lines.findIndex((line) => parseSectionLabel(line).section);
  return { label: lines[index] ?? '', lines: lines.filter((_, position) => position !== index) };
}

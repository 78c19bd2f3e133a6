import { dropPlaceholderAuthor, parseCcliNumber } from '@shared/import/ccliNumber';
import type { ImportedSong } from '@shared/import/importedSong';
import { splitIntoLines } from '../formats/stripRtf';
import { withZipArchive } from '../formats/zipArchive';
import { ZipTooLargeError } from '../formats/zipReadBudget';
import type { NoticeList } from '../NoticeList';
import { finishPresentation } from '../rules/finishPresentation';
import { collectFiles, fileStem, isCompanionFile, readDocument, readEach } from '../sourceFiles';
import { decodePresentation } from './ProPresenter7Decoder';
import { proPresenterTitle } from './proPresenterTitle';

/**
 * The end anchor keeps .pro6 and .probundle names out, and the flag lets .PRO in.
 */
const PRESENTATION_FILE = /\.pro7?$/i;
const BUNDLE_FILE = /\.probundle$/i;

export async function parseProPresenter7Library(
  libraryPath: string,
  notices: NoticeList,
): Promise<ImportedSong[]> {
  const files = await collectFiles(libraryPath);
  const presentations = files.filter((file) => PRESENTATION_FILE.test(file));
  const bundles = files.filter((file) => BUNDLE_FILE.test(file));

  return [
    ...(await readEach(presentations, notices, async (file) =>
      parseProPresenter7Buffer(await readDocument(file), file),
    )),
    ...(await readEach(bundles, notices, (file) => parseProbundleFile(file, notices))),
  ];
}

/** One entry over the budget refuses the whole bundle; one that is merely damaged costs only itself. */
function parseProbundleFile(bundlePath: string, notices: NoticeList): Promise<ImportedSong[]> {
  return withZipArchive(bundlePath, async (zip) => {
    const songs: ImportedSong[] = [];

    // Filtering comes before reading, so media and companion files are neither inflated nor
    // counted as skipped.
    for (const entry of zip.entries.filter(
      ({ name }) => PRESENTATION_FILE.test(name) && !isCompanionFile(name),
    )) {
      try {
        songs.push(parseProPresenter7Buffer(await zip.read(entry), entry.name));
      } catch (error) {
        // Rethrowing also drops the songs already gathered from this bundle, since the callback
        // then rejects instead of returning them.
        if (error instanceof ZipTooLargeError) throw error;
        notices.count('skipped-files');
      }
    }
    return songs;
  });
}

function parseProPresenter7Buffer(buffer: Buffer, fileName: string): ImportedSong {
  const {
    title,
    author,
    ccliNumber,
    copyrightYear,
    publisher = '',
    groups,
    isComplete,
    ...markers
  } = decodePresentation(buffer);

  // A whole presentation without words holds only media, which is no loss worth reporting.
  if (groups.flat().length === 0 && !isComplete) throw new Error('Not a ProPresenter 7 presentation');

  // A year of 1779 with the publisher lines "A" and "B" gives "© 1779 A; B"; a missing year is
  // filtered out and leaves no stray space.
  const copyright = [copyrightYear && `© ${copyrightYear}`, splitIntoLines(publisher).join('; ')]
    .filter(Boolean)
    .join(' ');
  return finishPresentation(
    {
      title: proPresenterTitle(fileStem(fileName), title),
      sourceApp: 'propresenter7',
      artist: dropPlaceholderAuthor(author),
      ccli: parseCcliNumber(ccliNumber),
      copyright: copyright || undefined,
    },
    groups,
    markers,
  );
}

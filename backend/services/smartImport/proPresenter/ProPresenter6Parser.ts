/*
 * Turns ProPresenter 6 documents into imported songs. The attributes of a document's root give the
 * title and credits, and its groups of slides give the words. Each slide yields the lines of a
 * single text box, chosen after the boxes are decoded and compared. Sections are resolved one
 * group at a time, from the group's name and its slides' labels, before the song is put together.
 */
import { dropPlaceholderAuthor, parseCcliNumber } from '@shared/import/ccliNumber';
import type { ImportedSong } from '@shared/import/importedSong';
import { splitIntoLines, stripRtfToLines } from '../formats/stripRtf';
import { childAt, childrenNamed, parseXml, type XmlElement } from '../formats/xml';
import type { NoticeList } from '../NoticeList';
import { finishPresentation } from '../rules/finishPresentation';
import { collectFiles, decodeText, fileStem, readDocument, readEach } from '../sourceFiles';
import { resolveGroupSections } from './groupSections';
import { restoreProPresenterTitle } from './proPresenterTitle';

// Taking a lyric box for credits would lose the lyric, so a weak sign counts only when every line shows one.
const STRONG_CREDIT_PATTERNS = /\bCCLI\b|\blicen[cs]e\s*(#|no\b|number\b)|©|\(c\)\s*(19|20)\d\d/i;
const WEAK_CREDIT_PATTERNS = /^(19|20)\d\d\b|all rights reserved|used by permission|public domain/i;

/**
 * From 1000 to 2999, so a filler such as "0" is not printed as a year.
 */
const PLAUSIBLE_YEAR = /^[12]\d{3}$/;

export async function parseProPresenter6LibraryAtPath(
  libraryPath: string,
  notices: NoticeList,
): Promise<ImportedSong[]> {
  const files = await collectFiles(libraryPath);
  const documents = files.filter((file) => /\.pro6$/i.test(file));

  const songs = await readEach(documents, notices, async (file) =>
    parseProPresenter6Xml(decodeText(await readDocument(file)), fileStem(file)),
  );
  notices.countUnsupported(files, ['pro4', 'pro5', 'pro6x']);
  return songs;
}

function parseProPresenter6Xml(xml: string, fileName: string): ImportedSong {
  const document = childAt(parseXml(xml), 'RVPresentationDocument');
  if (!document) throw new Error('Not a ProPresenter 6 document');

  // Missing and blank attributes both become '', which lets the `||` fallbacks below pass over
  // either.
  const attribute = (name: string) => document.attributes[name]?.trim() ?? '';
  const groups = members(document, 'groups', 'RVSlideGrouping').map((group) =>
    resolveGroupSections(
      group.attributes.name,
      members(group, 'slides', 'RVDisplaySlide').map((slide) => ({
        label: slide.attributes.label ?? '',
        lines: extractSlideText(slide),
      })),
    ),
  );

  return finishPresentation(
    {
      title: restoreProPresenterTitle(attribute('CCLISongTitle') || fileName),
      sourceApp: 'propresenter6',
      artist: dropPlaceholderAuthor(attribute('CCLIArtistCredits') || attribute('CCLIAuthor')),
      ccli: parseCcliNumber(attribute('CCLISongNumber')),
      copyright: buildCopyright(attribute('CCLICopyrightYear'), attribute('CCLIPublisher')),
    },
    groups,
  );
}

/**
 * Lists share the element name `array`; this attribute tells them apart.
 */
function arraysNamed(parent: XmlElement, name: string): XmlElement[] {
  return childrenNamed(parent, 'array').filter(({ attributes }) => attributes.rvXMLIvarName === name);
}

/** A list's members stand in a named array, or in some documents directly in their parent. */
function members(parent: XmlElement, arrayName: string, elementName: string): XmlElement[] {
  // A named array wins even when it is empty; the parent is searched only when there is none.
  return childrenNamed(arraysNamed(parent, arrayName)[0] ?? parent, elementName);
}

/** The longest text box that is not the credits. */
function extractSlideText(slide: XmlElement): string[] {
  const boxes = arraysNamed(slide, 'displayElements')
    .flatMap((array) => childrenNamed(array, 'RVTextElement'))
    .map(decodeNsStrings)
    .filter((lines) => lines.length > 0);

  const lyricBoxes = boxes.filter((lines) => !looksLikeCredits(lines));
  // When all boxes look like credits, the longest of them is used, so the slide keeps some text.
  // On equal length the earlier box wins.
  const byLength = (lyricBoxes.length > 0 ? lyricBoxes : boxes).toSorted(
    (a, b) => b.join('\n').length - a.join('\n').length,
  );
  return byLength[0] ?? [];
}

function decodeNsStrings(box: XmlElement): string[] {
  // The value may be the element's text or its `text` attribute. Of several with the same kind,
  // the last that is not empty counts.
  const content = (kind: string) =>
    childrenNamed(box, 'NSString')
      .filter(({ attributes }) => attributes.rvXMLIvarName === kind)
      .map(({ text, attributes }) => text.trim() || attributes.text)
      .findLast(Boolean);

  const rtf = content('RTFData');
  // Latin-1 turns each byte into one character, so no byte is lost before the RTF is read. Plain
  // text is the fallback only when there is no RTF, not when the RTF holds no words.
  if (rtf) return stripRtfToLines(Buffer.from(rtf, 'base64').toString('latin1'));
  return splitIntoLines(Buffer.from(content('PlainText') ?? '', 'base64').toString('utf8'));
}

/**
 * `every` is true for an empty list, so boxes without lines must be filtered out before this is
 * asked.
 */
function looksLikeCredits(lines: string[]): boolean {
  return (
    lines.some((line) => STRONG_CREDIT_PATTERNS.test(line)) ||
    lines.every((line) => WEAK_CREDIT_PATTERNS.test(line))
  );
}

/**
 * "2004" and "Example Music" give "© 2004 Example Music". A publisher that merely repeats the year
 * is dropped, and if nothing is left the result is undefined, not ''.
 */
function buildCopyright(year: string, publisher: string): string | undefined {
  return (
    [PLAUSIBLE_YEAR.test(year) && `© ${year}`, publisher !== year && publisher].filter(Boolean).join(' ') ||
    undefined
  );
}

/*
 * Turns the notices of an import into sentences for the user. The counts of skipped files are
 * added up first, then each notice is worded by its kind, program and count, and sentences that
 * came out identical are dropped. The text for an empty folder is built on the same list, with a
 * line of its own in front when no notice explains the lack of songs.
 */
import type { ImportNotice, ImportSourceApp } from '@shared/import/importedSong';
import { countOf } from '@shared/utils/countOf';

const IMPORT_APP_NAMES: Record<ImportSourceApp, string> = {
  propresenter7: 'ProPresenter',
  propresenter6: 'ProPresenter',
  easyworship7: 'EasyWorship',
  easyworship6: 'EasyWorship',
  openlp: 'OpenLP',
  pptx: 'PowerPoint',
  songselect: 'SongSelect',
};

/** One line for each notice; two that read the same are told once. */
export function importNoticeTexts(notices: readonly ImportNotice[]): string[] {
  // These are the same objects as in the list, which is why includes can find them below by
  // identity.
  const skipped = notices.filter(({ kind }) => kind === 'skipped-files');

  // This sentence names no program, so the counts of all programs go into one.
  const merged = notices.map((notice) =>
    skipped.includes(notice)
      ? { ...notice, count: skipped.reduce((sum, { count = 0 }) => sum + count, 0) }
      : notice,
  );
  // Two skipped-files notices with counts 2 and 3 both become 5, read alike, and leave one
  // sentence at the place of the first. If none has a count the sum is 0, which selects the
  // wording without a number.
  return [...new Set(merged.map(importNoticeText))];
}

const NOTHING_IN_FOLDER =
  'No songs found in that folder. Choose your library folder, or a folder with PowerPoint files in it.';

/** Says of a folder without songs why it has none. Text files that aren't songs are no reason. */
export function nothingFoundText(notices: readonly ImportNotice[]): string {
  // An empty list has no reason either, so the folder sentence then stands alone.
  const hasReason = notices.some(({ kind }) => kind !== 'non-songselect-files');
  return [...(hasReason ? [] : [NOTHING_IN_FOLDER]), ...importNoticeTexts(notices)].join(' ');
}

function importNoticeText({ kind, app, format, count = 0 }: ImportNotice): string {
  const program = IMPORT_APP_NAMES[app];
  // A count of 0 means that the number is unknown. It takes the singular here, to agree with
  // uncounted wordings such as "A PowerPoint file was".
  const [were, them, they] = count > 1 ? ['were', 'them', 'they'] : ['was', 'it', 'it'];
  const several = (noun: string, uncounted: string) => (count > 0 ? countOf(count, noun) : uncounted);

  // There is no default, so under strict null checks a new kind without a case here is a type
  // error.
  switch (kind) {
    case 'skipped-files':
      return count > 0
        ? `${countOf(count, 'song')} couldn't be read and ${were} skipped.`
        : "Some songs couldn't be read and were skipped.";
    case 'too-large':
      return program === 'ProPresenter'
        ? `${several(`${program} bundle`, `A ${program} bundle`)} ${were} too large to import. Export fewer songs in each bundle, then try again.`
        : `${several(`${program} file`, `A ${program} file`)} ${were} too large to import. Split ${them} into smaller files, then try again.`;
    case 'unsupported-format':
      return unsupportedFormatText(format, count) ?? `Orvane can't read this ${program} format yet.`;
    case 'library-locked':
      return `${program} is open. Close ${program} and try again.`;
    case 'library-unreadable':
      return `Orvane couldn't read your ${program} library. Try again.`;
    case 'non-songselect-files':
      return count > 0
        ? `${countOf(count, 'other text file')} skipped.`
        : 'Some text files in that folder were skipped. They were not SongSelect downloads.';
    case 'no-text-slides':
      return `${several('slide', 'Some slides')} had no text we could read, such as words inside pictures.`;
    case 'whole-service':
      return `${several('file', 'A file')} looked like a whole service, so ${they} went to your Slides library. Save each song as its own file to bring it in as a song.`;
  }
}

function unsupportedFormatText(format: string | undefined, count: number): string | undefined {
  // Unlike above, 0 takes the plural, since the uncounted wording is plural: "Keynote files were
  // skipped. Export them as PowerPoint first."
  const them = count === 1 ? 'it' : 'them';
  const skipped = (noun: string, extension: string, uncounted: string) =>
    count > 0 ? `${countOf(count, noun)}${extension} skipped.` : `${uncounted} files were skipped.`;

  switch (format) {
    case 'easyworship2009':
      return 'This looks like an EasyWorship 2009 library. Orvane can read EasyWorship 6 and 7. Open it in EasyWorship 7 once, then try again.';
    case 'pro4':
    case 'pro5':
      return 'These are files from ProPresenter 5 or older. Import them into ProPresenter 6 or 7 first, then try again.';
    case 'ppt':
      return `${skipped('older PowerPoint file', ' (.ppt)', 'Older PowerPoint (.ppt)')} Open ${them} in PowerPoint and save as .pptx.`;
    case 'key':
      return `${skipped('Keynote file', '', 'Keynote')} Export ${them} as PowerPoint first.`;
    case 'odp':
      return `${skipped('OpenDocument Presentation file', ' (.odp)', 'OpenDocument Presentation (.odp)')} Export ${them} as PowerPoint first.`;
    default:
      return undefined;
  }
}

import type { ImportedSong, ImportSourceApp } from '@shared/import/importedSong';
import { parseEasyWorshipData } from './easyWorship/EasyWorshipParser';
import type { NoticeList } from './NoticeList';
import { parseOpenLPLibrary } from './openLp/OpenLPParser';
import { parsePptxLibrary } from './pptx/PptxParser';
import { parseProPresenter6LibraryAtPath } from './proPresenter/ProPresenter6Parser';
import { parseProPresenter7Library } from './proPresenter/ProPresenter7Parser';
import { parseSongSelectFolder } from './SongSelectFolderParser';

/** Gives no items for a folder without its library, and rejects only when a library is there but wholly unreadable. */
type Reader = (folder: string, notices: NoticeList) => Promise<ImportedSong[]>;

export const READERS: Record<ImportSourceApp, Reader> = {
  propresenter7: parseProPresenter7Library,
  propresenter6: parseProPresenter6LibraryAtPath,
  easyworship7: parseEasyWorshipData,
  easyworship6: parseEasyWorshipData,
  openlp: parseOpenLPLibrary,
  pptx: parsePptxLibrary,
  songselect: parseSongSelectFolder,
};

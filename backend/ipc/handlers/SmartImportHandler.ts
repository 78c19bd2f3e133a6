/*
 * Finds song libraries of other presentation programs and reads their songs for import. A request
 * takes one of three routes: discovery across the computer, a folder that the page names, or a
 * folder that the operator picks. When the app is known, its spec supplies the search places, file
 * pattern and dialog texts. Otherwise the folder is read as any format. The reader, the dialogs
 * and the description of the computer are passed in, so tests can replace them.
 */
import { existsSync } from 'node:fs';
import { describeCloudStatus } from '@backend/services/smartImport/discovery/cloudStorage';
import type { Computer } from '@backend/services/smartImport/discovery/computer';
import {
  discoverLibraries,
  resolveLibraryPath,
} from '@backend/services/smartImport/discovery/discoverLibraries';
import { type LibrarySpec, librarySpecs } from '@backend/services/smartImport/discovery/librarySpecs';
import type { ReadLibrary } from '@backend/services/smartImport/readLibrary';
import {
  detectedAppsFrom,
  parseAnyFormatSongs,
  parseLibrary,
  readDiscovered,
} from '@backend/services/smartImport/scanLibraries';
import { smartImportChannels } from '@shared/bridge/smartImport';
import type { ImportScanResult } from '@shared/import/importedSong';
import type { OpenDialogOptions, ShellDialogs } from '@shell/dialogs';
import type { ShellWindow } from '@shell/windows';
import { BaseHandler } from '../BaseHandler';
import type { HandlerEntry } from '../handlerEntry';
import { MAIN_WINDOW_ONLY } from '../handlerEntry';

/**
 * One shared answer for every cancelled dialog. Its empty lists let the page treat it like any
 * other scan result.
 */
const CANCELLED: ImportScanResult = { songs: [], notices: [], cancelled: true };

const ANY_LIBRARY_PICKER = {
  title: 'Select your Library Folder',
  message:
    'Choose the folder where your songs are stored (ProPresenter, EasyWorship, OpenLP, or PowerPoint files)',
  buttonLabel: 'Select Library',
};

export class SmartImportHandler extends BaseHandler {
  protected override readonly options = MAIN_WINDOW_ONLY;

  constructor(
    private readonly computer: Computer,
    private readonly dialogs: ShellDialogs,
    private readonly getMainWindow: () => ShellWindow | null,
    private readonly read: ReadLibrary,
  ) {
    super();
  }

  getName(): string {
    return 'SmartImportHandler';
  }

  getHandlers(): HandlerEntry[] {
    const { computer } = this;

    return [
      this.handle(smartImportChannels.autoDetect, async () =>
        readDiscovered(await discoverLibraries(computer), this.read),
      ),

      this.handle(smartImportChannels.detectInstalledApps, async () =>
        detectedAppsFrom(await discoverLibraries(computer)),
      ),

      this.handle(smartImportChannels.resolveSource, async (_event, { app, libraryPath }) => {
        // An app without a spec is no error: its folder is read in any format, and the path is
        // returned with the songs.
        const spec = librarySpecs(computer).find((candidate) => candidate.app === app);
        if (!spec)
          return { ...(await parseAnyFormatSongs(libraryPath, this.read)), resolvedPath: libraryPath };

        // An empty path means that the page knows no folder yet, so the search begins. A given
        // path is scanned as it is, without a dialog if it holds no songs.
        return libraryPath ? this.scan(spec, libraryPath) : this.findLibrary(spec);
      }),

      this.handle(smartImportChannels.scanFromPicker, async () => {
        const folder = await this.pickFolder(ANY_LIBRARY_PICKER);
        return folder ? parseAnyFormatSongs(folder, this.read) : CANCELLED;
      }),

      this.handle(smartImportChannels.parseFromPath, (_event, { libraryPath }) =>
        parseAnyFormatSongs(libraryPath, this.read),
      ),
    ];
  }

  /**
   * The cloud status is read after the parse and added to its result. With it, a caller can tell a
   * folder that is truly empty from one whose files are still to arrive.
   */
  private async scan({ app, libraryFilePattern }: LibrarySpec, folder: string): Promise<ImportScanResult> {
    return {
      ...(await parseLibrary(app, folder, this.read)),
      resolvedPath: folder,
      cloudSync: await describeCloudStatus(folder, libraryFilePattern),
    };
  }

  /** Searches the whole computer, and asks the operator when that finds nothing certain, or a folder without songs. */
  private async findLibrary(spec: LibrarySpec): Promise<ImportScanResult> {
    const found = await resolveLibraryPath(this.computer, spec, { deep: true });
    // Some specs ask for confirmation. For those the found folder is not scanned yet, and merely
    // becomes the place where the dialog opens.
    if (found && !spec.confirmBeforeUse) {
      const result = await this.scan(spec, found);
      // No songs can also mean that files are still in the cloud or that the library is locked.
      // Such a result is returned with its explanation, since picking the same folder again would
      // not help.
      const comesLater = result.cloudSync || result.notices.some(({ kind }) => kind === 'library-locked');
      if (result.songs.length > 0 || comesLater) return result;
    }

    // The dialog opens at the best guess: the found folder, else the first candidate path that
    // exists, else the home folder. If nothing was found and the second of two candidates exists,
    // it opens there.
    const defaultPath = found ?? spec.candidatePaths?.find((path) => existsSync(path)) ?? this.computer.home;
    // The operator's choice is scanned once and its result returned even without songs, so the
    // dialog does not come back in a loop.
    const folder = await this.pickFolder({ ...spec.picker, defaultPath });
    return folder ? this.scan(spec, folder) : CANCELLED;
  }

  private async pickFolder(options: OpenDialogOptions): Promise<string | undefined> {
    // The properties come after the caller's options, so the dialog selects folders whatever a
    // spec says.
    const { canceled, filePaths } = await this.dialogs.showOpenDialog(this.getMainWindow(), {
      ...options,
      properties: ['openDirectory'],
    });
    // An empty selection gives undefined too, and callers treat it as cancelled.
    return canceled ? undefined : filePaths[0];
  }
}

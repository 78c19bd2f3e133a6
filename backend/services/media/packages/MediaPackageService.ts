/*
 * Imports a package file into the library and exports an item as one, leaving the file work to the
 * package helpers. Import turns package errors into a reply with a code, whereas export and the
 * save dialog throw. Both of the latter start from `exportable`, so they agree on the extension
 * and on which items may leave.
 */
import { dirname, isAbsolute } from 'node:path';
import { createLogger } from '@backend/utils/logger';
import type { PackageImportReply } from '@shared/bridge/mediaPackages';
import { isPackagePath } from '@shared/media/extensions';
import { isStoreOrigin } from '@shared/media/mediaOrigin';
import { errorCode } from '@shared/utils/errorName';
import type { SaveDialogOptions } from '@shell/dialogs';
import { notifyMediaChosen, notifyMediaImported } from '../../sync/mediaSyncHooks';
import { resolveExistingItemDir } from '../item/itemFolders';
import { readManifest } from '../item/mediaPackage';
import type { MediaLibrary } from '../mediaLibrary';
import { isAllowedExportDestination, safeExportBaseName } from './exportDestination';
import { importPackageFile } from './importPackageFile';
import { PackageFileError, packageKindOf } from './packageFormat';
import { writePackageFile } from './writePackageFile';

const log = createLogger('MediaPackages');

/** One library item to and from a single file, at a path that the operator chose. */
export class MediaPackageService {
  constructor(
    private readonly library: MediaLibrary,
    private readonly appVersion: string,
  ) {}

  async import(path: string): Promise<PackageImportReply> {
    if (!isAbsolute(path)) throw new Error('Invalid file path');
    if (!isPackagePath(path)) return { status: 'rejected', code: 'bad-mimetype' };

    try {
      const result = await importPackageFile(this.library, path);
      // Runs for every successful result, while the import notice below is only for one whose
      // status is `imported`.
      notifyMediaChosen(result.mediaId);
      if (result.status === 'imported') notifyMediaImported(result.mediaId);

      return result;
    } catch (error) {
      // Expected refusals become replies, including file system failures, which arrive with the
      // code `io`. Anything else is passed on to the caller.
      if (!(error instanceof PackageFileError)) throw error;

      log.warn('Package import refused', { code: error.code });
      return { status: 'rejected', code: error.code };
    }
  }

  async export(mediaId: string, destPath: string): Promise<void> {
    const { itemDir, manifest, extension } = await this.exportable(mediaId);
    // The library's parent is the data folder, so all of that is barred, not just the library. The
    // extension must also fit the item: a video cannot be saved as `.ovi`.
    if (!(await isAllowedExportDestination(destPath, extension, dirname(this.library.root))))
      throw new Error('Invalid destination path');

    await writePackageFile(itemDir, manifest, destPath, this.appVersion);
    log.info('Package exported', { mediaId });
  }

  async saveDialogFor(mediaId: string): Promise<SaveDialogOptions> {
    const { manifest, extension, label } = await this.exportable(mediaId);

    // A video named `clip.mp4` is offered as `clip.ovv`; a name that cannot be used gives way to
    // the media id.
    return {
      defaultPath: `${safeExportBaseName(manifest.name, mediaId)}.${extension}`,
      filters: [{ name: label, extensions: [extension] }],
    };
  }

  private async exportable(mediaId: string) {
    const itemDir = await resolveExistingItemDir(this.library.root, mediaId);
    const manifest = await readManifest(itemDir).catch((error: unknown) => {
      // Only the code is kept, since a file system message would include the item's path.
      throw new Error(`Could not read the item manifest (${errorCode(error)})`);
    });

    if (isStoreOrigin(manifest.origin)) throw new Error('This media cannot be exported');
    return { itemDir, manifest, ...packageKindOf(manifest) };
  }
}

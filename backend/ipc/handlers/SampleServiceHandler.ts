/*
 * Imports the bundled sample photos into the media library and answers with where each one landed.
 * The call passes from the sender check to the folder listing and then to an import of one file
 * after another. Any failure on the way is turned into a reply with an empty items list, so the
 * caller does not have to handle a rejection.
 */
import { join } from 'node:path';
import { type SampleIngestReply, type SamplePhoto, sampleServiceChannels } from '@shared/bridge/media';
import { errorFields } from '@shared/utils/errorName';
import type { IpcEvent } from '@shell/messaging';
import type { ShellWindow } from '@shell/windows';
import type { MediaImportService } from '../../services/media/MediaImportService';
import { listBundledSamplePhotos } from '../../services/media/startup/sampleOrigin';
import { createLogger } from '../../utils/logger';
import { BaseHandler } from '../BaseHandler';
import type { HandlerEntry } from '../handlerEntry';
import { validateIpcSender } from '../ipcSenderGuard';

const log = createLogger('SampleServiceHandler');

/** Every reply has `items`, a failure's too: the first-run code relies on it. */
function failed(error: string, cause?: unknown): SampleIngestReply {
  // Logs only when a cause is given. A refused sender passes none, and a failed import has already
  // written its own fuller entry.
  if (cause) log.error(error, errorFields(cause));
  return { success: false, error, items: [] };
}

/** Brings the photos of the first-run sample service into the library. Repeating it answers the same items. */
export class SampleServiceHandler extends BaseHandler {
  constructor(
    private readonly sampleDir: string,
    private readonly importer: MediaImportService,
    private readonly getMainWindow: () => ShellWindow | null,
  ) {
    super();
  }

  getName(): string {
    return 'SampleServiceHandler';
  }

  getHandlers(): HandlerEntry[] {
    return [this.handle(sampleServiceChannels.ingest, (event) => this.ingest(event))];
  }

  private async ingest(event: IpcEvent): Promise<SampleIngestReply> {
    // Checked here rather than through the handler options, so that a refused caller also gets a
    // reply with items.
    if (!validateIpcSender(event, this.getMainWindow())) return failed('Unauthorized request');

    // The second callback answers for a failed listing alone; importAll catches its own errors and
    // reports them under a different message.
    return listBundledSamplePhotos(this.sampleDir).then(
      (files) => this.importAll(files),
      (error: unknown) => failed('Sample-service directory unreadable', error),
    );
  }

  private async importAll(files: string[]): Promise<SampleIngestReply> {
    const items: SamplePhoto[] = [];

    try {
      for (const file of files) {
        // Awaited one at a time, so items keep the order of the files and the count in the log
        // below tells how far the import came.
        const { id, relPath, thumbRelPath } = await this.importer.importFromPath(
          join(this.sampleDir, file),
          'sample',
        );
        // The thumbnail key is left out altogether when there is no thumbnail.
        items.push({ file, mediaId: id, relPath, mediaType: 'photo', ...(thumbRelPath && { thumbRelPath }) });
      }
      return { success: true, items };
    } catch (error) {
      // If the third of five files fails, the log says 2 of 5 imported, but the reply holds no
      // items. Nothing here takes the first two out of the library again.
      log.error('Sample-service ingest failed partway through', {
        ...errorFields(error),
        imported: items.length,
        total: files.length,
      });
      return failed('Sample-service ingest failed');
    }
  }
}

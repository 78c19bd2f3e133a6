/*
 * Creates edited copies of photos and videos, lists the ones still owed, removes unused ones and
 * tells which presets use given media. The writer makes the copies and the upkeep looks after
 * them, both on the same library. All channels are registered with the main-window-only options.
 */
import { type CopyUsers, EditedCopyUpkeep } from '@backend/services/media/derivedMedia/EditedCopyUpkeep';
import { EditedCopyWriter } from '@backend/services/media/derivedMedia/EditedCopyWriter';
import type { MediaLibrary } from '@backend/services/media/mediaLibrary';
import { derivedMediaChannels as channels } from '@shared/bridge/derivedMedia';
import { BaseHandler } from '../../BaseHandler';
import type { HandlerEntry } from '../../handlerEntry';
import { MAIN_WINDOW_ONLY } from '../../handlerEntry';

export class DerivedMediaHandler extends BaseHandler {
  protected override readonly options = MAIN_WINDOW_ONLY;

  private readonly writer: EditedCopyWriter;
  private readonly upkeep: EditedCopyUpkeep;

  constructor(library: MediaLibrary, users: CopyUsers) {
    super();

    this.writer = new EditedCopyWriter(library);
    // The writer has to exist first, because its usedRecipes are handed to the upkeep. That link
    // lets the upkeep take account of what the writer has used.
    this.upkeep = new EditedCopyUpkeep(library, users, this.writer.usedRecipes);
  }

  getName(): string {
    return 'DerivedMediaHandler';
  }

  getHandlers(): HandlerEntry[] {
    const { writer, upkeep } = this;

    return [
      this.wrapHandler(channels.createDerivedPhoto, (_, request) => writer.createDerivedPhoto(request)),
      this.wrapHandler(channels.createDerivedVideo, (_, request) => writer.createDerivedVideo(request)),
      this.wrapHandler(channels.listOwedDerivedMedia, () => upkeep.listOwed()),
      this.wrapHandler(channels.cleanupDerivedMedia, async () => ({ removed: await upkeep.removeUnused() })),
      this.wrapHandler(channels.listPresetsUsingMedia, (_, ids) => upkeep.presetsUsing(ids)),
    ];
  }
}

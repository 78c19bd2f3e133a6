/*
 * Serves the preset packs of the unified preset database to the main window. Creating, updating
 * and bulk saving all go through the same bulk upsert, and differ in who sets the time of change.
 * Single edits are stamped here, while a bulk save keeps the packs as they were sent.
 */
import type { UnifiedPresetDatabase } from '@backend/db/presetDb/UnifiedPresetDatabase';
import { presetPackChannels as channels } from '@shared/bridge/preset';
import type { PresetPack } from '@shared/presets/packs/presetPack';
import { BaseHandler } from '../BaseHandler';
import { MAIN_WINDOW_ONLY } from '../handlerEntry';

export class PresetPackHandler extends BaseHandler {
  protected override readonly options = MAIN_WINDOW_ONLY;

  constructor(private readonly library: UnifiedPresetDatabase) {
    super();
  }

  getName() {
    return 'PresetPackHandler';
  }

  getHandlers() {
    // In an update the order of the spreads matters: the changes overlay the stored pack, then id
    // and updatedAt overlay both. Changes of { id: 'b' } sent for pack a therefore still save pack
    // a.
    const { library } = this;

    return [
      this.wrapHandler(channels.listPacks, () => this.success({ packs: library.packs.listPresetPacks() })),
      this.wrapHandler(channels.loadPack, (_event, id) => this.success({ pack: this.requirePack(id) })),
      this.command(channels.createPack, (pack) =>
        library.packs.bulkUpsertPresetPacks([{ ...pack, updatedAt: Date.now() }]),
      ),
      this.command(channels.updatePack, (id, changes) =>
        library.packs.bulkUpsertPresetPacks([
          { ...this.requirePack(id), ...changes, id, updatedAt: Date.now() },
        ]),
      ),
      this.command(channels.deletePack, (id) => library.packs.deletePresetPack(id)),
      this.wrapHandler(channels.bulkSavePacks, (_event, packs) => {
        library.packs.bulkUpsertPresetPacks(packs);
        return this.success({ count: packs.length });
      }),
    ];
  }

  private requirePack(id: string): PresetPack {
    const pack = this.library.packs.getPresetPack(id);
    // Thrown rather than returned, so an update to an unknown id stops before anything is saved
    // and cannot create a pack out of the changes alone.
    if (!pack) throw new Error(`Pack not found: ${id}`);
    return pack;
  }
}

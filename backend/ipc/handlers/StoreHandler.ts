/*
 * Passes the page's store requests to the store service and translates the answers into the shapes
 * that the page expects. Catalog, installs, updates and library sync all live in the service, and
 * the handler keeps no state. Its main work is to reduce detailed install failures to a few codes.
 */
import type { StoreService } from '@backend/services/store/StoreService';
import { type StoreInstallErrorCode, storeChannels } from '@shared/bridge/store';
import type { StoreInstallFailure } from '@shared/store/installResult';
import { BaseHandler } from '../BaseHandler';
import type { HandlerEntry } from '../handlerEntry';

/** The page tells the operator what they can do about it. The log has the rest. */
const ERROR_CODES: Partial<Record<StoreInstallFailure, StoreInstallErrorCode>> = {
  signed_out: 'signed_out',
  forbidden: 'forbidden',
  not_found: 'unavailable',
};

export class StoreHandler extends BaseHandler {
  constructor(private readonly store: StoreService) {
    super();
  }

  getName(): string {
    return 'StoreHandler';
  }

  getHandlers(): HandlerEntry[] {
    const { store } = this;

    // The installed pairs become a plain object here, keyed by their first element.
    return [
      this.handle(storeChannels.fetchCatalog, async () => {
        // The service says whether the catalog is current and the page asks whether it came from
        // the cache, so the flag is inverted: isCurrent false gives fromCache true.
        const { entries, isCurrent } = await store.fetchCatalog();
        return { presets: entries, fromCache: !isCurrent };
      }),
      this.handle(storeChannels.downloadPreset, async (_event, storeId) => {
        // A failed install is an ordinary result and not an exception. Its reason goes through
        // ERROR_CODES: not_found becomes 'unavailable', and a reason without an entry becomes
        // 'failed'.
        const result = await store.install(storeId);
        return result.ok
          ? { success: true, localPresetId: result.localPresetId }
          : { success: false, errorCode: ERROR_CODES[result.failure] ?? 'failed' };
      }),
      this.handle(storeChannels.getInstalledStoreIds, () => Object.fromEntries(store.getInstalled())),
      this.wrapHandler(storeChannels.checkUpdates, async () =>
        this.success({ updates: await store.findUpdates() }),
      ),
      this.command(storeChannels.invalidateCache, () => store.invalidateCache()),
      this.handle(storeChannels.syncLibrary, (_event, namedIds) => store.syncLibrary(namedIds)),
    ];
  }
}

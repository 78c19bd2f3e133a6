/*
 * Exposes the service record store over IPC as thin asynchronous calls, from opening a record
 * through appending and flushing to finalizing and listing. The handler holds no record itself: it
 * awaits the store, shapes the answer and returns it as a success reply. A store call that rejects
 * therefore never yields a success.
 */
import type { ServiceRecordStore } from '@backend/services/serviceRecord/ServiceRecordStore';
import { createLogger } from '@backend/utils/logger';
import { serviceRecordChannels } from '@shared/bridge/serviceRecord';
import { BaseHandler } from '../BaseHandler';
import { type HandlerEntry, MAIN_WINDOW_ONLY } from '../handlerEntry';
import { quietRejection } from '../quietRejection';

/**
 * Applied to the whole list at the end of getHandlers, so an entry added there is covered without
 * further work.
 */
const quietly = quietRejection(createLogger('ServiceRecordHandler'), 'Service record request rejected');

/** The page decides when a service begins and ends, and writes every entry. Here they are only checked and kept. */
export class ServiceRecordHandler extends BaseHandler {
  protected override readonly options = MAIN_WINDOW_ONLY;

  constructor(private readonly store: ServiceRecordStore) {
    super();
  }

  getName(): string {
    return 'ServiceRecordHandler';
  }

  getHandlers(): HandlerEntry[] {
    const { store } = this;
    const channels = serviceRecordChannels;

    // Records are put under a key of their own, record or records, while the results of append,
    // flush and finalizeStale become the reply's own fields. Flush and list may come without a
    // request. The store then gets an empty object instead of null or undefined, whereas open,
    // append and finalize hand the request on unchanged.
    return [
      this.wrapHandler(channels.open, async (_event, request) =>
        this.success({ record: await store.open(request) }),
      ),
      this.wrapHandler(channels.append, async (_event, request) => this.success(await store.append(request))),
      this.wrapHandler(channels.flush, async (_event, request) =>
        this.success(await store.flush(request ?? {})),
      ),
      this.wrapHandler(channels.finalize, async (_event, request) =>
        this.success({ record: await store.finalize(request) }),
      ),
      this.wrapHandler(channels.finalizeStale, async () => this.success(await store.finalizeStale())),
      this.wrapHandler(channels.list, async (_event, request) =>
        this.success({ records: await store.list(request ?? {}) }),
      ),
    ].map(quietly);
  }
}

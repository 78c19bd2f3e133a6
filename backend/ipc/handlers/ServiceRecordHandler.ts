import type { ServiceRecordStore } from '@backend/services/serviceRecord/ServiceRecordStore';
import { createLogger } from '@backend/utils/logger';
import { serviceRecordChannels } from '@shared/bridge/serviceRecord';
import { BaseHandler } from '../BaseHandler';
import { type HandlerEntry, InvalidArgumentsError, MAIN_WINDOW_ONLY } from '../handlerEntry';

const REJECTED_REASON = 'invalid-request';
const REJECTION_WINDOW_MS = 60_000;

const log = createLogger('ServiceRecordHandler');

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
    ].map(withQuietRejection);
  }
}

/** A page at fault may send the same bad request with every slide. */
function withQuietRejection(entry: HandlerEntry): HandlerEntry {
  const { channel, onFailure } = entry;
  if (!onFailure) return entry;

  return {
    ...entry,
    onFailure(error) {
      if (!(error instanceof InvalidArgumentsError)) return onFailure(error);

      const details = { channel, reason: REJECTED_REASON };
      log.throttle(
        `rejected:${channel}`,
        REJECTION_WINDOW_MS,
        'warn',
        'Service record request rejected',
        details,
      );
      return { ok: false, success: false, error: error.message };
    },
  };
}

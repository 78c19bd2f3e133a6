/*
 * Connects the ledger's channels to its three parts: plan items, additions and follower events.
 * Writes go through command, while the two reads wrap what they found in a success reply. After a
 * write to a plan item the handler decides whether sync is told, and the other writes stay silent.
 * Every entry passes through quietly before it is handed out.
 */
import type { ServiceLedger } from '@backend/services/serviceLedger/ServiceLedger';
import { notifyChecklistChanged } from '@backend/services/sync/notifyChecklistChanged';
import { createLogger } from '@backend/utils/logger';
import { serviceLedgerChannels } from '@shared/bridge/serviceLedger';
import { BaseHandler } from '../BaseHandler';
import { type HandlerEntry, MAIN_WINDOW_ONLY } from '../handlerEntry';
import { quietRejection } from '../quietRejection';

const quietly = quietRejection(createLogger('ServiceLedgerHandler'), 'Service ledger request rejected');

/** Other computers hear of a changed state. How much of a song was heard changes all the time, and stays here. */
export class ServiceLedgerHandler extends BaseHandler {
  protected override readonly options = MAIN_WINDOW_ONLY;

  constructor(private readonly ledger: ServiceLedger) {
    super();
  }

  getName(): string {
    return 'ServiceLedgerHandler';
  }

  getHandlers(): HandlerEntry[] {
    // The parts are taken from the ledger once, when the entries are built, and the closures below
    // keep using these same objects.
    const { planItems, additions, followerEvents } = this.ledger;
    const channels = serviceLedgerChannels;

    return [
      this.wrapHandler(channels.load, () => this.success(this.ledger.load())),
      this.command(channels.upsert, (request) => {
        // An addition never notifies. For a plan item the return value of the upsert decides: a
        // new row or a new state counts, but a row that differs in coverage alone does not.
        if (request.kind === 'addition') additions.addAddition(request.id, request.entry, request.wallMs);
        else if (planItems.upsertPlanItem(request.item)) notifyChecklistChanged();
      }),
      this.command(channels.clear, () => this.ledger.clear()),
      this.command(channels.removeAddition, ({ id }) => additions.removeAddition(id)),
      this.command(channels.setStateByUser, ({ item }) => {
        // The write comes first, so if it throws, sync is not told of a state that was never
        // stored. There is no check for a real change here.
        planItems.setPlanItemStateByUser(item);
        notifyChecklistChanged();
      }),
      this.command(channels.appendEvent, (event) => followerEvents.appendFollowerEvent(event)),
      this.wrapHandler(channels.getEvents, (_event, query) =>
        this.success({ events: followerEvents.getFollowerEvents(query?.sinceWallMs) }),
      ),
    ].map(quietly);
  }
}

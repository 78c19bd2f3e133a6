/*
 * Declares the requests that load, change and query the service ledger and its follower events.
 * Requests with an argument wrap its schema in `refusing`, which pairs it with a message for that
 * request, and replies are typed as a `Result`.
 */
import { z } from 'zod';
import type { LedgerAdditionRow } from '../serviceLedger/addition';
import { type FollowerEventRow, followerEventSchema } from '../serviceLedger/followerEvent';
import { type PlanItemRow, planItemRowSchema } from '../serviceLedger/planItem';
import { invoke, type Result, refusing } from './contract';

/**
 * An empty id is refused here, before a handler could look it up.
 */
const id = z.string().min(1);

/**
 * `kind` picks which shape is checked. A plan item travels whole inside `item`, while an addition
 * carries its `id` and time beside the entry.
 */
const upsertRequest = z.discriminatedUnion('kind', [
  z.object({ kind: z.literal('planItem'), item: planItemRowSchema }),
  /** The entry may have any shape: the ledger picks from it what it may hold. */
  z.object({ kind: z.literal('addition'), id, wallMs: z.number(), entry: z.unknown() }),
]);

/**
 * `getEvents` may be called with no query, null or `{}`. The strict object refuses unknown keys,
 * so a misspelt `sinceWallMs` fails instead of being ignored.
 */
export const serviceLedgerChannels = {
  load: invoke('ledger:load').returns<
    Result<{
      schemaVersion: number;
      savedAtWallMs: number | null;
      planItems: PlanItemRow[];
      additions: LedgerAdditionRow[];
    }>
  >(),
  upsert: invoke('ledger:upsert', refusing('Invalid ledger upsert request', upsertRequest)).returns<Result>(),
  clear: invoke('ledger:clear').returns<Result>(),
  removeAddition: invoke(
    'ledger:removeAddition',
    refusing('Invalid ledger removeAddition request', z.object({ id })),
  ).returns<Result>(),
  setStateByUser: invoke(
    'ledger:setStateByUser',
    refusing('Invalid ledger setStateByUser request', z.object({ item: planItemRowSchema })),
  ).returns<Result>(),
  appendEvent: invoke(
    'ledger:appendEvent',
    refusing('Invalid follower event request', followerEventSchema),
  ).returns<Result>(),
  getEvents: invoke(
    'ledger:getEvents',
    refusing(
      'Invalid follower event query',
      z.strictObject({ sinceWallMs: z.number().optional() }).nullish(),
    ),
  ).returns<Result<{ events: FollowerEventRow[] }>>(),
};

/*
 * Drives the ledger handler through its channels against a real ledger in a temporary folder, with
 * the sync notifier replaced by a mock. One group of cases sends malformed requests and expects a
 * named error and a ledger that was not saved. The last test follows one row through several
 * writes and counts how often sync was told. Each test builds its own ledger, but the mock's call
 * count belongs to the module.
 */
import { join } from 'node:path';
import { ServiceLedger } from '@backend/services/serviceLedger/ServiceLedger';
import { notifyChecklistChanged } from '@backend/services/sync/notifyChecklistChanged';
import { tempFolder } from '@backend/testing/tempFolder';
import { expect, it, onTestFinished, vi } from 'vitest';
import { callerOf } from '../testing/callerOf';
import { ServiceLedgerHandler } from './ServiceLedgerHandler';

// Vitest hoists this above the imports, so the handler already receives the mock when it is
// loaded.
vi.mock('@backend/services/sync/notifyChecklistChanged', () => ({ notifyChecklistChanged: vi.fn() }));

/**
 * A complete valid row. Its coverage of 1 is accepted, while a case below has 1.0000001 refused.
 */
const ROW = {
  itemId: 'song',
  groupId: '',
  sectionScope: null,
  state: 'PENDING',
  firstActiveWallMs: null,
  lastActiveWallMs: null,
  coverage: 1,
};
const SIGNAL = { singing: true, sinceMs: 12.5, ticks: 2, obsTicks: 0, trackerIdx: 0, lagS: -0.3 };

function ledgerOfPage() {
  const ledger = new ServiceLedger(join(tempFolder(), 'service_ledger.db'));
  // Ends the ledger's run when the current test finishes, whether it passed or failed.
  onTestFinished(() => ledger.endOfRun());
  return { ledger, call: callerOf(new ServiceLedgerHandler(ledger)) };
}

const event = (type: string, payload: unknown) => ['ledger:appendEvent', { type, payload }] as const;
/**
 * The change is spread last, so it overrides a valid field. With groupId set to undefined the key
 * stays but its value is gone, which must be refused although an empty string is accepted.
 */
const planItem = (change: object) =>
  ['ledger:upsert', { kind: 'planItem', item: { ...ROW, ...change } }] as const;

it.each([
  [planItem({ coverage: 1.0000001 }), 'Invalid ledger upsert request'],
  [planItem({ state: 'done' }), 'Invalid ledger upsert request'],
  [planItem({ groupId: undefined }), 'Invalid ledger upsert request'],
  [planItem({ airedChildIds: [''] }), 'Invalid ledger upsert request'],
  [
    ['ledger:upsert', { kind: 'addition', id: 'a', wallMs: '123', entry: null }],
    'Invalid ledger upsert request',
  ],
  [['ledger:removeAddition', { id: '' }], 'Invalid ledger removeAddition request'],
  [['ledger:setStateByUser', {}], 'Invalid ledger setStateByUser request'],
  [event('manual', { navigationKey: 'slide:a', text: 'Amazing grace' }), 'Invalid follower event request'],
  [event('signal', { ...SIGNAL, trackerIdx: -1 }), 'Invalid follower event request'],
  [event('present', {}), 'Invalid follower event request'],
  [['ledger:getEvents', { sinceWallMs: '5' }], 'Invalid follower event query'],
] as const)('refuses %j', async ([channel, request], error) => {
  const { ledger, call } = ledgerOfPage();

  expect(await call(channel, request)).toEqual({ ok: false, success: false, error });
  // The refusal has to come before any write: a null save time shows that the bad request left no
  // trace in the ledger.
  expect(ledger.load()).toMatchObject({ savedAtWallMs: null });
});

it('tells sync of each changed state, and not of progress', async () => {
  const { call } = ledgerOfPage();
  // The count adds up over the test, so the expectations below are running totals: 1, still 1,
  // then 2.
  const told = () => vi.mocked(notifyChecklistChanged).mock.calls.length;

  await call(...planItem({}));
  expect(told()).toBe(1);
  // Same item and same state with coverage down from 1 to 0.5: the row is written, but no state
  // changed.
  await call(...planItem({ coverage: 0.5 }));
  expect(told()).toBe(1);
  // The row is still PENDING, yet a choice by the user is announced even when it repeats the
  // stored state.
  await call('ledger:setStateByUser', { item: ROW });
  expect(told()).toBe(2);

  await call(...event('signal', SIGNAL));
  expect(await call('ledger:getEvents', null)).toMatchObject({
    success: true,
    events: [{ payload: SIGNAL }],
  });
});

/*
 * Opens the service ledger in the user data folder, registers its handler and ties its last writes
 * to the end of the program.
 */
import { join } from 'node:path';
import { ServiceLedger } from '@backend/services/serviceLedger/ServiceLedger';
import { ServiceLedgerHandler } from '../handlers/ServiceLedgerHandler';
import type { IPCRegistry } from '../IPCRegistry';
import type { IpcDependencies } from './dependencies';

/** Answers the ledger, whose one connection sync reads the checklist through. */
export function registerServiceLedgerHandler(
  registry: IPCRegistry,
  { paths, onQuit, onFatalExit }: IpcDependencies,
): ServiceLedger {
  const ledger = new ServiceLedger(join(paths.userData, 'service_ledger.db'));
  registry.register(new ServiceLedgerHandler(ledger));

  // A fatal exit only flushes the pending plan items, while a normal quit goes through the fuller
  // `endOfRun`.
  onFatalExit(() => ledger.planItems.flushPending());
  onQuit('service ledger', () => ledger.endOfRun());
  return ledger;
}

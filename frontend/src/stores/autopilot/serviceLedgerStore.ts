import type { LedgerAdditionRow } from '@shared/serviceLedger/addition';
import type { PlanItemRow } from '@shared/serviceLedger/planItem';
import { create } from 'zustand';

interface ServiceLedgerState {
  /** What an earlier run left has been read. Until then nothing may be ticked, since it would be lost. */
  isLoaded: boolean;
  /** By item id. An item that left the service keeps its row, so that undoing the removal brings its tick back. */
  rows: ReadonlyMap<string, PlanItemRow>;
  /** The verses outside the plan that were heard before a crash. */
  additions: readonly LedgerAdditionRow[];
}

/** How far the service has come. Change it through the ledger's client, which also writes it to disk. */
export const useServiceLedgerStore = create<ServiceLedgerState>(() => ({
  isLoaded: false,
  rows: new Map(),
  additions: [],
}));

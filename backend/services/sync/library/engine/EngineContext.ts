import type { OutboxQueue } from '@backend/services/outbox/OutboxQueue';
import type { LibraryManifestItem } from '@cloud/sync/library';
import type { LibraryBodyKind } from '@cloud/sync/limits';
import type { LibrarySyncStateDb } from '../../ledger/LibrarySyncStateDb';
import type { LibrarySyncStateRow } from '../../ledger/librarySyncRow';
import type { SyncTransport } from '../../transport/SyncTransport';
import type { FolderSync } from '../folders/FolderSync';
import type { LibraryStoreAccess } from '../store/LibraryStoreAccess';
import type { SyncPassNotifier } from './SyncPassNotifier';

/** A change of one item that waits to go up. Only names it: what is sent is read when its turn comes. */
export interface LibraryOutboxOp {
  op: 'upsert' | 'delete';
  kind: LibraryBodyKind;
  localId: string;
}

/** What every step of a pass works with, from one start of the engine to its next stop. */
export interface EngineContext {
  teamId: string;
  /** Both fail with `StaleContextError` when the engine has moved on in the meantime. */
  transport: SyncTransport;
  stores: LibraryStoreAccess;
  state: LibrarySyncStateDb;
  outbox: OutboxQueue<LibraryOutboxOp>;
  notifier: SyncPassNotifier;
  /** Read when it is needed: the operator may change seats. */
  getSeatName(): string;
  newOpId(): string;
  onMediaManifestItems?(items: LibraryManifestItem[]): void;
  /** Missing when the media library could not open its folders. */
  folders?: FolderSync;
  isCurrent(): boolean;
  /** For loops over the library. While a show is under way, they leave most of the processor to it. */
  createPacer(): () => Promise<void>;
  /** The local items that this pass's pull has made, by `itemKey`. */
  materializedThisPass: Set<string>;
  /** This pass has brought down all that the cloud had. */
  hasPulledThisPass: boolean;
  /** Items that only this sign-in has edited since they were last in step, by `itemKey`. */
  ownEdits: Set<string>;
  /** Songs that share their CCLI number with another one here, which has it in the cloud. By `itemKey`. */
  otherArrangements: Set<string>;
  /** Gathered when a pass first needs it. */
  unbound: UnboundItems | null;
}

/** What is here and has no twin in the cloud yet. */
interface UnboundItems {
  /** By what it says. */
  byKey: Promise<Map<string, BodyStateRow[]>>;
  /** Saved, or told apart from an item of the cloud, since they were gathered. */
  since: BodyStateRow[];
}

/** A row of the ledger that has a body. Media rows lie beside them. */
export type BodyStateRow = LibrarySyncStateRow & { kind: LibraryBodyKind };

export function isBodyStateRow(row: LibrarySyncStateRow): row is BodyStateRow {
  return row.kind !== 'media';
}

export function itemKey({ kind, localId }: Pick<LibrarySyncStateRow, 'kind' | 'localId'>): string {
  return `${kind}:${localId}`;
}

const upsertKey = (item: Pick<LibrarySyncStateRow, 'kind' | 'localId'>) => `lib:${itemKey(item)}`;
const deleteKey = (item: Pick<LibrarySyncStateRow, 'kind' | 'localId'>) => `lib-delete:${itemKey(item)}`;

type ItemRef = Pick<LibraryOutboxOp, 'kind' | 'localId'>;

/** An edit replaces the one before it that still waits, so a burst of saves goes up once. */
export function enqueueUpsert(ctx: EngineContext, { kind, localId }: ItemRef): void {
  ctx.outbox.enqueue(ctx.newOpId(), { op: 'upsert', kind, localId }, upsertKey({ kind, localId }));
}

/** Has a place of its own beside the item's edits, so that none of them can take it. */
export function enqueueDelete(ctx: EngineContext, { kind, localId }: ItemRef): void {
  ctx.outbox.enqueue(ctx.newOpId(), { op: 'delete', kind, localId }, deleteKey({ kind, localId }));
}

export function hasQueuedUpsert(ctx: EngineContext, item: ItemRef): boolean {
  return ctx.outbox.peekByCoalesceKey(upsertKey(item)) !== null;
}

export function hasQueuedDelete(ctx: EngineContext, item: ItemRef): boolean {
  return ctx.outbox.peekByCoalesceKey(deleteKey(item)) !== null;
}

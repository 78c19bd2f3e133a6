import { randomUUID } from 'node:crypto';
import { createLogger } from '@backend/utils/logger';
import type {
  AppendOutcome,
  AppendRequest,
  FinalizeRequest,
  FlushRequest,
  ListRequest,
  OpenRequest,
} from '@shared/bridge/serviceRecord';
import {
  MAX_CHECK_RUN_KEYS,
  SERVICE_RECORD_SCHEMA_VERSION,
  type ServiceRecord,
  type TimelineSnapshot,
} from '@shared/serviceRecord/serviceRecord';
import { errorCode } from '@shared/utils/errorName';
import { localServiceDate } from '@shared/utils/localServiceDate';
import { isSameService, mergeServiceRecords, mergeSnapshots, unionCheckRunKeys } from './mergeRecords';
import { loadAllRecords, removeRecordFile, writeRecord } from './recordFiles';

/** Far more than the slides of any service, so that a caller caught in a loop cannot fill the disk. */
const MAX_AIRED_ENTRIES = 2000;
const DEFAULT_LIST_LIMIT = 50;
const WARNING_WINDOW_MS = 60_000;
/** After so long without a slide, nobody ended the service: its page was loaded anew, and forgot it. */
const FORGOTTEN_MS = 12 * 60 * 60_000;

interface StoreOptions {
  dir: string;
  /** Tells this launch's open record from one that an earlier launch left behind. */
  launchId: string;
  maxAiredEntries?: number;
}

const log = createLogger('ServiceRecord');

/**
 * The one reader and writer of the service records. Its operations run one at a time, in the order of the calls,
 * and fail with a message that holds no path.
 */
export class ServiceRecordStore {
  private readonly records = new Map<string, ServiceRecord>();
  private isLoaded = false;
  private lastOperation: Promise<unknown> = Promise.resolve();

  constructor(private readonly options: StoreOptions) {}

  open({ at, snapshot, teamId }: OpenRequest): Promise<ServiceRecord> {
    return this.run(async () => {
      const open = await this.currentOpenRecord(at);
      const record = open ?? this.create(at, snapshot, teamId);

      if (open && snapshot) open.snapshot = mergeSnapshots(open.snapshot, snapshot);
      if (!open || snapshot) await this.save(record);
      return structuredClone(record);
    });
  }

  append({ entry, isByItself = false, ...request }: AppendRequest): Promise<AppendOutcome> {
    const { snapshot, teamId, checkRunKeys, uncheckedAiring } = request;
    return this.run(async () => {
      const open = await this.currentOpenRecord(entry.at);
      if (!open && isByItself) return { recordId: null, appended: false, dropped: false };

      const record = open ?? this.create(entry.at, snapshot, teamId);
      // What began without an account is the service of the church that signs in before its end.
      const isClaimed = record.teamId === null && Boolean(teamId);
      if (isClaimed) record.teamId = teamId;

      const isNew = !isByItself && record.aired.at(-1)?.slideId !== entry.slideId;
      const { maxAiredEntries = MAX_AIRED_ENTRIES } = this.options;
      const dropped = isNew && record.aired.length >= maxAiredEntries;
      const appended = isNew && !dropped;
      if (appended) record.aired.push(entry);
      if (dropped) {
        const message = 'Service record is full, slides are no longer recorded';
        log.throttle('record-full', WARNING_WINDOW_MS, 'warn', message, { maxAiredEntries });
      }

      if (open && snapshot) record.snapshot = mergeSnapshots(record.snapshot, snapshot);
      const keys = addCheckRunKeys(record, checkRunKeys);
      const isUnchecked = uncheckedAiring || keys.refused;
      if (isUnchecked) record.uncheckedAirings = (record.uncheckedAirings ?? 0) + 1;

      if (!open || isClaimed || appended || snapshot || keys.added || isUnchecked) await this.save(record);
      return { recordId: record.id, appended, dropped };
    });
  }

  /** Writes the open record in every case, so that what an earlier failure held back is on disk too. */
  flush({ snapshot }: FlushRequest = {}): Promise<{ recordId: string | null }> {
    return this.run(async () => {
      const record = await this.currentOpenRecord();
      if (!record) return { recordId: null };

      if (snapshot) record.snapshot = mergeSnapshots(record.snapshot, snapshot);
      await this.save(record);
      return { recordId: record.id };
    });
  }

  /** Ends the open record. The answer is the record that its service is in now, or null when none was open. */
  finalize(request: FinalizeRequest): Promise<ServiceRecord | null> {
    return this.run(async () => {
      const record = await this.currentOpenRecord();
      return record && structuredClone(await this.finalizeRecord(record, request));
    });
  }

  finalizeStale(): Promise<{ finalized: number }> {
    return this.run(async () => ({ finalized: await this.finalizeStaleRecords() }));
  }

  list({ status, localDate, limit = DEFAULT_LIST_LIMIT }: ListRequest = {}): Promise<ServiceRecord[]> {
    return this.run(async () =>
      [...this.records.values()]
        .filter((record) => !status || record.status === status)
        .filter((record) => !localDate || record.localDate === localDate)
        .sort((a, b) => b.startedAt - a.startedAt)
        .slice(0, limit)
        .map((record) => structuredClone(record)),
    );
  }

  private run<Result>(operation: () => Promise<Result>): Promise<Result> {
    const result = this.lastOperation.then(async () => {
      await this.ensureLoaded();
      return operation();
    });
    this.lastOperation = result.catch(() => {});
    return result;
  }

  private async ensureLoaded(): Promise<void> {
    if (this.isLoaded) return;

    const { records, skipped } = await fileOperation(() => loadAllRecords(this.options.dir));
    for (const record of records) this.records.set(record.id, record);
    this.isLoaded = true;
    if (skipped > 0) log.warn('Service record files could not be read and were skipped', { skipped });
  }

  /** A new launch never adds to a record that an earlier one left open, nor a new service to a forgotten one. */
  private async currentOpenRecord(at?: number): Promise<ServiceRecord | null> {
    await this.finalizeStaleRecords(at);
    return this.openRecords()[0] ?? null;
  }

  private async finalizeStaleRecords(at = 0): Promise<number> {
    const stale = this.openRecords().filter(
      (record) => record.launchId !== this.options.launchId || at - lastActivityAt(record) > FORGOTTEN_MS,
    );
    for (const record of stale) {
      await this.finalizeRecord(record, { endedAt: lastActivityAt(record), endReason: 'app-quit' });
    }
    return stale.length;
  }

  private openRecords(): ServiceRecord[] {
    return [...this.records.values()].filter(({ status }) => status === 'open');
  }

  private create(
    startedAt: number,
    snapshot?: TimelineSnapshot,
    teamId: string | null = null,
  ): ServiceRecord {
    const record: ServiceRecord = {
      schemaVersion: SERVICE_RECORD_SCHEMA_VERSION,
      id: `sr-${randomUUID()}`,
      status: 'open',
      localDate: localServiceDate(new Date(startedAt)),
      startedAt,
      endedAt: null,
      endReason: null,
      countsAsService: null,
      sittings: [],
      aired: [],
      snapshot: snapshot ?? null,
      launchId: this.options.launchId,
      teamId,
      uncheckedAirings: 0,
    };
    this.records.set(record.id, record);
    return record;
  }

  /** Nothing in memory changes before the file is written, so after a failure the caller can ask again. */
  private async finalizeRecord(record: ServiceRecord, request: FinalizeRequest): Promise<ServiceRecord> {
    const ended = endedCopy(record, request);
    const sibling = [...this.records.values()].find(
      (other) => other !== record && other.status === 'finalized' && isSameService(other, ended),
    );
    const survivor = sibling ? mergeServiceRecords(sibling, ended) : ended;
    await this.save(survivor);

    const absorbed = sibling && (survivor.id === sibling.id ? record : sibling);
    if (absorbed) this.records.delete(absorbed.id);
    this.records.set(survivor.id, survivor);
    if (absorbed) await this.removeAbsorbed(absorbed.id);

    log.info('Service record finalized', {
      aired: survivor.aired.length,
      sittings: survivor.sittings.length,
      merged: Boolean(sibling),
    });
    return survivor;
  }

  /** A file that stays behind is merged again by a later finalize, with the same outcome. */
  private async removeAbsorbed(id: string): Promise<void> {
    try {
      await removeRecordFile(this.options.dir, id);
    } catch (error) {
      log.warn('Merged service record file could not be removed', { code: errorCode(error) });
    }
  }

  private save(record: ServiceRecord): Promise<void> {
    return fileOperation(() => writeRecord(this.options.dir, record));
  }
}

/** The file system's own message names the path, and with it the user. */
async function fileOperation<Result>(operation: () => Promise<Result>): Promise<Result> {
  try {
    return await operation();
  } catch (error) {
    log.warn('Service record file operation failed', { code: errorCode(error) });
    throw new Error('Service record storage failed');
  }
}

function addCheckRunKeys(record: ServiceRecord, incoming: string[] = []) {
  if (incoming.length === 0) return { added: false, refused: false };

  const { keys, refused } = unionCheckRunKeys(record.checkRunKeys, incoming);
  const added = keys?.length !== record.checkRunKeys?.length;
  record.checkRunKeys = keys;
  if (refused > 0) {
    const message = 'Service record check keys are full, new ones are no longer kept';
    log.throttle('check-keys-full', WARNING_WINDOW_MS, 'warn', message, { max: MAX_CHECK_RUN_KEYS });
  }
  return { added, refused: refused > 0 };
}

function lastActivityAt({ startedAt, aired }: ServiceRecord): number {
  return Math.max(startedAt, aired.at(-1)?.at ?? 0);
}

function endedCopy(record: ServiceRecord, request: FinalizeRequest): ServiceRecord {
  const startedAt = Math.min(record.startedAt, request.startedAt ?? Number.POSITIVE_INFINITY);
  const endedAt = Math.max(request.endedAt, lastActivityAt(record));
  return {
    ...structuredClone(record),
    status: 'finalized',
    startedAt,
    endedAt,
    endReason: request.endReason,
    countsAsService: request.countsAsService ?? null,
    sittings: [{ startedAt, endedAt }],
  };
}

import { join } from 'node:path';
import { getIdToken, userIdOf } from '@backend/services/cloud/tokenSource';
import { readJsonFileSync } from '@backend/utils/files/readJsonFile';
import { writeFileAtomic } from '@backend/utils/files/writeFileAtomic';
import {
  STORE_CATALOG_PATH,
  STORE_MANIFEST_PATH,
  type StoreManifestEntry,
  type StorePreset,
  storeCatalogSchema,
  storeManifestSchema,
} from '@cloud/store';
import type { InstalledStoreCopy } from '@shared/bridge/store';
import type { StoreInstallResult } from '@shared/store/installResult';
import { countUncoveredMediaRefs, presetLibraryMediaIds } from '@shared/store/presetMediaRefs';
import type { StoreLibrarySyncResult } from '@shared/store/syncResult';
import { errorName } from '@shared/utils/errorName';
import { z } from 'zod';
import { FailedInstalls } from './FailedInstalls';
import { isLibraryItemPresent } from './installStoreMedia';
import { installStorePresetById, type StoreTarget } from './installStorePreset';
import {
  diffManifest,
  type InstalledStorePreset,
  type ReconcileSummary,
  reconcileStorePresets,
} from './reconcileStorePresets';
import { StoreList, type StoreListAnswer } from './StoreList';
import { fetchUnsyncedPresetIds, markSynced } from './storeLibrary';
import { log } from './storeLog';

/** For each person, when the last pass without a failure asked, by the store's clock. */
const syncTimesSchema = z.record(z.string(), z.string());

/** The preset store, as this computer uses it. */
export class StoreService {
  readonly #catalog;
  readonly #manifest;
  readonly #syncTimesPath: string;
  readonly #failures: FailedInstalls;
  /** What the operator waits for, by store id. No show and no earlier failure holds it back. */
  readonly #asked = new Set<string>();

  constructor(
    private readonly target: StoreTarget,
    userDataPath: string,
    private readonly isShowUnderWay: () => boolean,
  ) {
    const list = <Entry>(path: string, schema: z.ZodType<Entry[]>, file: string) =>
      new StoreList(path, schema, join(userDataPath, file));

    this.#catalog = list(STORE_CATALOG_PATH, storeCatalogSchema, 'store-catalog');
    this.#manifest = list(STORE_MANIFEST_PATH, storeManifestSchema, 'store-manifest');
    this.#syncTimesPath = join(userDataPath, 'last-library-sync.json');
    this.#failures = new FailedInstalls(join(userDataPath, 'store-failed-installs.json'));
  }

  fetchCatalog(): Promise<StoreListAnswer<StorePreset>> {
    return this.#catalog.fetch();
  }

  async invalidateCache(): Promise<void> {
    await Promise.all([this.#catalog.invalidate(), this.#manifest.invalidate()]);
  }

  async install(storeId: string): Promise<StoreInstallResult> {
    const install = () => installStorePresetById(storeId, this.target, () => true);
    this.#asked.add(storeId);
    try {
      const result = await install();
      // It may have joined an install by itself that was being called off.
      return !result.ok && result.failure === 'called_off' ? await install() : result;
    } finally {
      this.#asked.delete(storeId);
    }
  }

  async #installByItself(
    storeId: string,
    manifest: readonly StoreManifestEntry[],
    isWanted = () => !this.isShowUnderWay(),
  ): Promise<StoreInstallResult> {
    const entry = manifest.find(({ id }) => id === storeId);
    const version = entry?.checksum ?? String(entry?.version);
    const failure = this.#failures.recentFailure(storeId, version);
    if (failure) return { ok: false, failure };

    const result = await installStorePresetById(
      storeId,
      this.target,
      () => this.#asked.has(storeId) || isWanted(),
    );
    await this.#failures.note(storeId, version, result);
    return result;
  }

  /** By store id. */
  getInstalled(): Map<string, InstalledStoreCopy> {
    return this.target.presets.rows.getInstalledStorePresets();
  }

  /** The installed designs that the store has changed. None while the store cannot say what it has. */
  async findUpdates() {
    const manifest = await this.#manifest.fetch();
    if (!manifest.isCurrent) return [];

    return diffManifest(manifest.entries, this.#listInstalled()).changed.map(
      ({ storeId, localId, version, entry }) => ({
        storeId,
        localId,
        installedVersion: version,
        latestVersion: entry.version,
        name: entry.name,
      }),
    );
  }

  /**
   * Fetches what the service names and lacks, and what the signed-in person has collected on the web, and brings what is
   * installed up to date. A show waits only for the first: nobody asked for the rest, and its videos would take the line.
   */
  async syncLibrary(namedIds: readonly string[] = []): Promise<StoreLibrarySyncResult> {
    const result: StoreLibrarySyncResult = {
      ...{ success: true, downloaded: 0, skipped: 0, errors: [] },
      ...{ refreshed: 0, flagged: 0, repaired: 0 },
    };

    try {
      const isFinished = await this.#runPass(namedIds, result);
      return isFinished ? result : { ...result, stopped: true };
    } catch (error) {
      // The message could quote a path.
      log.error('Library sync failed', errorName(error));
      return { ...result, success: false, errors: ['sync_failed'] };
    }
  }

  /** Answers false when nobody is signed in, or no longer, and when a show is under way. */
  async #runPass(namedIds: readonly string[], result: StoreLibrarySyncResult): Promise<boolean> {
    const userId = await currentUserId();
    if (!userId || (this.isShowUnderWay() && namedIds.length === 0)) return false;

    const manifest = await this.#manifest.fetch();
    const { entries } = manifest;
    const installed = this.getInstalled();
    const lacked = namedIds.filter((id) => !installed.has(id) && entries.some((entry) => entry.id === id));
    const isServed = await installEach(lacked, result, (id) =>
      this.#installByItself(id, entries, () => true),
    );
    if (!isServed || this.isShowUnderWay()) return false;

    const syncTimes = readJsonFileSync(this.#syncTimesPath, syncTimesSchema) ?? {};
    const library = await fetchUnsyncedPresetIds(syncTimes[userId]);
    if (!library.ok && library.isSignedOut) return false;
    const collected = library.ok ? library.presetIds : [];
    if (!library.ok) result.errors.push('library: fetch_failed');
    if (!(await installEach(collected, result, (id) => this.#installCollected(id, entries)))) return false;

    const reconciled = await this.#reconcile(manifest);
    const { refreshed, flagged, repaired } = reconciled;
    Object.assign(result, { refreshed, flagged, repaired });
    if (reconciled.stopped) return false;

    // What is collected while the pass runs belongs to the next one.
    if (library.ok && result.errors.length === 0)
      await writeFileAtomic(this.#syncTimesPath, JSON.stringify({ ...syncTimes, [userId]: library.askedAt }));
    reportPass(result, reconciled);
    return true;
  }

  async #installCollected(
    storeId: string,
    manifest: readonly StoreManifestEntry[],
  ): Promise<StoreInstallResult> {
    const installed = await this.#installByItself(storeId, manifest);
    if (installed.ok) await markSynced(storeId);
    return installed;
  }

  #reconcile(manifest: StoreListAnswer<StoreManifestEntry>): Promise<ReconcileSummary> {
    return reconcileStorePresets({
      manifest,
      getInstalled: () => this.#listInstalled(),
      reinstall: (storeId) =>
        this.#installByItself(
          storeId,
          manifest.entries,
          () => !this.isShowUnderWay() && this.getInstalled().has(storeId),
        ),
      isHeld: this.isShowUnderWay,
      setStatus: (localId, status) => this.target.presets.rows.setStoreStatus(localId, status),
      needsRepair: (localId) => this.#needsRepair(localId),
    });
  }

  #listInstalled(): InstalledStorePreset[] {
    return [...this.getInstalled()].map(([storeId, copy]) => ({ storeId, ...copy }));
  }

  /** A design of the store needs neither the web nor anything that this computer lacks. */
  async #needsRepair(localId: string): Promise<boolean> {
    const { presets, media } = this.target;
    const preset = presets.files.loadPresetFile(localId);
    if (!preset || countUncoveredMediaRefs(preset, new Set()) > 0) return true;

    for (const mediaId of presetLibraryMediaIds(preset)) {
      if (!(await isLibraryItemPresent(media, mediaId))) return true;
    }
    return false;
  }
}

/** Answers false when the pass has to end. */
async function installEach(
  storeIds: readonly string[],
  result: StoreLibrarySyncResult,
  install: (storeId: string) => Promise<StoreInstallResult>,
): Promise<boolean> {
  for (const storeId of storeIds) {
    const installed = await install(storeId);
    if (installed.ok) {
      result.downloaded += 1;
    } else if (installed.failure === 'signed_out' || installed.failure === 'called_off') {
      return false;
    } else if (installed.failure === 'not_found') {
      result.skipped += 1;
    } else {
      result.errors.push(`${storeId}: ${installed.failure}`);
    }
  }
  return true;
}

async function currentUserId(): Promise<string | undefined> {
  const token = await getIdToken();
  return token ? userIdOf(token) : undefined;
}

/** A pass that changed nothing writes no line. */
function reportPass(result: StoreLibrarySyncResult, { unflagged, skipped }: ReconcileSummary): void {
  const { success: _success, errors, skipped: left, ...counts } = result;
  const all = { ...counts, skipped: left, unflagged, errors: errors.length };
  if (Object.values(all).some((count) => count !== undefined && Number(count) > 0))
    log.info('Library sync complete', { ...all, manifestUnavailable: skipped });
}

import type { StoreManifestEntry } from '@cloud/store';
import type { InstalledStoreCopy } from '@shared/bridge/store';
import type { StoreInstallResult } from '@shared/store/installResult';
import type { StoreListAnswer } from './StoreList';

export interface InstalledStorePreset extends InstalledStoreCopy {
  storeId: string;
}

interface ManifestDiff {
  changed: (InstalledStorePreset & { entry: StoreManifestEntry })[];
  removed: InstalledStorePreset[];
  unchanged: InstalledStorePreset[];
}

export interface ReconcileSummary {
  refreshed: number;
  repaired: number;
  flagged: number;
  unflagged: number;
  failed: number;
  /** The store could not say what it has. */
  skipped: boolean;
  /** Nobody is signed in, or a show has begun. */
  stopped: boolean;
}

interface ReconcileDeps {
  manifest: StoreListAnswer<StoreManifestEntry>;
  getInstalled(): InstalledStorePreset[];
  reinstall(storeId: string): Promise<StoreInstallResult>;
  /** A show is under way. */
  isHeld(): boolean;
  setStatus(localId: string, status: 'gone' | null): void;
  /** Whether an unchanged design can no longer be shown from this disk. */
  needsRepair(localId: string): Promise<boolean>;
}

/** Only the hash of the content counts. A design that the store gives no hash for cannot be compared, and is left alone. */
export function diffManifest(
  manifest: readonly StoreManifestEntry[],
  installed: readonly InstalledStorePreset[],
): ManifestDiff {
  const entries = new Map(manifest.map((entry) => [entry.id, entry]));
  const diff: ManifestDiff = { changed: [], removed: [], unchanged: [] };

  for (const preset of installed) {
    const entry = entries.get(preset.storeId);
    if (!entry) diff.removed.push(preset);
    else if (entry.checksum && entry.checksum !== preset.contentHash) diff.changed.push({ ...preset, entry });
    else diff.unchanged.push(preset);
  }
  return diff;
}

/**
 * Brings the installed designs in line with the store. One that has left it is only marked, and stays usable. Marks are
 * written when they change, so a pass over healthy designs writes nothing and asks for no download.
 */
export async function reconcileStorePresets(deps: ReconcileDeps): Promise<ReconcileSummary> {
  const summary = {
    ...{ refreshed: 0, repaired: 0, flagged: 0, unflagged: 0, failed: 0 },
    ...{ skipped: false, stopped: false },
  };
  const { manifest } = deps;
  if (!manifest.isCurrent) return { ...summary, skipped: true };

  const { changed, removed, unchanged } = diffManifest(manifest.entries, deps.getInstalled());

  function unflag({ localId, status }: InstalledStorePreset): void {
    if (status !== 'gone') return;
    deps.setStatus(localId, null);
    summary.unflagged += 1;
  }

  /** Answers whether the pass can go on. */
  async function reinstall(
    preset: InstalledStorePreset,
    success: 'refreshed' | 'repaired',
  ): Promise<boolean> {
    const result = await deps.reinstall(preset.storeId);
    if (!result.ok) {
      if (result.failure === 'signed_out' || deps.isHeld()) return false;
      if (result.failure !== 'called_off') summary.failed += 1;
      return true;
    }
    summary[success] += 1;
    unflag(preset);
    return true;
  }

  for (const { localId, status } of removed) {
    if (status === 'gone') continue;
    deps.setStatus(localId, 'gone');
    summary.flagged += 1;
  }
  for (const preset of changed) {
    if (!(await reinstall(preset, 'refreshed'))) return { ...summary, stopped: true };
  }
  for (const preset of unchanged) {
    unflag(preset);
    if (!(await deps.needsRepair(preset.localId))) continue;
    if (!(await reinstall({ ...preset, status: null }, 'repaired'))) return { ...summary, stopped: true };
  }
  return summary;
}

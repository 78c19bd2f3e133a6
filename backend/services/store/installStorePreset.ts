import type { UnifiedPresetDatabase } from '@backend/db/presetDb/UnifiedPresetDatabase';
import type { MediaLibrary } from '@backend/services/media/mediaLibrary';
import { isSha256Hex } from '@cloud/store';
import type { StoreInstallFailure, StoreInstallResult } from '@shared/store/installResult';
import { countUncoveredMediaRefs, rewriteStorePresetMediaRefs } from '@shared/store/presetMediaRefs';
import { errorFields } from '@shared/utils/errorName';
import { createSingleFlight } from '@shared/utils/singleFlight';
import { commitStorePreset } from './commitStorePreset';
import { freshLinks } from './freshLinks';
import { installStoreMedia } from './installStoreMedia';
import { isStoreId, requestStoreDownload } from './storeDoor';
import { downloadPresetBody, fetchStoreThumbnail } from './storeFiles';
import { log, warnOfStore } from './storeLog';

/** Where designs and their media are installed. */
export interface StoreTarget {
  presets: UnifiedPresetDatabase;
  media: MediaLibrary;
}

const installOnce = createSingleFlight<StoreInstallResult>();

const failed = (failure: StoreInstallFailure): StoreInstallResult => ({ ok: false, failure });

/**
 * The one way by which a design of the store gets onto this computer, also when it is updated or repaired. Callers that
 * ask for one design at the same time share its install. `isWanted` is asked before each download, and once more before
 * the design is written. It never rejects.
 */
export async function installStorePresetById(
  storeId: string,
  target: StoreTarget,
  isWanted: () => boolean,
): Promise<StoreInstallResult> {
  if (!isStoreId(storeId)) return failed('not_found');
  return installOnce(storeId, () => installAndReport(storeId, target, isWanted));
}

/** Whatever goes wrong with one design must not stop a pass that is updating others. */
async function installAndReport(
  storeId: string,
  target: StoreTarget,
  isWanted: () => boolean,
): Promise<StoreInstallResult> {
  try {
    const result = await install(storeId, target, isWanted);
    if (result.ok) log.info('Store preset installed', { storeId });
    else if (result.failure !== 'called_off')
      warnOfStore('Store preset install failed', `${storeId}:${result.failure}`, { storeId, ...result });
    return result;
  } catch (error) {
    log.error('Store install threw', { storeId, ...errorFields(error) });
    return failed('import');
  }
}

/** Nothing is written to the preset library until everything has arrived. */
async function install(
  storeId: string,
  { presets, media }: StoreTarget,
  isWanted: () => boolean,
): Promise<StoreInstallResult> {
  if (!isWanted()) return failed('called_off');
  const delivery = await requestStoreDownload(storeId);
  if (!delivery.ok) return delivery;

  const { record } = delivery;
  if (!isSha256Hex(record.presetSha256)) return failed('integrity');

  const body = await downloadPresetBody(record.presetUrl, record.presetSha256);
  if (!body.ok) return body;
  if (countUncoveredMediaRefs(body.preset, new Set(record.assets.keys())) > 0)
    return failed('uncovered_media');

  const links = freshLinks(delivery, () => requestStoreDownload(storeId));
  const linkFor = async (mediaId: string) => (isWanted() ? links.linkFor(mediaId) : null);
  const items = await installStoreMedia(record.assets, media, linkFor);
  if (!isWanted()) return failed('called_off');
  if (!items.ok) return failed(links.getDoorFailure() ?? items.failure);

  const commit = {
    record,
    preset: rewriteStorePresetMediaRefs(body.preset, items.installed).preset,
    contentHash: record.presetSha256,
    thumbnail: record.thumbnailUrl ? await fetchStoreThumbnail(record.thumbnailUrl) : null,
  };
  // A design that is deleted now must not come back.
  return presets.inTurn(async () => {
    if (!isWanted()) return failed('called_off');
    return (await commitStorePreset(presets, commit))
      ? { ok: true, localPresetId: storeId }
      : failed('write');
  });
}

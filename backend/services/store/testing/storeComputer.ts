import { readdirSync } from 'node:fs';
import { UnifiedPresetDatabase } from '@backend/db/presetDb/UnifiedPresetDatabase';
import { setTokenProvider } from '@backend/services/cloud/tokenSource';
import { indexedLibrary } from '@backend/services/media/testing/indexedItems';
import { startTestCloud } from '@devcloud/testing/startTestCloud';
import { onTestFinished, vi } from 'vitest';
import { StoreService } from '../StoreService';

/** A computer of Grace Chapel, with the stand-in's store in reach. */
export async function storeComputer() {
  const { cloud, line, signIn } = await startTestCloud();
  const media = indexedLibrary();
  const presets = new UnifiedPresetDatabase(media.userData);
  await presets.initialize();
  onTestFinished(() => {
    presets.close();
    setTokenProvider(null);
    vi.unstubAllEnvs();
  });

  vi.stubEnv('KESRIN_API_URL', line.address);
  const becomeUser = (person?: Parameters<typeof signIn>[0]) => setTokenProvider(async () => signIn(person));
  becomeUser();

  const show = { isUnderWay: false };
  return {
    cloud,
    show,
    media,
    presets,
    becomeUser,
    catalog: cloud.services.store.catalog,
    store: new StoreService({ presets, media }, media.userData, () => show.isUnderWay),
    /** What has been asked of the store, and how often. */
    countRequests: (path: string) => cloud.requests.filter((request) => request.path.includes(path)).length,
    /** The library's items, and whatever an install has left beside them. */
    listMedia: () =>
      readdirSync(media.root, { recursive: true, encoding: 'utf8' }).filter(
        (path) => !['.downloading', '.store-packages', '.package-import'].includes(path),
      ),
  };
}

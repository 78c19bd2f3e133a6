/*
 * Measures a pass of the store service over 2,000 installed designs that need no change, and
 * counts what it writes and downloads. One design is installed through the store itself. The
 * others are copies, each made as a catalogue entry, a file and a row that agree. The counters
 * start only after this preparation, which uses the same row methods and the same cloud.
 */
import { setDefaultCACertificates } from 'node:tls';
import { UnifiedPresetDatabase } from '@backend/db/presetDb/UnifiedPresetDatabase';
import { setTokenProvider } from '@backend/services/cloud/tokenSource';
import { StoreService } from '@backend/services/store/StoreService';
import { CHURCHES } from '@devcloud/churches';
import { DevCloud } from '@devcloud/DevCloud';
import { TestHome } from '../../e2e/harness/TestHome';
import { report, timeMs } from '../harness/measure';

const PRESET_COUNT = 2000;

/** A pass over a library full of the store's designs, all of which are as they should be. */
export async function measureStore(): Promise<void> {
  const cloud = await DevCloud.start();
  const home = new TestHome();
  const presets = new UnifiedPresetDatabase(home.dataFolder);

  try {
    // Replaces the default certificate authorities, so that connections to the local cloud are
    // accepted.
    setDefaultCACertificates([cloud.certificate.cert]);
    process.env.KESRIN_API_URL = (await cloud.openLine()).address;
    const account = cloud.state.accounts.find(CHURCHES.grace.people.owner.uid);
    const token = account ? cloud.state.accounts.issue('id', account) : null;
    setTokenProvider(async () => token);

    await presets.initialize();
    const media = { root: `${home.dataFolder}/media-library`, index: null };
    const store = new StoreService({ presets, media }, home.dataFolder, () => false);
    const { catalog } = cloud.services.store;
    const design = catalog.find('harvest-evening');
    // The installation also supplies the file that is read below as the pattern for every copy.
    if (!design || !(await store.install(design.id)).ok) throw new Error('The store is not ready');

    const installed = presets.files.read(design.id);
    // Starts at 1 because the installed design is the first of the 2,000.
    for (let index = 1; index < PRESET_COUNT; index++) {
      const id = `harvest-${index}`;
      catalog.publish({ ...design, id });
      await presets.files.writePresetFile(id, installed);
      // The published copy keeps the design's `sha256`, and the row stores the same one, so the
      // pass finds equal hashes.
      presets.rows.upsertMetadata(id, installed, { storeId: id, storeContentHash: design.sha256 });
    }

    let written = 0;
    const { rows } = presets;
    for (const method of ['upsertMetadata', 'setStoreStatus', 'setThumbnailPath'] as const) {
      // The replacements count and write nothing, so they may only come after the loop above,
      // which needs the real `upsertMetadata`.
      rows[method] = () => {
        written += 1;
      };
    }
    // Marks the place in the cloud's log, so that requests of the preparation, such as those of
    // the installation, are not counted.
    const before = cloud.requests.length;
    report(`a pass over ${PRESET_COUNT} designs of the store`, await timeMs(() => store.syncLibrary()), 'ms');
    const downloads = cloud.requests.slice(before).filter(({ path }) => path.endsWith('/download'));
    report('rows that it writes', written, 'rows', { atMost: 0 });
    report('designs that it asks for', downloads.length, 'designs', { atMost: 0 });
    // Shows that the two zeros above do not come from an empty library.
    report('designs that it looked at', presets.rows.getInstalledStorePresets().size, 'designs', {
      atLeast: PRESET_COUNT,
    });
  } finally {
    presets.close();
    home.remove();
    await cloud.close();
  }
}

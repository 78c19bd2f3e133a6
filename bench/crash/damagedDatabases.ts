import { globSync } from 'node:fs';
import { join } from 'node:path';
import { removeWithSideFiles } from '@backend/db/sqliteSafety/sqliteFiles';
import { overwriteWithJunk } from '@backend/db/testing/damage';
import { DevCloud } from '@devcloud/DevCloud';
import { App } from '../../e2e/harness/App';
import { reportFaults } from '../harness/reportFaults';
import { beginWork } from './beginWork';
import { findCloudFaults } from './cloudFaults';
import { readStored } from './inspect';
import { Ledger } from './Ledger';
import { SERVICE_WORK, workInCloud } from './serviceWork';
import { WORK } from './work';

/** With what may be lost along with it, by the names under which it is stored. */
const DATABASES: Record<string, RegExp | null> = {
  'timeline.db': null,
  'library.db': null,
  'kesrin.db': null,
  'service_ledger.db': /^checklist\//,
  'telemetry.db': null,
  'sync.db': null,
};

/** Damages one database after another while the program is closed, and goes on working as if nothing had happened. */
export async function damagedDatabases(): Promise<void> {
  const cloud = await DevCloud.start();
  const app = new App();
  const ledger = new Ledger();
  const reportedEvents: string[] = [];
  const works = [...WORK, ...SERVICE_WORK, ...workInCloud(cloud, reportedEvents)];

  try {
    await beginWork(app, cloud, ledger);

    for (const [name, expendable] of Object.entries(DATABASES)) {
      for (const work of works) await work(app, ledger);
      const faults = await findCloudFaults(app, cloud, reportedEvents);

      // The backups are made at a start and at a quit.
      await app.relaunch();
      await app.quit();
      const path = join(app.dataFolder, name);
      // A log that is still there would repair the file.
      removeWithSideFiles(path);
      overwriteWithJunk(path);
      await app.launch();

      const lost = ledger.settle(await readStored(app));
      const setAside = globSync(`${name}.corrupt-*`, { cwd: app.dataFolder });
      reportFaults(`a damaged ${name}`, [
        ...faults,
        ...lost.filter((fault) => !expendable?.test(fault)),
        ...(setAside.length === 1 ? [] : [`${setAside.length} files were set aside`]),
      ]);
    }
    for (const work of works) await work(app, ledger);
    reportFaults(
      'differences from the cloud after all that',
      await findCloudFaults(app, cloud, reportedEvents),
    );
    reportFaults('errors that damage does not explain', app.problems.unexpected());
  } finally {
    await app.dispose();
    await cloud.close();
  }
}

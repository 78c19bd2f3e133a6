import type { DevCloud } from '@devcloud/DevCloud';
import type { App } from '../../e2e/harness/App';
import { signInQuickly } from '../../e2e/support/account';
import { skipSampleService } from '../../e2e/support/liveService';
import { turnOnPosts } from '../../e2e/support/posts';
import { readStored } from './inspect';
import type { Ledger } from './Ledger';
import { holdService } from './serviceWork';

/** Starts the program signed in, with all in place that the work needs. */
export async function beginWork(app: App, cloud: DevCloud, ledger: Ledger): Promise<void> {
  await app.joinCloud(cloud);
  skipSampleService(app);
  const page = await signInQuickly(app, cloud);
  await page.evaluate(() => __unifiedStore().settings.setTelemetryConsent('opted-in'));
  turnOnPosts(cloud);
  await holdService(page);

  // A quit puts the settings on disk, which the browser writes only now and then.
  await app.relaunch();
  ledger.begin(await readStored(app));
}

import { TimelineDatabase } from '@backend/db/timelineDb/TimelineDatabase';
import { FumsReporter } from '@backend/services/bible/FumsReporter';
import { removeLicensedText } from '@backend/services/bible/licensedTextRemoval';
import { sendUsageReports } from '@backend/services/bible/onlineBibles';
import { addTokenChangeListener } from '@backend/services/cloud/idTokenBridge';
import { areSmartFeaturesReady } from '@backend/services/cloud/smartFeatures';
import type { RemoteConfigService } from '@backend/services/remoteConfig/RemoteConfigService';
import { onlineBibleChannels } from '@shared/bridge/bible';
import { OnlineBibleHandler } from '../handlers/OnlineBibleHandler';
import type { IPCRegistry } from '../IPCRegistry';
import { pushTo } from '../pushTo';
import type { IpcDependencies } from './dependencies';
import type { Libraries } from './libraryHandlers';

/** Needs the open service and libraries, whose licensed text may have been called back since the last run. */
export function registerOnlineBibleChannels(
  registry: IPCRegistry,
  { shell, paths, getMainWindow, onQuit }: IpcDependencies,
  remoteConfig: RemoteConfigService,
  libraries: Libraries | null,
): void {
  const reporter = new FumsReporter(paths.userData, {
    isReady: () => areSmartFeaturesReady() && shell.network.isOnline(),
    send: sendUsageReports,
  });
  addTokenChangeListener((token) => {
    if (token) reporter.flushQueue();
  });
  onQuit('Bible usage reports', () => reporter.persistNow());

  const getPolicy = () => remoteConfig.get().licensedTextRemoval;
  const cleanFiles = () =>
    removeLicensedText(getPolicy(), { timeline: TimelineDatabase.peekInstance(), slides: libraries?.slides });
  registry.register(new OnlineBibleHandler(reporter, { getPolicy, cleanFiles }));

  // The page waits for its handlers, so nothing is on the screens yet. Later it is the page that knows when that is so.
  cleanFiles();
  remoteConfig.onChange(() =>
    pushTo(getMainWindow(), onlineBibleChannels.onLicensedTextRemoval, getPolicy()),
  );
}

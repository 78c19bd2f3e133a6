/*
 * Runs the startup steps of the main process one after another, awaiting each, and reports
 * progress between groups of them. What a step returns is kept in a local and handed to later
 * steps, so the order here is also the order of dependencies. Steps that cannot work without an
 * earlier result are skipped when it is missing. The page starts loading partway through, after
 * its schemes, media and Scripture are set up, to use the waiting time. The sync engines come
 * after the stores and services they are built from.
 */
import { runWorkerJob } from '@backend/utils/runWorkerJob';
import { initLicensedTextCipher } from '../db/licensedText/cipher';
import { preWarmSmartFeatures } from '../services/cloud/smartFeatures';
import { thisComputer } from '../services/smartImport/discovery/computer';
import { markBoot } from '../utils/bootTiming';
import { SettingsHandler } from './handlers/SettingsHandler';
import { SmartFeaturesHandler } from './handlers/SmartFeaturesHandler';
import { SmartImportHandler } from './handlers/SmartImportHandler';
import type { IPCRegistry } from './IPCRegistry';
import { registerAutopilotChannels } from './setup/autopilotChannels';
import { registerBrowserReturnChannels } from './setup/browserReturnChannels';
import { clearVersePresets } from './setup/clearVersePresets';
import { registerCloudChannels } from './setup/cloudChannels';
import { registerControlLinkChannels } from './setup/controlLinkChannels';
import { registerDataLifecycleHandlers } from './setup/dataLifecycleHandlers';
import type { IpcDependencies } from './setup/dependencies';
import { createStepRunner } from './setup/guards';
import { registerLegalChannels } from './setup/legalChannels';
import { registerLibraryHandlers } from './setup/libraryHandlers';
import { setupMediaLibrary } from './setup/mediaLibrary';
import { registerMediaProcessingHandlers } from './setup/mediaProcessingHandlers';
import { registerMidiChannels } from './setup/midiChannels';
import { registerOnlineBibleChannels } from './setup/onlineBibleChannels';
import { registerPresentationHandlers } from './setup/presentationHandlers';
import { registerPresetHandlers } from './setup/presetHandlers';
import { setupRemoteConfig } from './setup/remoteConfigChannels';
import { registerSchemes } from './setup/schemes';
import { registerScreenHandlers } from './setup/screenHandlers';
import { registerScriptureHandlers } from './setup/scriptureHandlers';
import { registerServiceLedgerHandler } from './setup/serviceLedgerHandler';
import { registerServiceRecordHandler } from './setup/serviceRecordHandler';
import { registerStoreHandler } from './setup/storeHandler';
import { registerSundayPostsHandler } from './setup/sundayPostsHandler';
import { registerSupportChannels } from './setup/supportChannels';
import { registerSyncChannels } from './setup/syncChannels';
import { setupSyncEngines } from './setup/syncEngines';
import { registerInstallIdentityChannels, registerTelemetryChannels } from './setup/telemetryChannels';
import { registerThumbnailHandlers } from './setup/thumbnailHandlers';
import { registerTimelineHandlers } from './setup/timelineHandlers';
import { registerUpdateChannels } from './setup/updateChannels';
import { registerWindowAndConnectivityHandlers } from './setup/windowHandlers';

/** Builds the main process's services and handlers. A step receives what earlier steps built. Rejects once the session has ended. */
export async function setupIPCRegistry(
  registry: IPCRegistry,
  deps: IpcDependencies,
  onProgress: (percent: number, message: string) => void,
): Promise<void> {
  // Every named step goes through this one runner, which is tied to the end of the session.
  const runSetupStep = createStepRunner(deps.sessionEnd);

  await runSetupStep('verse preset cleanup', () => clearVersePresets(deps.paths.userData));
  await runSetupStep('settings handler', () => registry.register(new SettingsHandler(deps)));

  // Awaited outside the step runner, so a rejection here ends the whole setup instead of a single
  // step.
  await initLicensedTextCipher(deps.paths.userData, deps.shell.secrets);

  onProgress(14, 'Starting…');

  // Media and Scripture must be ready before the page can ask its schemes for anything.
  await runSetupStep('schemes', () => registerSchemes(deps));
  // Kept for the data lifecycle, media processing, store and sync steps below.
  const media = await runSetupStep('media library', () => setupMediaLibrary(registry, deps));
  const bibles = await runSetupStep('scripture handlers', () => registerScriptureHandlers(registry, deps));
  markBoot('protocolsReady');
  onProgress(20, 'Opening your library…');

  // The page loads its bundle while the steps below run; its calls wait at the handlers-ready gate.
  deps.loadMainPage();

  await runSetupStep('window and connectivity handlers', () =>
    registerWindowAndConnectivityHandlers(registry, deps),
  );
  await runSetupStep('update channels', () => registerUpdateChannels(registry, deps));
  await runSetupStep('cloud channels', () => registerCloudChannels(registry, deps));
  // Three later steps use this: online Bibles, sync engines and smart features. The first is
  // skipped without it, and the other two accept its absence.
  const remoteConfig = await runSetupStep('remote configuration', () => setupRemoteConfig(registry, deps));
  await runSetupStep('timeline handler', () => registerTimelineHandlers(registry, deps));
  const libraries = await runSetupStep('library handlers', () => registerLibraryHandlers(registry, deps));
  if (remoteConfig)
    await runSetupStep('online Bible channels', () =>
      registerOnlineBibleChannels(registry, deps, remoteConfig, libraries),
    );
  await runSetupStep('preset handlers', () => registerPresetHandlers(registry, deps));
  const thumbnails = await runSetupStep('thumbnail handlers', () =>
    registerThumbnailHandlers(registry, deps),
  );
  await runSetupStep('data lifecycle handlers', () =>
    registerDataLifecycleHandlers(registry, deps, libraries, media),
  );
  const ledger = await runSetupStep('service ledger handler', () =>
    registerServiceLedgerHandler(registry, deps),
  );
  await runSetupStep('service record handler', () => registerServiceRecordHandler(registry, deps));
  await runSetupStep('posts handler', () => registerSundayPostsHandler(registry, deps));
  // Both steps take the media services as a required argument, so neither runs when the media
  // library could not be set up.
  if (media) {
    await runSetupStep('media processing handlers', () =>
      registerMediaProcessingHandlers(registry, deps, media),
    );
    await runSetupStep('store handler', () => registerStoreHandler(registry, deps, media));
  }
  // Must stay below the library, thumbnail, ledger, media and remote configuration steps, whose
  // results it gathers. Moving it up would use those constants before they are assigned.
  await runSetupStep('sync engines', () =>
    setupSyncEngines(
      deps,
      { libraries, thumbnails, folders: media?.folders ?? null },
      { ledger, media, remoteConfig },
    ),
  );
  await runSetupStep('sync channels', () => registerSyncChannels(registry, deps));
  markBoot('databasesReady');
  onProgress(34, 'Loading your settings…');

  await runSetupStep('screen handler', () => registerScreenHandlers(registry, deps));
  await runSetupStep('smart import handler', () =>
    registry.register(
      new SmartImportHandler(thisComputer(), deps.shell.dialogs, deps.getMainWindow, (app, folder) =>
        runWorkerJob(deps.paths.appRoot, 'library-worker.js', { app, folder }),
      ),
    ),
  );
  await runSetupStep('presentation handler', () => registerPresentationHandlers(registry, deps));
  await runSetupStep('smart features handler', () => {
    // The model is looked up at each call, so a configuration that changes later takes effect
    // without a new handler. Without remote configuration the answer is undefined.
    registry.register(new SmartFeaturesHandler(() => remoteConfig?.get().aiModels.slideDesigner));
    preWarmSmartFeatures();
  });
  if (bibles)
    await runSetupStep('autopilot channels', () => registerAutopilotChannels(registry, deps, bibles));
  await runSetupStep('browser sign-in', () => registerBrowserReturnChannels(registry, deps));
  // Made once and shared by the support and telemetry steps, so both see the same install ID, even
  // after a reset.
  const identity = await runSetupStep('install identity', () =>
    registerInstallIdentityChannels(registry, deps),
  );
  if (identity)
    await runSetupStep('support channels', () => registerSupportChannels(registry, deps, identity));
  await runSetupStep('legal channels', () => registerLegalChannels(registry, deps));
  await runSetupStep('midi channels', () => registerMidiChannels(registry, deps));
  await runSetupStep('control link channels', () => registerControlLinkChannels(registry, deps));
  if (identity)
    await runSetupStep('telemetry channels', () => registerTelemetryChannels(registry, deps, identity));
  // This function's share of the progress ends at 40, after steps at 14, 20 and 34.
  onProgress(40, 'Getting ready…');
}

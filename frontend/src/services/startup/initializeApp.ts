/*
 * Turns a freshly loaded page into an open service. The timeline load, the presets and the
 * alongside steps are started together; once the crash status is known, openService awaits the
 * load and then adopts the saved timeline, seeds a sample or offers recovery. Its result goes to
 * completeInit, and an error that escapes goes to failInit. Timeline history stays paused
 * throughout, and the afterward steps start in either case.
 */
import type { LoadTimelineReply } from '@shared/bridge/timeline';
import { keepEditedCopiesInStep } from '@/services/adjust/editedCopyUpkeep';
import { endFollowing } from '@/services/autopilot/endFollowing';
import { serviceLedger } from '@/services/autopilot/ServiceLedgerClient';
import { initializeBibleStore } from '@/services/bible/bibleCatalogRefresh';
import { importOpenedPackages } from '@/services/media/mediaPackages';
import { whenLibraryLoaded } from '@/services/media/whenLibraryLoaded';
import { hydrateFromBackend } from '@/services/presets/packHydration';
import { seedSampleServiceOnFirstRun } from '@/services/sampleService/seedSampleService';
import { checkDiskForSaving } from '@/services/saving/timelineSaving';
import { runPerformanceAutoCheck } from '@/services/screens/performanceAutoCheck';
import { finalizeStaleRecords } from '@/services/serviceRecord/serviceRecord';
import { startVideoProcessing } from '@/services/video/startVideoProcessing';
import { usePresetStore } from '@/stores/presets/presetStore';
import { pauseTimelineHistory, resumeTimelineHistory } from '@/stores/timelineHistory';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { reportLabelledError } from '@/utils/errorReporting';
import { createRendererLogger } from '@/utils/logger';
import { bringBackPosition } from './bringBackPosition';
import { prepareSlides } from './prepareSlides';
import { promoteLegacySlideDisplay } from './promoteLegacySlideDisplay';
import { reportLaunch } from './reportLaunch';
import { adoptSavedTimeline, offerSavedServiceRecovery, showOpenOutcome } from './savedService';

type Steps = Record<string, () => unknown>;

/** Started alongside the load, but asked for after all that it needs. */
const STEPS_ALONGSIDE: Steps = {
  mediaLibrary: () => useUnifiedStore.getState().media.loadFromDisk(),
  launchReport: reportLaunch,
};

/** Started once the service is open, which none of them may hold back. */
const STEPS_AFTERWARDS: Steps = {
  bibles: initializeBibleStore,
  disk: checkDiskForSaving,
  performanceMode: runPerformanceAutoCheck,
  editedCopies: keepEditedCopiesInStep,
  legacySlideDisplay: () => whenLibraryLoaded().then(promoteLegacySlideDisplay),
  openedPackages: importOpenedPackages,
  // Each link waits for the one before, so endFollowing runs only when both the ledger and the
  // library have loaded. A rejection skips the rest of the chain and is reported under this step's
  // name.
  serviceLedger: () => serviceLedger.load().then(whenLibraryLoaded).then(endFollowing),
  serviceRecords: finalizeStaleRecords,
  videos: startVideoProcessing,
};

const logger = createRendererLogger('AppInitialization');

const progress = (percent: number, message: string) => window.appAPI.sendInitProgress(percent, message);

/** A failure only costs that one thing. */
function startSteps(steps: Steps): void {
  for (const [name, step] of Object.entries(steps)) {
    // Promise.try also turns a synchronous throw into a rejection, so a step that throws at once
    // cannot keep the later ones from starting. Nothing here is awaited.
    Promise.try(step).catch((error) => reportLabelledError(`AppInitialization.${name}`, error));
  }
}

async function openService(
  loaded: Promise<LoadTimelineReply>,
  crash: { crashed: boolean; hasPageDied: boolean; checkpointExists: boolean },
  presetsLoaded: Promise<unknown>,
) {
  const reply = await loaded;

  if (!reply.success) {
    logger.error('Timeline load failed', reply.error);
    progress(70, 'Opening without your last save…');
    await presetsLoaded;
    offerSavedServiceRecovery(reply, crash.checkpointExists);
    return { loadedSlideCount: 0 };
  }

  // Adopted before the presets are awaited, so the saved service is in the timeline even while
  // they are still loading.
  adoptSavedTimeline(reply);
  const notice = showOpenOutcome(reply);

  // The test is on the saved order, not on the merged timeline, so items kept from the current one
  // do not count here.
  if (reply.timelineOrder.length === 0) {
    progress(70, 'Setting up for the first time…');
    await presetsLoaded;
    await seedSampleServiceOnFirstRun();
    return { loadedSlideCount: 0 };
  }

  progress(75, 'Loading your presets…');
  await presetsLoaded;
  await prepareSlides();

  // After a crash the time of the save is passed on, unless the notice just shown already covers
  // the service. No notice at all counts as not covering it.
  const wasRecovered = crash.crashed && !notice?.coversService;
  return {
    loadedSlideCount: reply.timelineOrder.length,
    recoveryTimestamp: wasRecovered ? reply.savedAt : undefined,
    isPositionBack: await bringBackPosition(crash),
  };
}

/** Takes the workspace from an empty page to a usable service, once for each page load. Never rejects. */
export async function initializeApp(): Promise<void> {
  const { init } = useUnifiedStore.getState();
  const startedAt = performance.now();
  // Paused before the timeline is filled and resumed in the finally block, so a failed start does
  // not leave history switched off.
  pauseTimelineHistory();

  try {
    // The main process answers in turn, so what the service needs is asked for first, and all at once.
    const timelineLoaded = window.timelineAPI.loadTimeline();
    // The load is awaited only after the crash status has arrived. This handler keeps an earlier
    // rejection from counting as unhandled, while openService still awaits the original promise
    // and meets the error.
    timelineLoaded.catch(() => {});
    const presetsLoaded = Promise.all([usePresetStore.getState().refresh(), hydrateFromBackend()]);
    // reportLaunch asks for the crash status synchronously when it is started here, so its
    // question goes out before markCrashHandled is sent below.
    startSteps(STEPS_ALONGSIDE);

    progress(55, 'Checking your last save…');
    init.startCrashCheck();
    const [status, pageRecovery] = await Promise.all([
      window.timelineAPI.getCrashStatus(),
      window.appAPI.crash.consumeRendererRecovery(),
    ]);
    const hasPageDied = pageRecovery?.kind === 'recovered';
    // A failed status reply counts as no crash and no checkpoint, so no backup is offered if the
    // load fails as well.
    const crash = { ...(status.success ? status : { crashed: false, checkpointExists: false }), hasPageDied };

    progress(60, crash.crashed ? 'Bringing back your work…' : 'Loading your slides…');
    init.startTimelineLoad();
    // The crash is marked as handled only once openService has settled, whether it succeeded or
    // threw.
    const loaded = await openService(timelineLoaded, crash, presetsLoaded).finally(() => {
      if (crash.crashed) void window.timelineAPI.markCrashHandled();
    });

    init.completeInit({ ...loaded, hasPageDied, hydrationTimeMs: Math.round(performance.now() - startedAt) });
  } catch (error) {
    logger.error('Initialization failed', error);
    init.failInit(error instanceof Error ? error : new Error(String(error)));
  } finally {
    resumeTimelineHistory();
    startSteps(STEPS_AFTERWARDS);
  }
}

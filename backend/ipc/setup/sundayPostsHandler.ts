/*
 * Gives the Sunday posts handler its sources: past sessions and speech from the transcripts on
 * this computer, and past timelines from the sync state or the cloud. Transcript work is handed to
 * `runTranscriptJob` by job name, with the paths it needs as arguments. Nothing is read here, as
 * the handler gets functions to call on request.
 */
import { libraryDatabasePath } from '@backend/db/libraryDb/libraryDatabase';
import { orvaneApi } from '@backend/services/cloud/apiClient';
import { getCompanionScope } from '@backend/services/cloud/companionScope';
import { sessionTranscriptsDir } from '@backend/services/sessionTranscripts/transcriptFormat';
import { PastSessionIndex } from '@backend/services/sundayPosts/PastSessionIndex';
import { listPastLibraryTimelines, readPastTimeline } from '@backend/services/sundayPosts/pastTimelines';
import { runTranscriptJob } from '@backend/services/sundayPosts/runTranscriptJob';
import { syncEngines } from '@backend/services/sync/controls/syncEngines';
import { createTimelineEndpoints } from '@backend/services/sync/transport/timelineEndpoints';
import { SundayPostsHandler } from '../handlers/SundayPostsHandler';
import type { IPCRegistry } from '../IPCRegistry';
import type { IpcDependencies } from './dependencies';

export function registerSundayPostsHandler(registry: IPCRegistry, { paths }: IpcDependencies): void {
  const { appRoot, userData } = paths;
  const transcriptsDir = sessionTranscriptsDir(userData);
  const libraryPath = libraryDatabasePath(userData);
  // Only the pull is taken from the endpoints, so the handler is given no means to change a
  // timeline in the cloud.
  const { pullTimeline } = createTimelineEndpoints(orvaneApi);

  registry.register(
    new SundayPostsHandler({
      // This job gets the library's path along with the transcripts folder; the other two need the
      // transcripts folder alone.
      readServiceSpeech: (request) =>
        runTranscriptJob(appRoot, 'readServiceSpeech', request, { transcriptsDir, libraryPath }),
      readVerseDetections: (fromMs, toMs) =>
        runTranscriptJob(appRoot, 'readVerseDetections', transcriptsDir, fromMs, toMs),
      pastSessions: new PastSessionIndex(transcriptsDir, (names) =>
        runTranscriptJob(appRoot, 'summarizeSessions', transcriptsDir, names),
      ),
      // The engines are built by a later step.
      listLibraryTimelines: () => listPastLibraryTimelines(syncEngines.timeline?.state),
      // The scope is passed as a function, so a past timeline is read for the account in use at
      // that time and not for the one at startup.
      readPastTimeline: (timelineId) =>
        readPastTimeline({ getScope: getCompanionScope, pullTimeline }, timelineId),
    }),
  );
}

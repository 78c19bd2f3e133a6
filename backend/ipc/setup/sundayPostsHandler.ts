import { libraryDatabasePath } from '@backend/db/libraryDb/libraryDatabase';
import { sessionTranscriptsDir } from '@backend/services/sessionTranscripts/transcriptFormat';
import { PastSessionIndex } from '@backend/services/sundayPosts/PastSessionIndex';
import { runTranscriptJob } from '@backend/services/sundayPosts/runTranscriptJob';
import { SundayPostsHandler } from '../handlers/SundayPostsHandler';
import type { IPCRegistry } from '../IPCRegistry';
import type { IpcDependencies } from './dependencies';

export function registerSundayPostsHandler(registry: IPCRegistry, { paths }: IpcDependencies): void {
  const { appRoot, userData } = paths;
  const transcriptsDir = sessionTranscriptsDir(userData);
  const libraryPath = libraryDatabasePath(userData);

  registry.register(
    new SundayPostsHandler({
      readServiceSpeech: (request) =>
        runTranscriptJob(appRoot, 'readServiceSpeech', request, { transcriptsDir, libraryPath }),
      readVerseDetections: (fromMs, toMs) =>
        runTranscriptJob(appRoot, 'readVerseDetections', transcriptsDir, fromMs, toMs),
      pastSessions: new PastSessionIndex(transcriptsDir, (names) =>
        runTranscriptJob(appRoot, 'summarizeSessions', transcriptsDir, names),
      ),
    }),
  );
}

import { BibleDatabase } from '@backend/services/bible/BibleDatabase';
import {
  ensureUserBibles,
  seedRemainingBibles,
  userBiblesFolder,
} from '@backend/services/bible/bibleSeeding';
import { createLogger } from '@backend/utils/logger';
import { lifecycleChannels } from '@shared/bridge/app';
import { bibleChannels } from '@shared/bridge/bible';
import { errorFields } from '@shared/utils/errorName';
import { handle } from '../handlerEntry';
import { BibleHandler } from '../handlers/BibleHandler';
import type { IPCRegistry } from '../IPCRegistry';
import { pushTo } from '../pushTo';
import type { IpcDependencies } from './dependencies';

const logger = createLogger('ScriptureSetup');

/** Answers the Bibles on this computer, by which a verse that is heard gets its words. */
export function registerScriptureHandlers(registry: IPCRegistry, deps: IpcDependencies): BibleDatabase {
  ensureUserBibles(deps.paths);

  const bibles = new BibleDatabase(userBiblesFolder(deps.paths));
  registry.register(new BibleHandler(bibles));
  deps.onQuit('Bible texts', () => bibles.close());

  // The other translations wait for the page, so that a first launch is not held up by copying them.
  const stopListening = registry.bind(
    handle(lifecycleChannels.signalRendererReady, () => {
      stopListening();
      void startBackgroundBibleSeed(bibles, deps);
    }),
  );
  return bibles;
}

async function startBackgroundBibleSeed(
  bibles: BibleDatabase,
  { paths, getMainWindow }: IpcDependencies,
): Promise<void> {
  try {
    await seedRemainingBibles(paths, (file) => {
      if (bibles.addTranslation(file)) pushTo(getMainWindow(), bibleChannels.onCatalogChanged, undefined);
      else logger.error('Could not make a copied Bible available', { file });
    });
  } catch (error) {
    logger.error('Background Bible copy stopped', errorFields(error));
  }
}

import { createAutopilot } from '@backend/services/autopilot/createAutopilot';
import type { BibleDatabase } from '@backend/services/bible/BibleDatabase';
import { addTokenChangeListener } from '@backend/services/cloud/idTokenBridge';
import { sessionTranscriptsDir } from '@backend/services/sessionTranscripts/transcriptFormat';
import { InputSourceHandler } from '../handlers/InputSourceHandler';
import { LiveScriptureHandler } from '../handlers/LiveScriptureHandler';
import type { IPCRegistry } from '../IPCRegistry';
import { pushToAll } from '../pushTo';
import type { IpcDependencies } from './dependencies';

/** Lets the page have the relay listen to the service. */
export function registerAutopilotChannels(
  registry: IPCRegistry,
  { shell, paths, onQuit }: IpcDependencies,
  bibles: BibleDatabase,
): void {
  const autopilot = createAutopilot({
    bibles,
    transcriptsDir: sessionTranscriptsDir(paths.userData),
    tellPages: (channel, payload) => pushToAll(shell.windows, channel, payload),
  });
  registry.register(new LiveScriptureHandler(autopilot));
  registry.register(new InputSourceHandler(autopilot));

  autopilot.sources.switchTo('local-mic');
  addTokenChangeListener((token) => autopilot.sources.refreshToken(token));
  onQuit('listening', () => autopilot.cleanUp());
}

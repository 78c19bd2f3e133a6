/*
 * Builds one autopilot around the Bible database, lets it push to every open window, and hands it
 * to the two handlers that expose it on the registry. The local microphone becomes the source once
 * both are registered. Later token changes are passed on to its sources, and the quit cleans it
 * up.
 */
import { ActivityClient } from '@backend/services/activity/ActivityClient';
import { createAutopilot } from '@backend/services/autopilot/createAutopilot';
import type { BibleDatabase } from '@backend/services/bible/BibleDatabase';
import { orvaneApi } from '@backend/services/cloud/apiClient';
import { getCompanionScope } from '@backend/services/cloud/companionScope';
import { addTokenChangeListener, getCurrentToken } from '@backend/services/cloud/idTokenBridge';
import { sessionTranscriptsDir } from '@backend/services/sessionTranscripts/transcriptFormat';
import { getTelemetryConsent } from '@backend/services/telemetry/telemetryConsent';
import { ACTIVITY_PATH } from '@cloud/activity';
import { InputSourceHandler } from '../handlers/InputSourceHandler';
import { LiveScriptureHandler } from '../handlers/LiveScriptureHandler';
import type { IPCRegistry } from '../IPCRegistry';
import { pushToAll } from '../pushTo';
import type { IpcDependencies } from './dependencies';

/** Lets the page have the relay listen to the service. */
export function registerAutopilotChannels(
  registry: IPCRegistry,
  { shell, paths, getMainWindow, onQuit }: IpcDependencies,
  bibles: BibleDatabase,
): void {
  const autopilot = createAutopilot({
    bibles,
    transcriptsDir: sessionTranscriptsDir(paths.userData),
    activity: new ActivityClient({
      // The team's id is given only with opted-in consent and a token present. Both are checked
      // when the client asks, not once at set-up, because either can change during a session.
      getTeamId: () =>
        getTelemetryConsent() === 'opted-in' && getCurrentToken() ? getCompanionScope().teamId : '',
      post: (teamId, events) => orvaneApi.post(ACTIVITY_PATH, { team_id: teamId, events }),
    }),
    tellPages: (channel, payload) => pushToAll(shell.windows, channel, payload),
  });
  // Both handlers get the same autopilot, so they act on the same sources.
  registry.register(new LiveScriptureHandler(autopilot, getMainWindow));
  registry.register(new InputSourceHandler(autopilot));

  autopilot.sources.switchTo('local-mic');
  addTokenChangeListener((token) => autopilot.sources.refreshToken(token));
  onQuit('listening', () => autopilot.cleanUp());
}

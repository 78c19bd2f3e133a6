/*
 * Checks that a listening session does not outlive the page that started it. The handler is
 * registered in a fake program, and the events of a vanishing page are emitted on its window by
 * hand. The autopilot is a real one whose client only has its session start replaced, so the calls
 * that end a session can be counted.
 */
import { ActivityClient } from '@backend/services/activity/ActivityClient';
import { createAutopilot } from '@backend/services/autopilot/createAutopilot';
import { BibleDatabase } from '@backend/services/bible/BibleDatabase';
import { fakeProgram } from '@backend/testing/fakeProgram';
import { tempFolder } from '@backend/testing/tempFolder';
import { expect, test, vi } from 'vitest';
import { LiveScriptureHandler } from './LiveScriptureHandler';

test('listening ends with the page that holds the microphone, and only once', async () => {
  const { registry, mainWindow, getMainWindow } = fakeProgram();
  const folder = tempFolder();
  const autopilot = createAutopilot({
    bibles: new BibleDatabase(folder),
    transcriptsDir: folder,
    activity: new ActivityClient({ getTeamId: () => '', post: vi.fn() }),
    tellPages: () => {},
  });
  const { client, session } = autopilot;
  vi.spyOn(client, 'startSession').mockResolvedValue(true);
  const endSession = vi.spyOn(client, 'endSession');
  registry.register(new LiveScriptureHandler(autopilot, getMainWindow));
  registry.initialize();

  await mainWindow.invoke('ai:start-listening');
  expect(session.isListening).toBe(true);
  mainWindow.webContents.emit('render-process-gone', { reason: 'crashed', exitCode: 1 });
  expect(session.isListening).toBe(false);

  // The crash has already ended the session, so the navigation that follows when the page is
  // loaded again must not end it a second time.
  mainWindow.webContents.emit('did-start-navigation', { url: '', isMainFrame: true, isSameDocument: false });
  expect(endSession).toHaveBeenCalledOnce();

  // An error that the relay told of leaves its line open.
  await mainWindow.invoke('ai:start-listening');
  session.noteRelayStatus('error');
  mainWindow.webContents.emit('render-process-gone', { reason: 'crashed', exitCode: 1 });
  // The count runs over the whole test: one end from the first crash and one from this, though the
  // relay had reported an error in between.
  expect(endSession).toHaveBeenCalledTimes(2);
});

/*
 * Checks that an allowed microphone request on a Mac stays unanswered until the system's own
 * question is settled, while a refusal is answered at once. Electron's session is a mock, from
 * which the test takes the registered handler to call it directly.
 */
import type { Session } from 'electron';
import { expect, it, vi } from 'vitest';
import { windows } from './windows';

type Handler = NonNullable<Parameters<Session['setPermissionRequestHandler']>[0]>;

const { defaultSession, systemPreferences } = vi.hoisted(() => ({
  defaultSession: {
    setPermissionRequestHandler: vi.fn<(handler: Handler) => void>(),
    setPermissionCheckHandler: vi.fn(),
  },
  systemPreferences: { askForMediaAccess: vi.fn<() => Promise<boolean>>() },
}));
vi.mock('electron', () => ({
  session: { defaultSession },
  systemPreferences,
  BrowserWindow: {},
  webContents: {},
}));

it('opens the microphone of a Mac only once the operator has answered the system', async () => {
  // The real process serves as the prototype, so everything except the platform still works.
  vi.stubGlobal('process', Object.create(process, { platform: { value: 'darwin' } }));
  const question = Promise.withResolvers<boolean>();
  systemPreferences.askForMediaAccess.mockReturnValue(question.promise);
  windows.setPermissionHandler(({ permission }) => permission !== 'camera');

  const answers: boolean[] = [];
  const ask = (mediaType: string) =>
    Reflect.apply(defaultSession.setPermissionRequestHandler.mock.lastCall?.[0] ?? expect.fail(), undefined, [
      undefined,
      'media',
      (isAllowed: boolean) => answers.push(isAllowed),
      { mediaTypes: [mediaType], requestingUrl: '' },
    ]);

  ask('audio');
  ask('video');
  // "video" is judged as the camera and refused immediately; "audio", though asked first, is still
  // waiting.
  expect(answers).toEqual([false]);
  question.resolve(true);
  await vi.waitFor(() => expect(answers).toEqual([false, true]));
});

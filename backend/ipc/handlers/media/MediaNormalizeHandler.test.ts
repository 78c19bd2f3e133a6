/*
 * Checks when a normalize job gives up its slot, by driving the real handler with a fake program
 * and library. The same video is begun again after each page event, and the reply shows whether
 * the earlier job still holds the slot.
 */
import { indexedLibrary, videoBlock } from '@backend/services/media/testing/indexedItems';
import { fakeProgram } from '@backend/testing/fakeProgram';
import { expect, test } from 'vitest';
import { MediaNormalizeHandler } from './MediaNormalizeHandler';

test('a job keeps its slot through a change of route, and loses it when its page is reloaded or dies', async () => {
  const { registry, mainWindow, getMainWindow } = fakeProgram();
  const library = indexedLibrary();
  await library.addVideo('v', 'original.mp4', { video: videoBlock('pending') });
  registry.register(new MediaNormalizeHandler(library, getMainWindow, () => []));
  registry.initialize();

  const page = mainWindow.webContents;
  // Uses the same media and kind each time, so a second begin collides unless the slot was freed.
  const begin = () =>
    mainWindow.invoke('media:normalize:begin', { mediaId: 'v', kind: 'master', container: 'mp4' });
  const navigate = (isSameDocument: boolean) =>
    page.emit('did-start-navigation', { url: page.url, isMainFrame: true, isSameDocument });

  await begin();
  navigate(true);
  expect(await begin()).toMatchObject({ error: 'normalize job already in flight' });

  // A navigation to a new document drops the first job, and the begin below takes the slot again,
  // which leaves a running job for the crash to clear.
  navigate(false);
  expect(await begin()).toHaveProperty('handle');

  page.emit('render-process-gone', { reason: 'crashed', exitCode: 1 });
  expect(await begin()).toHaveProperty('handle');
});

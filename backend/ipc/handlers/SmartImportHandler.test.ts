/*
 * Checks one path through the import handler: a search finds a folder that looks like a library
 * but yields no songs, so the operator is asked. Files lie in a temporary home folder, and the
 * dialog is a mock that cancels.
 */
import { readLibrary } from '@backend/services/smartImport/readLibrary';
import { fakeProgram } from '@backend/testing/fakeProgram';
import { tempFolder } from '@backend/testing/tempFolder';
import { writeFiles } from '@backend/testing/writeFiles';
import { smartImportChannels } from '@shared/bridge/smartImport';
import { expect, it, vi } from 'vitest';
import { SmartImportHandler } from './SmartImportHandler';

it('asks for the folder where the one that it found has no songs', async () => {
  const home = tempFolder();
  // A Qt project file shares the .pro ending with song files, so its name matches but its content
  // holds no song.
  writeFiles(home, { 'Documents/Projects/timer/timer.pro': 'QT += core gui\nTARGET = timer\n' });
  const showOpenDialog = vi.fn(async () => ({ canceled: true, filePaths: [] }));
  const { registry, mainWindow } = fakeProgram();
  const computer = { platform: 'linux', home, env: {}, run: async () => '' } as const;
  const handler = new SmartImportHandler(
    computer,
    { showOpenDialog, showSaveDialog: vi.fn(), showMessageBox: vi.fn(), showErrorBox: vi.fn() },
    () => null,
    readLibrary,
  );
  for (const entry of handler.getHandlers()) registry.bind(entry);

  // The empty path makes the handler search for the library instead of scanning a given folder.
  const answer = await mainWindow.invoke(smartImportChannels.resolveSource.name, {
    app: 'propresenter7',
    libraryPath: '',
  });
  expect(answer).toMatchObject({ cancelled: true });
  expect(showOpenDialog).toHaveBeenCalledOnce();
});

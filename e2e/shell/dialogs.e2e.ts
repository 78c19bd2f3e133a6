/*
 * Covers the shell's own dialogs and the file paths that a page learns from drops and file inputs.
 * A dialog call is started without awaiting it, the desktop helper answers the window that opens,
 * and only then is the result awaited. Awaiting the call first would block for good, since the
 * answer comes from the test itself.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect } from '@playwright/test';
import { test } from './probeTest';

/**
 * Returns the full paths in the order of the names, so callers can pick them out by position.
 */
function writeFiles(folder: string, ...names: string[]): string[] {
  const paths = names.map((name) => join(folder, name));
  for (const path of paths) writeFileSync(path, 'content');
  return paths;
}

test('asks a question, and takes closing it for the cancel button', async ({ host: { shell, desktop } }) => {
  const question = {
    message: 'Quit?',
    detail: 'A screen is live.',
    buttons: ['Quit', 'Cancel'],
    cancelId: 1,
  };

  const pressed = shell.dialogs.showMessageBox(null, question);
  await desktop.answer('Quit');
  // The result is the button's index in the list: 'Quit' is 0. Closing the window below gives
  // cancelId, which is 1.
  expect(await pressed).toBe(0);

  const closed = shell.dialogs.showMessageBox(null, question);
  await expect((await desktop.dialog()).getByText(question.detail)).toBeVisible();
  await desktop.close(await desktop.dialog());
  expect(await closed).toBe(1);

  // The answer comes before the window has gone, and the next test would take it for its own.
  await expect.poll(() => desktop.hasDialog()).toBe(false);
});

test('picks files, a folder and a place to save', async ({ host: { shell, desktop, home } }) => {
  const folder = join(home.path, 'Documents');
  const [first, second] = writeFiles(folder, 'a.jpg', 'b c.JPG', 'notes.txt');
  const filters = [{ name: 'Pictures', extensions: ['jpg'] }];

  const opened = shell.dialogs.showOpenDialog(null, {
    defaultPath: home.path,
    filters,
    properties: ['openFile', 'multiSelections'],
  });
  const picker = await desktop.dialog();
  await picker.getByRole('option', { name: 'Documents/' }).dblclick();
  // The filter names 'jpg' in lower case but lets 'b c.JPG' through as well, and it hides
  // notes.txt.
  await expect(picker.getByRole('option')).toHaveText(['a.jpg', 'b c.JPG']);
  await picker.getByRole('listbox').selectOption(['a.jpg', 'b c.JPG']);
  await desktop.answer('Open');
  expect(await opened).toEqual({ canceled: false, filePaths: [first, second] });

  const chosen = shell.dialogs.showOpenDialog(null, { properties: ['openDirectory'] });
  await desktop.pick(folder);
  expect((await chosen).filePaths).toEqual([folder]);

  const saved = shell.dialogs.showSaveDialog(null, { defaultPath: join(folder, 'a'), filters });
  const saver = await desktop.dialog();
  await saver.getByRole('button', { name: 'Save' }).click();
  // The suggested name 'a' gets the filter's extension and so meets the existing a.jpg. The dialog
  // stays open with a warning, and 'new' then becomes new.jpg.
  await expect(saver.getByRole('alert')).toContainText('That file exists');
  await desktop.pick('new');
  expect(await saved).toEqual({ canceled: false, filePath: join(folder, 'new.jpg') });

  const cancelled = shell.dialogs.showSaveDialog(null, {});
  await desktop.answer('Cancel');
  expect((await cancelled).canceled).toBe(true);
});

test('gives a page the paths of dropped and picked files at once', async ({ host }) => {
  const files = writeFiles(host.home.path, 'one.png', 'twö.png');
  const { page } = await host.open();
  // The handle keeps hold of the live array in the page, so each jsonValue call sees the paths
  // added since.
  const paths = await page.evaluateHandle(() => {
    const seen: string[] = [];
    const note = (list?: FileList | null) => seen.push(...Array.from(list ?? [], probe.getPathForFile));
    const input = document.querySelector('input');
    // A page gets no drop event unless it cancels dragover.
    document.body.ondragover = (event) => event.preventDefault();
    document.body.ondrop = (event) => note(event.dataTransfer?.files);
    input?.addEventListener('change', () => note(input.files));
    return seen;
  });

  await host.desktop.dropFiles(page.locator('body'), files);
  await expect.poll(() => paths.jsonValue()).toEqual(files);

  await page.locator('input').setInputFiles(files.slice(1));
  // The picked file is added behind the two dropped ones, so its path appears twice.
  await expect.poll(() => paths.jsonValue()).toEqual([...files, files[1]]);
});

/*
 * Carries a video from one installation to another in a package file. The first program exports it
 * and quits; a second App, with its own data folder, is started with the package as an argument,
 * then started again with the same package and with a damaged one. The item keeps its id on the
 * way, which is how the test finds it on the other side.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { App } from '../harness/App';
import { expect, test } from '../harness/test';
import { chooseOnCard, libraryCard, openTab } from '../support/browser';
import { skipSampleService } from '../support/liveService';
import { addToLibrary, expectSettled, itemIds, itemOnDisk } from './videoLibrary';

test('an exported package opens on another computer, once, and not when it is damaged', async ({
  app,
  media,
}) => {
  skipSampleService(app);
  await app.launch();

  const original = await addToLibrary(app, await media.video('Sunday loop.mp4'));
  await expectSettled(original, 'compliant');

  const packagePath = join(app.home.path, 'Documents', 'Sunday loop.ovv');
  await chooseOnCard(app.page, 'Sunday loop.mp4', 'Export as package…');
  await app.desktop.pick(packagePath);
  await expect(app.page.getByText('Package saved.')).toBeVisible();
  await app.quit();

  const damagedPath = join(app.home.path, 'damaged.ovv');
  const bytes = readFileSync(packagePath);
  // Flips the lowest bit of the middle byte and leaves the length alone, so the size cannot give
  // the damage away. In 1000 bytes it would be the one at index 500.
  writeFileSync(
    damagedPath,
    bytes.map((byte, index) => (index === bytes.length >> 1 ? byte ^ 1 : byte)),
  );

  // Created here and not by the fixture, so the finally block has to dispose of it.
  const other = new App();
  try {
    skipSampleService(other);
    const page = await other.launch({ args: [packagePath] });

    await openTab(page, 'Media');
    await expect(libraryCard(page, 'Sunday loop.mp4')).toBeVisible();
    const arrived = itemOnDisk(other, original.id);
    await expectSettled(arrived, 'compliant');
    expect(readFileSync(arrived.master()).equals(readFileSync(original.master()))).toBe(true);

    await other.launchAgain([packagePath]);
    await expect(page.getByText('That media is already in your library.')).toBeVisible();

    await other.launchAgain([damagedPath]);
    await expect(page.getByText("This package couldn't be opened.")).toBeVisible();
    expect([itemIds(other), other.problems.unexpected()]).toEqual([[original.id], []]);
  } finally {
    await other.dispose();
  }
});

/*
 * Checks the AutoPilot panel's place in the window: as a neighbour of the grid, where a library
 * card is dropped on the checklist, and in a small window, idle and listening. Both tests change
 * the layout through the settings and then look at what must survive the change.
 */
import { expect, test } from '../harness/test';
import { signInQuickly } from '../support/account';
import { libraryCard, searchTab } from '../support/browser';
import { chooseSettings, expectSoundScreen } from '../support/settings';
import { letGo, pickUp } from '../support/timeline';
import { serviceTitles } from '../support/workspace';

test('beside the grid, the checklist takes what is dragged from the library', async ({ app, cloud }) => {
  const page = await signInQuickly(app, cloud);
  await chooseSettings(page, 'Grid');
  const checklist = page.getByRole('list', { name: 'Checklist' });
  const before = await serviceTitles(page);

  await searchTab(page, 'Bible', 'John 3:16');
  await pickUp(libraryCard(page, 'John 3:16'));
  // This drop target is looked for once the card has been picked up, and has to be scrolled into
  // view before its box is measured.
  const end = checklist.getByText('Drop here to add it at the end');
  await end.scrollIntoViewIfNeeded();
  const box = await end.boundingBox();
  // Moves to a point inside the target, in steps so that the page sees the drag pass: a box at
  // 100, 500 gives 140, 520.
  await page.mouse.move((box?.x ?? 0) + 40, (box?.y ?? 0) + 20, { steps: 4 });
  await expect(end).toBeVisible();
  await app.screenshot('autopilot-grid-drop');
  await letGo(page);
  await expect.poll(() => serviceTitles(page)).toEqual([...before, 'John 3:16']);
});

test('the panel fits a small window, listening or not, in either theme', async ({ app, cloud }) => {
  const page = await signInQuickly(app, cloud);
  const panel = page.getByRole('region', { name: 'AutoPilot' });
  await page.setViewportSize({ width: 1024, height: 640 });

  const unfold = page.getByRole('button', { name: 'Expand panel' });
  // This asks once and does not wait, since the panel may be unfolded already.
  if (await unfold.isVisible()) await unfold.click();
  await expectSoundScreen(page, 'idle');
  await app.screenshot('autopilot-small-idle');
  await panel.getByRole('button', { name: 'Click to start' }).click();
  await expect(panel.getByText('Listening…')).toBeVisible({ timeout: 30_000 });
  await app.screenshot('autopilot-small-listening');

  const separator = panel.getByRole('separator');
  // The attribute is text, so it is made a number before 24 is added: 200 has to become 224.
  const height = Number(await separator.getAttribute('aria-valuenow'));
  await separator.press('ArrowUp');
  await expect(separator).toHaveAttribute('aria-valuenow', String(height + 24));

  await chooseSettings(page, 'Dark', 'Grid');
  await expect(panel.getByText('Listening…')).toBeVisible();
  await app.screenshot('autopilot-small-grid-dark');
});

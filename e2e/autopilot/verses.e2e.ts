/*
 * Follows spoken Bible references from the listening service to the checklist and the main output.
 * A verse heard well goes on screen, while a doubtful one, or one heard just after the operator's
 * click, is only listed until somebody chooses it. One long test carries the state along, so the
 * verse left on screen by one step is what the next expects to stay.
 */
import { expect, test } from '../harness/test';
import { signInQuickly } from '../support/account';
import { ALL_DISPLAYS, openOutputs, shownLayer } from '../support/live';
import { slideCard } from '../support/timeline';

test.use({ setup: { displays: ALL_DISPLAYS } });

test('a verse that is heard is on the screens, one that is not sure waits for the operator', async ({
  app,
  cloud,
}) => {
  const page = await signInQuickly(app, cloud, { person: 'owner', seat: 'hall' });
  const [main] = await openOutputs(app, ['MAIN']);
  const checklist = page.getByRole('list', { name: 'Checklist' });
  const { say } = cloud.services.listening;

  // The reloaded page has yet to tell at which seat it sits.
  await expect(async () => {
    // Starting and speaking are tried together: if either throws, both are done again.
    await page.evaluate(() => window.aiAPI.startListening());
    say('Turn with me to John three sixteen');
  }).toPass();
  await expect(shownLayer(main)).toContainText('For God so loved the world');
  await expect(checklist.getByRole('button', { name: 'Show John 3:16' })).toBeVisible();

  // Poorly heard, the verse is listed but the output keeps John 3:16. Said again without a low
  // confidence, it goes on screen.
  say('Romans eight one', { confidence: 0.4 });
  await expect(checklist.getByRole('button', { name: 'Show Romans 8:1' })).toBeVisible();
  await expect(shownLayer(main)).toContainText('For God so loved the world');
  say('Romans eight one');
  await expect(shownLayer(main)).toContainText('no condemnation');

  say('Psalm one hundred twenty one verse one');
  await expect(shownLayer(main)).toContainText('I will lift up mine eyes');
  // Only verse one was heard, yet the entry that is ticked covers both verses.
  await expect(checklist.getByRole('checkbox', { name: 'Psalm 121:1-2' })).toBeChecked();

  say('John eleven thirty five', { asksFirst: true });
  await expect(checklist).toContainText('Was this verse meant?');
  await app.screenshot('autopilot-prompt');
  // Dismissing takes the verse out of the checklist altogether.
  await checklist.getByRole('button', { name: 'Dismiss John 11:35' }).click();
  await expect(checklist).not.toContainText('John 11:35');

  // Confirmed, the verse comes again as badly heard as before.
  say('Matthew five nine', { confidence: 0.4 });
  say('Matthew five nine', { asksFirst: true });
  await expect(checklist).toContainText('Was this verse meant?');
  await expect(shownLayer(main)).toContainText('I will lift up mine eyes');
  // Until this click the psalm has stayed on the output.
  await checklist.getByRole('button', { name: 'Show Matthew 5:9' }).click();
  await expect(shownLayer(main)).toContainText('Blessed are the peacemakers');

  // A passage moves on as it is read, and the operator can go back in it.
  say('first Peter five, verses six to eight');
  // The passage opens at verse six. The next words spoken belong to verse seven and move it on.
  await expect(shownLayer(main)).toContainText('Humble yourselves');
  say('casting all your care upon him for he careth for you');
  await expect(shownLayer(main)).toContainText('Casting all your care');
  await app.screenshot('autopilot-range');

  // Two seconds after the operator's own click, a verse is only listed.
  await slideCard(page, /Matthew 11:28/).click();
  await expect(shownLayer(main)).toContainText('Come unto me');
  await page.waitForTimeout(2000);
  say('Luke two eleven');
  const heard = checklist.getByRole('button', { name: 'Show Luke 2:11' });
  // Waiting for the entry first shows that the verse was handled. Otherwise the unchanged output
  // would prove nothing.
  await expect(heard).toBeVisible();
  await expect(shownLayer(main)).toContainText('Come unto me');
  await page.emulateMedia({ colorScheme: 'dark' });
  await app.screenshot('autopilot-held');
  await heard.click();
  await expect(shownLayer(main)).toContainText('For unto you is born');
});

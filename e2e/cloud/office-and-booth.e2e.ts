/*
 * Follows one service from a rehearsal in the booth to its preparation in the office and back to
 * the booth, with both computers signed in to the same seat. The three steps build on each other:
 * the booth quits before the office begins, so it knows only the rehearsal, and the cloud goes
 * away before the booth starts again. What the booth shows at the end therefore came through the
 * cloud once it was back, except for the Bible text, which each computer has of its own.
 */
import { CHURCHES } from '@devcloud/churches';
import type { DevCloud } from '@devcloud/DevCloud';
import { storeMediaIdOf } from '@devcloud/store/designs/storeMedia';
import { LAPTOP, PROJECTOR } from '../harness/displays';
import { expect, test } from '../harness/test';
import { cutBetweenSlides, signInQuickly } from '../support/account';
import {
  chooseOnCard,
  dropIntoLibrary,
  fillLibrary,
  notice,
  openTab,
  pressOnCard,
  songOf,
  storedMedia,
} from '../support/browser';
import { button } from '../support/button';
import { colorOf, openOutputs, shownLayer } from '../support/live';
import { saveSongPreset, skipSampleService } from '../support/liveService';
import { expectLive, expectService, itemHeader, slideCard } from '../support/timeline';
import { addVerse } from '../support/workspace';
import { addBible } from './addBible';

/** Sync waits for ten quiet seconds after an edit. */
const SOON = { timeout: 30_000 };

test.describe.configure({ timeout: 300_000 });

/**
 * The wording of the Bible added to both computers. It serves to tell the verse's text from its
 * reference, in the cloud and on the projector.
 */
const WORDS = 'For God was moved by love';

const serviceInCloud = (cloud: DevCloud) =>
  cloud.services.sync.seatOf(CHURCHES.grace.teamId, 'hall').current?.body ?? '';

test('what the office has prepared is in the booth, though the booth is late and the cloud away', async ({
  cloud,
  app: office,
  addComputer,
  media,
}) => {
  const booth = await addComputer([LAPTOP, PROJECTOR]);
  for (const computer of [office, booth]) {
    skipSampleService(computer);
    addBible(computer, 'TST', WORDS);
  }
  cutBetweenSlides(cloud, 'hall');

  await test.step('rehearse in the booth', async () => {
    const page = await signInQuickly(booth, cloud);
    await addVerse(page, 'Romans 8:28');
    await expect.poll(() => serviceInCloud(cloud), SOON).toContain('Romans 8:28');
    await booth.quit();
  });

  await test.step('prepare the service in the office, and close the program right after the last edit', async () => {
    const page = await signInQuickly(office, cloud);
    // The office has never seen this verse, so it can only have come from the booth by way of the
    // cloud.
    await expectService(page, 'Romans 8:28');
    await saveSongPreset(page, 'harvest', { fill: '#00ff00' });
    await page.evaluate(() => window.appAPI.store.downloadPreset('harvest-evening'));
    // Each song points to a different kind of design: one saved on this computer, the other
    // downloaded from the store. The booth has neither and needs both.
    await fillLibrary(page, [
      { ...songOf('Amazing Grace', 'Amazing grace', 'How sweet the sound'), defaultPreset: 'harvest' },
      { ...songOf('Doxology', 'Praise God'), defaultPreset: 'harvest-evening' },
    ]);

    await openTab(page, 'Songs');
    for (const title of ['Amazing Grace', 'Doxology']) await pressOnCard(page, title, 'Add');
    await dropIntoLibrary(office, [await media.picture('Lilies.png', { color: 'red' })]);
    await pressOnCard(page, 'Lilies.png', 'Add');
    const photos = cloud.services.sync.libraryOf(CHURCHES.grace.teamId).media;
    await expect.poll(() => photos.list().map(({ title }) => title), SOON).toEqual(['Lilies.png']);

    const bible = await openTab(page, 'Bible');
    await bible.getByRole('combobox', { name: 'Translation' }).click();
    await page.getByRole('option', { name: /^TST/ }).click();
    await addVerse(page, 'John 3:16');
    // No wait between the last edit and quitting: the program has to send the service up before it
    // ends, so the cloud is read straight away.
    await office.quit();
    expect(serviceInCloud(cloud)).toContain('John 3:16');
    // A verse travels as a reference, without the words of its translation.
    expect(serviceInCloud(cloud)).not.toContain(WORDS);
  });

  await test.step('begin in the booth while the cloud is away', async () => {
    // The cloud has to be gone before the launch, or the booth could fetch the office's service at
    // the start and never begin with its own.
    cloud.goAway();
    await booth.launch();
    const [projector] = await openOutputs(booth, ['MAIN']);
    const { page } = booth;
    await slideCard(page, /Romans 8:28/).click();
    await expectLive(page, /Romans 8:28/);

    cloud.comeBack();
    await expect(notice(page, "This computer's latest service has arrived")).toBeVisible({ timeout: 90_000 });
    await booth.screenshot('office-and-booth-arrived');
    // The picture comes down while the new service is still only on offer, before anybody opens
    // it.
    await expect
      .poll(async () => (await storedMedia(page)).map(({ name }) => name), SOON)
      .toContain('Lilies.png');
    await button(page, 'Open it now').click();
    await expectService(page, 'Romans 8:28 | Amazing Grace | Doxology | Lilies.png | John 3:16');
    // Opening the new service leaves the projector alone: the verse that was live stays until
    // another slide is clicked.
    await expect(shownLayer(projector)).toContainText('all things work together');

    await slideCard(page, /John 3:16/).click();
    // These words never were in the cloud's copy of the service, so the booth takes them from its
    // own Bible.
    await expect(shownLayer(projector)).toContainText(WORDS);
    await itemHeader(page, 'Amazing Grace').click();
    await slideCard(page, 'How sweet the sound').click();
    await expect(shownLayer(projector)).toContainText('How sweet the sound');
    // Green is the fill `#00ff00` of the design saved in the office.
    await expect.poll(() => colorOf(projector, 0.05, 0.05)).toBe('green');
    await itemHeader(page, 'Doxology').click();
    await slideCard(page, 'Praise God').click();
    await expect(shownLayer(projector)).toContainText('Praise God');
    await expect(projector.locator(`img[src*="${storeMediaIdOf('harvest')}"]`).first()).toBeVisible();
    await booth.screenshot('office-and-booth-designs');

    await openTab(page, 'Songs');
    await chooseOnCard(page, 'Amazing Grace', 'Rename');
    await page.keyboard.type('My chains are gone');
    await page.keyboard.press('Enter');
    // The song was renamed in the library, and the service just received follows, with its order
    // unchanged.
    await expectService(page, 'Romans 8:28 | My chains are gone | Doxology | Lilies.png | John 3:16');
  });
});

/*
 * Builds services by dragging from the library and checks what the operator then sees, steps
 * through and finds again after a restart. The first tests put their service in through the store,
 * to look at the files behind it. The later ones work by pointer and keys, and compare the service
 * as a one-line sketch, the live card by its name, and the saved state by what a new launch shows.
 * Changes are awaited before the next step, since the next key or kill depends on them.
 */
import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from '@playwright/test';
import type {} from '@/stores/unifiedStore';
import { expect, test } from '../harness/test';
import { songOf } from '../support/browser';
import {
  chooseFromMenu,
  dragTo,
  dragToEnd,
  expectLive,
  expectService,
  findInLibrary,
  itemHeader,
  launchEmpty,
  selectItems,
  slideCard,
  typeGroupName,
} from '../support/timeline';
import { savedItemCount } from '../support/workspace';

/** The service as the operator knows it: a slide by its words or its file, a group as the list of its slides. */
function serviceOf(page: Page) {
  return page.evaluate(() => {
    const { timelineOrder, slides, groups } = __unifiedStore().timeline;
    // A verse is told by its text, and a slide without content by its title, such as a photo by
    // its file name.
    const describe = (id: string) => slides.get(id)?.content ?? slides.get(id)?.title;
    return timelineOrder.map((id) => groups.get(id)?.childIds.map(describe) ?? describe(id));
  });
}

function addLicensedVerseAndSong(page: Page): Promise<void> {
  return page.evaluate(async () => {
    // The store is used directly, which gives the verse a licensed version and an online source
    // without a search.
    const { clearAllSlides, insertSlide, createSongGroup } = __unifiedStore().timeline;
    const verse = {
      ref: 'John 3:16',
      content: 'Borrowed words',
      version: 'NIV',
      translationSource: 'online',
    } as const;
    const slides = [
      { id: '1', lines: ['First verse'] },
      { id: '2', lines: ['Never sung'], hidden: true },
      { id: '3', lines: ['Chorus'] },
    ];

    clearAllSlides();
    insertSlide({ id: '', kind: 'verse', presetId: '', ...verse }, 0);
    // Awaited inside the page, so the song is complete when the helper returns.
    await createSongGroup({ title: 'Hymn', slides }, 1);
  });
}

const SERVICE = ['Borrowed words', ['Hymn', 'First verse', 'Chorus']];

/**
 * The prefix takes in the database, its backup and any copy kept aside, so readable text in one of
 * them is found.
 */
const timelineFilesIn = (folder: string) =>
  readdirSync(folder).filter((name) => name.startsWith('timeline.'));

test('a service comes back after a kill, and its licensed text cannot be read on disk', async ({
  app,
  page,
}) => {
  const onDisk = () =>
    timelineFilesIn(app.dataFolder)
      .map((name) => readFileSync(join(app.dataFolder, name), 'latin1'))
      .join();

  await addLicensedVerseAndSong(page);
  // Loads through the app's own API what has been saved so far. The kill gives the app no chance
  // to finish, so the song must be there before it.
  await expect
    .poll(() => page.evaluate(async () => JSON.stringify(await window.timelineAPI.loadTimeline())))
    .toContain('First verse');
  await app.kill();
  expect(onDisk()).not.toContain('Borrowed');

  expect(await serviceOf(await app.launch())).toEqual(SERVICE);
  await app.quit();
  // After an orderly quit the backup is there as well, and the checks below cover it too.
  expect(timelineFilesIn(app.dataFolder)).toContain('timeline.bak');
  expect(onDisk()).toContain('First verse');
  expect(onDisk()).not.toContain('Borrowed');
});

test('a damaged file is kept aside, and the service returns from its checkpoint with a notice', async ({
  app,
  page,
}) => {
  // Long, recognisable junk: 15 characters 400 times over make 6,000, which can be compared in
  // full with the copy kept aside.
  const junk = 'not a database '.repeat(400);
  await addLicensedVerseAndSong(page);
  await app.quit();
  writeFileSync(join(app.dataFolder, 'timeline.db'), junk);
  // Announced before the launch, as the damage is met while the app starts.
  app.problems.expect(/Database damaged/);

  const recovered = await app.launch();
  await expect(recovered.getByText("Your saved service couldn't be read")).toBeVisible();
  expect(await serviceOf(recovered)).toEqual(SERVICE);
  await app.screenshot('timeline-restored');

  const keptAside = timelineFilesIn(app.dataFolder).filter((name) => name.startsWith('timeline.db.corrupt-'));
  // Comparing whole lists proves two things: there is exactly one copy, and its content is
  // unchanged.
  expect(keptAside.map((name) => readFileSync(join(app.dataFolder, name), 'utf8'))).toEqual([junk]);
});

test('a service put together from the library is stepped to its end, and survives a kill', async ({
  app,
  media,
}) => {
  const hymn = songOf('Hymn', 'First verse', 'Never sung', 'Last verse');
  // Only the slide at index 1, "Never sung", is hidden, so the steps below have to pass from the
  // first verse straight to the last.
  const slides = hymn.slides.map((slide, index) => ({ ...slide, hidden: index === 1 }));
  const page = await launchEmpty(app, [{ ...hymn, slides }], [await media.picture('Dawn.jpg')]);

  // Each drop lands at the end, so the order of these three lines is the order of the service.
  await dragToEnd(await findInLibrary(page, 'Bible', 'John 3:16'));
  await dragToEnd(await findInLibrary(page, 'Songs', 'Hymn'));
  await dragToEnd(await findInLibrary(page, 'Media', 'Dawn.jpg'));
  await expectService(page, 'John 3:16 | Hymn | Dawn.jpg');

  await slideCard(page, 'John 3:16').click();
  await expectLive(page, 'John 3:16');
  // The song's title card is a step of its own. The photo is named twice because a further press
  // at the end must leave it live.
  for (const name of ['Hymn', 'First verse', 'Last verse', 'Dawn.jpg', 'Dawn.jpg']) {
    await page.keyboard.press('Space');
    await expectLive(page, name);
  }

  // Noted before the kill, to be compared with what the next launch brings back.
  const service = await serviceOf(page);
  // The verse, the song and the photo make three top-level items, as the song's slides aren't
  // counted. Waiting for them on disk keeps the kill from coming before the save.
  await expect.poll(() => savedItemCount(app)).toBe(3);
  await app.kill();
  expect(await serviceOf(await app.launch())).toEqual(service);
});

test('two grouped verses refuse a photo, and keep their new name over a restart', async ({ app, media }) => {
  const page = await launchEmpty(app, [], [await media.picture('Dawn.jpg')]);
  for (const verse of ['John 3:16', 'John 3:17']) await dragToEnd(await findInLibrary(page, 'Bible', verse));
  await expectService(page, 'John 3:16 | John 3:17');

  // Selected last verse first, yet the group is named John 3:16-17 and keeps the verses in the
  // order of the service.
  await selectItems(page, 'John 3:17', 'John 3:16');
  await page.keyboard.press('ControlOrMeta+g');
  // Dropped on the header itself, which asks for the photo to join the group and not to stand
  // beside it.
  await dragTo(await findInLibrary(page, 'Media', 'Dawn.jpg'), itemHeader(page, 'John 3:16-17'));
  await expect(page.getByText('Only verses can join this group')).toBeVisible();

  await itemHeader(page, 'John 3:16-17').dblclick();
  await typeGroupName(page, 'The Gospel');
  await app.relaunch();
  // The new window is read, not the old page. The sketch shows the new name and just the two
  // verses, so the photo was left out for good.
  await expectService(app.page, 'The Gospel[John 3:16, John 3:17]');
});

test('the operator keeps their place through removals and a change of version', async ({ app }) => {
  const verse = { id: 'verse', lines: ['The verse'], section: 'verse' as const };
  const chorus = { id: 'chorus', lines: ['The chorus'], section: 'chorus' as const };
  // The first version lists no slides of its own, and the second turns the song's order round. The
  // order alone then tells which one is in use.
  const versions = [
    { id: 'original', name: 'Original' },
    { id: 'short', name: 'Chorus first', slides: [chorus, verse] },
  ];
  const page = await launchEmpty(app, [{ id: 'hymn', title: 'Hymn', slides: [verse, chorus], versions }]);
  // The same question is asked when the song is added and when its version is changed, so it must
  // be gone before it is looked for again.
  const question = page.getByRole('dialog', { name: 'Which version?' });

  for (const title of ['John 3:16', 'John 3:17']) await dragToEnd(await findInLibrary(page, 'Bible', title));
  await dragToEnd(await findInLibrary(page, 'Songs', 'Hymn'));
  await question.getByRole('button', { name: 'Use this version' }).click();
  await expect(question).toHaveCount(0);

  // The two items have John 3:17 between them. A single undo has to bring both back, each to its
  // old place.
  await selectItems(page, 'John 3:16', 'Hymn');
  await page.keyboard.press('Delete');
  await expectService(page, 'John 3:17');
  await page.getByRole('button', { name: 'Undo', exact: true }).click();
  await expectService(page, 'John 3:16 | John 3:17 | Hymn');

  await slideCard(page, 'John 3:16').click();
  // The slide is removed while it is live, so the first key below must go on to John 3:17, the
  // item that followed it.
  await chooseFromMenu(slideCard(page, 'John 3:16'), 'Remove');
  for (const name of ['John 3:17', 'Hymn', 'The verse', 'The chorus']) {
    await page.keyboard.press('ArrowRight');
    await expectLive(page, name);
  }

  // "The chorus" is live at this point, so the version is changed under the slide that the
  // operator is on.
  await chooseFromMenu(slideCard(page, 'The chorus'), 'Song version…');
  await question.getByText('Chorus first').click();
  await app.screenshot('timeline-song-version');
  await question.getByRole('button', { name: 'Use this version' }).click();
  // The song is the last item of the service. Its title card stays first, and the chorus now comes
  // before the verse.
  await expect.poll(async () => (await serviceOf(page)).at(-1)).toEqual(['Hymn', 'The chorus', 'The verse']);
  await expect(question).toHaveCount(0);
  // The chorus has moved up from the song's last place and is still live.
  await expectLive(page, 'The chorus');

  // The next step follows the new order, in which the verse comes after the chorus.
  await page.keyboard.press('ArrowRight');
  await expectLive(page, 'The verse');
});

/*
 * Runs the app through a kill, a damaged database and the removal of a live slide, and checks that
 * the service holds. Most of it starts from the same service of one licensed verse and one song,
 * put in through the store. What comes back is compared by its words, while the files on disk are
 * searched for text that must not be readable there.
 */
import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from '@playwright/test';
import type {} from '@/stores/unifiedStore';
import { expect, test } from './harness/test';

/** The service as the operator knows it: a slide by its words or its file, a group as the list of its slides. */
function serviceOf(page: Page) {
  return page.evaluate(() => {
    const { timelineOrder, slides, groups } = __unifiedStore().timeline;
    const describe = (id: string) => slides.get(id)?.content ?? slides.get(id)?.title;
    // A group becomes a list and a single slide a string, so the result shows the nesting as well
    // as the order.
    return timelineOrder.map((id) => groups.get(id)?.childIds.map(describe) ?? describe(id));
  });
}

function addLicensedVerseAndSong(page: Page): Promise<void> {
  return page.evaluate(async () => {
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

    // The service is emptied first, so that positions 0 and 1 are the first two.
    clearAllSlides();
    insertSlide({ id: '', kind: 'verse', presetId: '', ...verse }, 0);
    await createSongGroup({ title: 'Hymn', slides }, 1);
  });
}

/**
 * The song begins with its title card, and the hidden slide "Never sung" is left out.
 */
const SERVICE = ['Borrowed words', ['Hymn', 'First verse', 'Chorus']];

const timelineFilesIn = (folder: string) =>
  readdirSync(folder).filter((name) => name.startsWith('timeline.'));

test('a service comes back after a kill, and its licensed text cannot be read on disk', async ({
  app,
  page,
}) => {
  // Each call reads the files again. Latin-1 gives every byte a character, so a binary file can be
  // searched for plain words.
  const onDisk = () =>
    timelineFilesIn(app.dataFolder)
      .map((name) => readFileSync(join(app.dataFolder, name), 'latin1'))
      .join();

  await addLicensedVerseAndSong(page);
  // The kill must wait until the song has been saved, or there would be nothing to come back to.
  await expect
    .poll(() => page.evaluate(async () => JSON.stringify(await window.timelineAPI.loadTimeline())))
    .toContain('First verse');
  await app.kill();
  expect(onDisk()).not.toContain('Borrowed');

  expect(await serviceOf(await app.launch())).toEqual(SERVICE);
  await app.quit();
  expect(timelineFilesIn(app.dataFolder)).toContain('timeline.bak');
  // The song's words are found in the same files, which shows that the search would also have
  // found the verse if it were readable.
  expect(onDisk()).toContain('First verse');
  expect(onDisk()).not.toContain('Borrowed');
});

test('a damaged file is kept aside, and the service returns from its checkpoint with a notice', async ({
  app,
  page,
}) => {
  const junk = 'not a database '.repeat(400);
  await addLicensedVerseAndSong(page);
  await app.quit();
  // Overwritten only after the app has quit, so that its closing can't write over the junk.
  writeFileSync(join(app.dataFolder, 'timeline.db'), junk);
  app.problems.expect(/Database damaged/);

  const recovered = await app.launch();
  await expect(recovered.getByText("Your saved service couldn't be read")).toBeVisible();
  expect(await serviceOf(recovered)).toEqual(SERVICE);
  await app.screenshot('timeline-restored');

  const keptAside = timelineFilesIn(app.dataFolder).filter((name) => name.startsWith('timeline.db.corrupt-'));
  expect(keptAside.map((name) => readFileSync(join(app.dataFolder, name), 'utf8'))).toEqual([junk]);
});

test('the keys step through a song, and on to the successor of a live slide that was removed', async ({
  page,
}) => {
  const liveWords = () =>
    page.evaluate(() => {
      const { current } = __unifiedStore().live;
      // An empty content falls back to the title too, as || passes over it where ?? would not.
      return current?.content || current?.title;
    });

  async function stepTo(words: string) {
    await page.keyboard.press('ArrowRight');
    // Each step is awaited, so a key isn't pressed before the last one has taken effect.
    await expect.poll(liveWords).toBe(words);
  }

  await addLicensedVerseAndSong(page);
  for (const words of ['Borrowed words', 'Hymn', 'First verse']) await stepTo(words);

  await page.evaluate(() => {
    const { timeline, live } = __unifiedStore();
    // The live slide is "First verse", so the next key has to lead to "Chorus" and not back to the
    // start.
    timeline.removeSlide(live.current?.id ?? '');
  });
  await expect.poll(() => serviceOf(page)).toEqual(['Borrowed words', ['Hymn', 'Chorus']]);
  await stepTo('Chorus');
});

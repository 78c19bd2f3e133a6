/*
 * Plays one church's first weeks as a single long test whose steps build on each other: clear the
 * sample, fill the library, build a service, present it on three screens, restart. The steps share
 * one app, so none can run alone or change places. Words are checked in the layers shown on the
 * screens. Pictures and video each have one plain colour, so a sampled point tells which of them
 * is showing.
 */
import { songSelectFile } from '@backend/services/smartImport/testing/sampleFiles';
import type { Page } from '@playwright/test';
import { PROJECTOR, STAGE_MONITOR } from './harness/displays';
import { expect, test } from './harness/test';
import { chooseOnCard, dropIntoLibrary, openTab, pressOnCard, searchTab } from './support/browser';
import {
  chooseOnPreset,
  closePresetManager,
  createLook,
  openPresetManager,
  presetCard,
  presetEditor,
  saveAndClose,
} from './support/editor';
import { colorOf, outputOf, previewOf, STREAM_FEED, shownLayer } from './support/live';
import { connectScreen } from './support/screens';
import { importSongs } from './support/smartImport';
import { expectLive, expectService, slideCard } from './support/timeline';
import { SAMPLE_TITLES, serviceTitles } from './support/workspace';

const HYMN = 'Blessed Assurance';
const VERSE = 'Blessed assurance, Jesus is mine';
const CHORUS = 'This is my story, this is my song';
const READING = 'The LORD is my shepherd';
/**
 * The titles in service order, joined by bars. The same string is compared after building and
 * after the restart, so it covers order as well as content.
 */
const SERVICE = `${HYMN} | Psalm 23:1 | Baptism.jpg | Missions.mp4`;

/**
 * The background must already be in the media library, since its button is found by file name. The
 * preset is saved before it is made the default, and the manager is closed at the end so that the
 * page behind it can be used again.
 */
async function designSongLook(page: Page, name: string, background: string): Promise<void> {
  await openPresetManager(page);
  await createLook(page, 'Song lyrics');

  const editor = presetEditor(page);
  await editor.getByRole('button', { name: 'Backgrounds' }).click();
  await editor.getByRole('button', { name: `Add ${background} to canvas` }).click();
  await editor.getByLabel('Preset name').fill(name);
  await saveAndClose(page);

  await chooseOnPreset(page, name, 'Set as default for songs');
  // Waits for the mark before closing, so that songs added afterwards meet the new default.
  await expect(presetCard(page, name)).toContainText('Default for songs');
  await closePresetManager(page);
}

test('a new church goes from the sample service to a Sunday of its own on three screens', async ({
  app,
  page,
  media,
}) => {
  // Triples the time limit, as one test covers the whole course.
  test.slow();

  await test.step('try the sample service, then clear it', async () => {
    expect(await serviceTitles(page)).toEqual(SAMPLE_TITLES);
    await slideCard(page, 'Psalm 121:1-2').click();
    await expect(shownLayer(previewOf(page, 'MAIN'))).toContainText('I will lift up mine eyes');

    await page.keyboard.press('ControlOrMeta+a');
    await page.keyboard.press('Delete');
    // An empty string stands for a service without items.
    await expectService(page, '');

    // While the offer to undo stands, a passing notice such as the import's is dropped.
    await expect(page.getByText(/^Removed \d+ items/)).toHaveCount(0);
  });

  await test.step('fill the library and design a look', async () => {
    await importSongs(app, {
      'assurance.txt': songSelectFile(
        HYMN,
        [
          ['Verse 1', VERSE],
          ['Chorus', CHORUS],
        ],
        22324,
      ),
    });
    await dropIntoLibrary(app, [
      await media.picture('Meadow.jpg', { color: 'green', width: 1920, height: 1080 }),
      await media.picture('Baptism.jpg', { color: 'red' }),
      await media.video('Missions.mp4', { color: 'blue', seconds: 30 }),
    ]);
    // Comes before the service is built, so the look is already the default when the song goes in.
    await designSongLook(page, 'Harvest', 'Meadow.jpg');
  });

  await test.step('build the service', async () => {
    await openTab(page, 'Songs');
    await pressOnCard(page, HYMN, 'Add');
    await expectService(page, HYMN);

    await searchTab(page, 'Bible', 'my shepherd I shall not want');
    await pressOnCard(page, 'Psalm 23:1', 'Add');

    await openTab(page, 'Media');
    // Turned in the library before it is added; the effect is checked on the screens further down.
    await chooseOnCard(page, 'Baptism.jpg', 'Rotate');
    await page.keyboard.press('Escape');
    await pressOnCard(page, 'Baptism.jpg', 'Add');
    await pressOnCard(page, 'Missions.mp4', 'Add');
    await expectService(page, SERVICE);
  });

  // Connected outside any step, because the helpers and the next two steps share these screens.
  const audience = await connectScreen(app, PROJECTOR);
  const stream = await connectScreen(app, STREAM_FEED, 'Livestream');
  const stage = await connectScreen(app, STAGE_MONITOR, 'Stage display');
  const stageWords = (role: string) => stage.locator(`[data-confidence-role="${role}-content"]`);

  async function expectEverywhere(words: string): Promise<void> {
    await expect(shownLayer(audience)).toContainText(words);
    await expect(shownLayer(stream)).toContainText(words);
    await expect(stageWords('current')).toContainText(words);
  }

  await test.step('sing and read', async () => {
    // Takes the focus out of the library, where Home and Space would act on a field or a button
    // instead of the service.
    await page.getByRole('heading', { name: 'Preview' }).click();
    await page.keyboard.press('Home');
    // The first slide carries the song's title, so one press of Space leads to the verse.
    await expect(shownLayer(audience)).toContainText(HYMN);

    await page.keyboard.press('Space');
    await expectEverywhere(VERSE);
    await expect(stageWords('next')).toHaveText(CHORUS);
    // The point is given as fractions of width and height. Green is the look's picture on the
    // projector; the livestream has the same words over black.
    await expect.poll(() => colorOf(audience, 0.5, 0.3)).toBe('green');
    expect(await colorOf(stream, 0.5, 0.3)).toBe('black');

    await page.keyboard.press('Space');
    await expectEverywhere(CHORUS);
    await page.keyboard.press('Space');
    await expectEverywhere(READING);
  });

  await test.step('show the photo, turned on every screen, and the video', async () => {
    await page.keyboard.press('Space');
    await expectLive(page, /Baptism/);
    for (const screen of [audience, stage]) {
      await expect.poll(() => colorOf(screen)).toBe('red');
      // The centre is red, but a point 30 percent across is black: turned upright, the photo no
      // longer reaches that far to the side.
      await expect.poll(() => colorOf(screen, 0.3, 0.5)).toBe('black');
    }

    await page.keyboard.press('Space');
    await expect.poll(() => colorOf(audience)).toBe('blue');
    // F1 is a toggle: the first press blacks the screen out, the second brings the video back.
    await page.keyboard.press('F1');
    await expect.poll(() => colorOf(audience)).toBe('black');
    await page.keyboard.press('F1');
    await expect.poll(() => colorOf(audience)).toBe('blue');
  });

  await test.step('find the service and the screens again next week', async () => {
    const reopened = await app.relaunch();
    await expectService(reopened, SERVICE);

    // The screens are looked up by role, not connected again, so finding all three shows that
    // their assignments were kept. The earlier `audience` belongs to the run that ended.
    const projector = await outputOf(app, 'MAIN');
    await outputOf(app, 'STREAM');
    await outputOf(app, 'CONFIDENCE');
    await slideCard(reopened, 'Psalm 23:1').click();
    await expect(shownLayer(projector)).toContainText(READING);
  });
});

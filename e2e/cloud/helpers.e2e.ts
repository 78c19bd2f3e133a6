/*
 * Takes two helpers that work through the cloud, one that names the sections of a hymn and one
 * that turns sermon notes into slides, through a failure and then a success. Each test ends with
 * what must not get out: the hymn's words in a request, or licensed Bible text in the app's files.
 */
import { LICENSED_BIBLE, LICENSED_MARKER } from '@devcloud/onlineBibles/licensedBible';
import { BLESSED_ASSURANCE, FAIREST_LORD_JESUS } from '@shared/song/testing/hymns';
import { expect, test } from '../harness/test';
import { signInQuickly } from '../support/account';
import { notice, openTab, pressOnNotice } from '../support/browser';
import { button } from '../support/button';
import { skipSampleService } from '../support/liveService';
import { chooseSettings, expectSoundScreen } from '../support/settings';
import { lyricEditor, openNewSong, previewSlides, sectionCards, slideEditor } from '../support/songs';
import { filesWithLicensedText } from './licensedText';

const { verses, refrain } = BLESSED_ASSURANCE;
const [first = [], second = []] = verses;
/**
 * Six stanzas. The refrain comes three times and should be named Chorus, while the stanza from
 * another hymn comes once, between two refrains, and should be named Bridge.
 */
const HYMN = [first, refrain, second, refrain, FAIREST_LORD_JESUS, refrain];

const NOTES = `The love of God

1. God loved first
Before we knew him, John 3:16-18
2. So we love
It begins at home`;

test('Smart Split names the sections of a hymn without telling anybody its words', async ({ cloud, app }) => {
  skipSampleService(app);
  const page = await signInQuickly(app, cloud);
  await openNewSong(page);
  const text = HYMN.map((stanza) => stanza.join('\n')).join('\n\n');
  await page.keyboard.insertText(text);
  // `nth` counts from zero, so this waits for a seventh slide, one more than there are stanzas.
  await previewSlides(page).nth(HYMN.length).waitFor();
  const split = button(page, 'Smart Split');

  // The fault stays until `mend` is called, so the first press is sure to meet it and the second
  // is not.
  const mend = cloud.faults.add('POST /split-from-features', { instead: { status: 503 } });
  await split.click();
  await expect(notice(page, "Smart Split isn't available right now")).toBeVisible();
  // A failed split must leave the sections as they were.
  await expect(sectionCards(page)).toHaveCount(HYMN.length);
  await pressOnNotice(page, "Smart Split isn't available right now", 'Dismiss notification');
  mend();

  await split.click();
  await expect(sectionCards(page)).toContainText([
    'Verse 1',
    'Chorus',
    'Verse 2',
    'Chorus',
    'Bridge',
    'Chorus',
  ]);
  await app.screenshot('smart-split');
  const shown = (await previewSlides(page).allInnerTexts()).join('\n');
  // Naming the sections may not cost the hymn a single line.
  for (const line of HYMN.flat()) expect(shown).toContain(line);

  const asked = cloud.requests.filter(({ path }) => path === '/split-from-features');
  // Only words of five letters or more are looked for, in lower case, as short ones could turn up
  // in a request by chance.
  const words = new Set(text.toLowerCase().match(/\p{L}{5,}/gu));
  expect([...words].filter((word) => asked.some(({ body }) => body.toLowerCase().includes(word)))).toEqual(
    [],
  );
  await lyricEditor(page).getByRole('button', { name: 'Cancel' }).click();
});

test('sermon notes become a deck, whose verses say what the Bible says', async ({ cloud, app }) => {
  skipSampleService(app);
  const page = await signInQuickly(app, cloud);
  await chooseSettings(page, 'Dark');
  const tab = await openTab(page, 'Slides');
  await tab.getByRole('button', { name: 'New slides' }).first().click();
  await page.getByRole('menuitem', { name: 'Zariz Avidiz' }).click();

  const dialog = page.getByRole('dialog', { name: 'Zariz Avidiz' });
  await dialog.getByRole('textbox', { name: 'Sermon notes' }).fill(NOTES);
  await expectSoundScreen(page, 'the notes');
  await app.screenshot('smart-slides-notes');

  // The reply claims success but has a text where the slides belong, so the app has to check its
  // shape and not just the status.
  const mend = cloud.faults.add('POST /design-slides', {
    instead: { json: { success: true, slides: 'many' } },
  });
  await button(page, 'Design slides').click();
  await expect(dialog).toContainText('Something went wrong on our end. Please try again in a moment.');
  mend();

  // The second try goes by keyboard, so both ways of sending the notes are covered.
  await page.keyboard.press('ControlOrMeta+Enter');
  await expect(dialog).toContainText('Which Bible should we show?');
  // The notes name the range John 3:16-18, which has to be split into single verses, each with its
  // own choice of translation.
  await expect(dialog.getByRole('listitem')).toContainText(['John 3:16', 'John 3:17', 'John 3:18']);
  await app.screenshot('smart-slides-translations');
  // Only the middle verse gets the licensed translation, so its marker is expected between the two
  // other verses in the deck.
  await dialog.getByRole('combobox', { name: 'Translation for John 3:17' }).click();
  await page.getByRole('option', { name: LICENSED_BIBLE.code }).click();
  await button(page, 'Use these').click();

  const cards = slideEditor(page).locator('[data-deck-card]');
  await expect(cards).toContainText([
    'The love of God',
    'God loved first',
    'For God so loved the world',
    LICENSED_MARKER,
    'He that believeth on him',
    'So we love',
  ]);
  await app.screenshot('smart-slides-deck');

  await button(page, 'Slide 3, John 3:16').click();
  const stage = slideEditor(page).locator('[data-tour="slideeditor.slide"]');
  // `force` skips Playwright's wait for the text to be free to take a click, since something may
  // lie over words that can't be edited.
  await stage.getByText('For God so loved the world').click({ force: true });
  await expect(stage.getByRole('textbox')).toHaveCount(0);
  await expect(slideEditor(page)).toContainText("Bible words can't be changed here.");

  await app.quit();
  // Searched only after the app has quit, so that whatever it writes on closing is covered as
  // well.
  expect(await filesWithLicensedText(app)).toEqual([]);
});

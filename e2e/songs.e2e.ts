/*
 * Follows songs and slide decks from the editor into the library, the service and the projector.
 * Tests work through the interface and then check the result in up to three places: the editor's
 * previews, the timeline state read by `lyricsInService`, and the layer shown on a connected
 * screen. `addSong` has to come before `present`, which looks for the song's header in the
 * service. A relaunch replaces the page, so whatever was bound to the old one has to be taken from
 * `app.page` again.
 */
import type { Page } from '@playwright/test';
import { PROJECTOR } from './harness/displays';
import { expect, test } from './harness/test';
import {
  fillLibrary,
  libraryCard,
  notice,
  openTab,
  pressOnCard,
  songOf,
  storedSongs,
} from './support/browser';
import { button } from './support/button';
import { dragOnto } from './support/dragOnto';
import { pasteText } from './support/editor';
import { shownLayer } from './support/live';
import { skipSampleService } from './support/liveService';
import { connectScreen } from './support/screens';
import { chooseSettings, expectSoundScreen } from './support/settings';
import {
  lyricBox,
  lyricEditor,
  openNewSong,
  openSong,
  previewSlides,
  saveSong,
  sectionCards,
  slideEditor,
  typeOverOnSlide,
} from './support/songs';
import { chooseFromMenu, itemHeader, slideCard } from './support/timeline';

const DOWNLOAD = `Blessed Assurance

Verse 1
Blessed assurance, Jesus is mine!
O what a foretaste of glory divine!
Heir of salvation, purchase of God,
Born of His Spirit, washed in His blood.

Chorus
This is my story, this is my song,
Praising my Savior all the day long. (x2)

Fanny Crosby | Phoebe Knapp
CCLI Song # 22324
© Words: Public Domain
For use solely with the SongSelect® Terms of Use. All rights reserved. www.ccli.com
CCLI License # 555001`;

/** The lyric slides of the service, each as its lines. */
function lyricsInService(page: Page): Promise<string[]> {
  return page.evaluate(() => {
    const { timelineOrder, groups, slides } = __unifiedStore().timeline;
    // Walks group ids in timeline order, then their children. Ids that aren't groups and slides
    // without content yield an empty list, which `flatMap` drops, so the result holds lyric text
    // alone. A slide of two lines reads as "first / second".
    return timelineOrder
      .flatMap((id) => groups.get(id)?.childIds ?? [])
      .flatMap((id) => slides.get(id)?.content?.replaceAll('\n', ' / ') ?? []);
  });
}

async function addSong(page: Page, title: string): Promise<void> {
  // Comparing with the count from before lets the same song be added twice. A song without lyric
  // slides would never raise the count, and the poll would time out.
  const before = (await lyricsInService(page)).length;
  await openTab(page, 'Songs');
  await pressOnCard(page, title, 'Add');
  await expect.poll(async () => (await lyricsInService(page)).length).toBeGreaterThan(before);
}

async function present(page: Page, song: string, words: string): Promise<void> {
  const header = itemHeader(page, song);
  // The header is a toggle, so it is clicked only while collapsed; clicking an open one would fold
  // away the card that is needed next.
  if ((await header.getAttribute('aria-expanded')) === 'false') await header.click();
  await slideCard(page, words).click();
}

test.beforeEach(async ({ app }) => {
  // Comes before the launch so that it already holds at the first start. The tests compare whole
  // lists of lyrics, which slides from a sample would upset.
  skipSampleService(app);
  await app.launch();
});

test('a typed song lasts, and its hidden line and section never reach the projector', async ({ app }) => {
  let { page } = app;
  await openNewSong(page);
  await app.screenshot('songs-new');
  await page.keyboard.type('Amazing grace, how sweet the sound\nThat saved a wretch like me\nSing it church');
  await button(page, 'Section').click();
  await page.getByLabel('Section type').getByText('Verse', { exact: true }).click();

  for (const [section, words] of [
    ['Chorus', 'Praise God, praise God'],
    ['Bridge', 'Ten thousand years'],
  ] as const) {
    await button(page, 'Add section').click();
    // Typing goes to whatever has the focus, so the words would land in the previous section if
    // this didn't wait for the new box.
    await expect(sectionCards(page).last().getByRole('textbox')).toBeFocused();
    await page.keyboard.type(words);
    // A new section arrives as a verse, so its type button is found by that name and then changed.
    await sectionCards(page).last().getByRole('button', { name: /Verse/ }).click();
    await page.getByLabel('Section type').getByText(section, { exact: true }).click();
  }
  const grips = sectionCards(page).getByRole('button', { name: 'Move section' });
  // Index 2 is the bridge and index 1 the chorus, so the drag puts the bridge between verse and
  // chorus.
  await dragOnto(grips.nth(2), grips.nth(1));
  await expect(sectionCards(page)).toContainText(['Verse 1', 'Bridge', 'Chorus']);

  // After the drag, index 1 is the bridge. Hiding it is what lets the arrow key further down go
  // from the verse straight to the chorus.
  await sectionCards(page).nth(1).getByRole('button', { name: 'Hide section' }).click();
  await sectionCards(page).first().getByText('Sing it church').click();
  // The position is in pixels from the box's top left corner and has to fall on "Sing it church",
  // because the menu acts on the line under the pointer.
  await lyricBox(page).click({ button: 'right', position: { x: 40, y: 60 } });
  await page.getByRole('menuitem', { name: 'Hide this line' }).click();
  // Three sections less the hidden bridge leave two slides. The hidden line costs no slide, since
  // its verse has two other lines.
  await expect(previewSlides(page)).toHaveCount(2);
  await page.getByLabel('Song title').fill('Amazing Grace');
  await app.screenshot('songs-hidden');
  await saveSong(page);

  await app.relaunch();
  // The relaunched app has a new page; the one held until now belongs to the run that ended.
  page = app.page;
  const projector = await connectScreen(app, PROJECTOR);
  await addSong(page, 'Amazing Grace');
  await present(page, 'Amazing Grace', 'Amazing grace, how');
  await expect(shownLayer(projector)).toContainText('That saved a wretch like me');
  await expect(shownLayer(projector)).not.toContainText('Sing it');
  await page.keyboard.press('ArrowRight');
  await expect(shownLayer(projector)).toContainText('Praise God');

  await openSong(page, 'Amazing Grace');
  // Both kinds of hiding were saved with the song and can be undone after the restart.
  await expect(lyricEditor(page).getByText('1 section hidden')).toBeVisible();
  await expect(button(page, 'Show this line on screen')).toBeVisible();
  await button(page, 'Show all').click();
  await expect(previewSlides(page)).toHaveCount(3);
  // One undo takes back all that "Show all" revealed, the section and the line together.
  await page.keyboard.press('ControlOrMeta+z');
  await expect(previewSlides(page)).toHaveCount(2);
  // Nothing was saved since the song was reopened, so the service keeps its two slides throughout.
  expect(await lyricsInService(page)).toHaveLength(2);
});

test('a song that is corrected while it is sung is right on the projector, and grows in the service', async ({
  app,
}) => {
  const { page } = app;
  // Four lines that stay together on one slide, so the service should hold exactly two slides
  // before the new section arrives.
  const longSlide = ['I once was lost', 'But now am found', 'Was blind', 'But now I see'];
  await fillLibrary(page, [songOf('Amazing Grace', 'How sweet the sownd', longSlide.join('\n'))]);
  const projector = await connectScreen(app, PROJECTOR);
  await addSong(page, 'Amazing Grace');
  await present(page, 'Amazing Grace', 'How sweet');
  await expect(shownLayer(projector)).toContainText('How sweet the sownd');

  await openSong(page, 'Amazing Grace');
  await sectionCards(page).first().getByText('How sweet').click();
  await page.keyboard.press('End');
  // Three backspaces cut "sownd" to "so", and the next three keys make it "sound".
  for (const key of ['Backspace', 'Backspace', 'Backspace', 'u', 'n', 'd']) await page.keyboard.press(key);
  await button(page, 'Add section').click();
  await expect(sectionCards(page).last().getByRole('textbox')).toBeFocused();
  await page.keyboard.type('Through many dangers');
  await saveSong(page);

  // The slide isn't pressed again after the save: the words already on the screen have to change
  // by themselves.
  await expect(shownLayer(projector)).toContainText('How sweet the sound');
  await app.screenshot('songs-corrected-live');
  // From the first slide, one step reaches the old second slide and another the section just
  // added, so the saved song has grown in the service without being added anew.
  for (const words of ['I once was lost', 'Through many dangers']) {
    await page.keyboard.press('ArrowRight');
    await expect(shownLayer(projector)).toContainText(words);
  }

  // A single undo takes back the correction and the added slide together, leaving the two original
  // entries.
  await page.keyboard.press('ControlOrMeta+z');
  await expect.poll(() => lyricsInService(page)).toEqual(['How sweet the sownd', longSlide.join(' / ')]);
  // The slide on the screen has just left the service, yet the projector goes on showing it:
  // undoing an edit must not blank what is live.
  await expect(shownLayer(projector)).toContainText('Through many dangers');
});

test('a SongSelect paste fills in the details, and a second one warns of the duplicate', async ({ app }) => {
  const { page } = app;
  await openNewSong(page);
  // The repeated phrase has 15 characters, so the second line runs to 300. It has to wrap, because
  // a box that scrolled sideways would report a `scrollLeft` above 0.
  await page.keyboard.insertText(`Blessed assurance\n${'Jesus is mine, '.repeat(20)}`);
  await expect.poll(() => lyricBox(page).evaluate((box) => box.scrollLeft)).toBe(0);

  // Selects the trial text first, so that the download replaces it instead of following it.
  await page.keyboard.press('Control+a');
  await page.keyboard.insertText(DOWNLOAD);
  await page.getByLabel('Song title').click();
  await expect(notice(page, 'Song details filled in from SongSelect.')).toBeVisible();
  await expect(notice(page, 'Your CCLI license number')).toBeVisible();
  await saveSong(page);

  const [song] = await storedSongs(page);
  expect(song).toMatchObject({
    title: 'Blessed Assurance',
    artist: 'Fanny Crosby, Phoebe Knapp',
    ccli: '22324',
    copyright: '© Words: Public Domain',
  });
  // Each slide is reduced to its section and line count, which shows where the verse was split
  // without repeating the words.
  expect(song?.slides.map(({ section, lines }) => `${section} ${lines.length}`)).toEqual([
    'verse 2',
    'verse 2',
    'chorus 2',
  ]);

  // Each round pastes the same song and throws it away, so the library still holds one copy when
  // the second theme is tried.
  for (const theme of ['Dark', 'Light']) {
    await chooseSettings(page, theme);
    await openNewSong(page);
    await page.keyboard.insertText(DOWNLOAD);
    await button(page, /^Song details/).click();
    await expect(page.getByLabel('CCLI Song #')).toHaveValue('22324');
    await expect(page.getByText('You already have a song called "Blessed Assurance".')).toBeVisible();

    // Opens a section for editing first, so that the soundness check and the screenshot take in
    // the lyric box as well.
    await sectionCards(page).first().getByRole('button', { name: 'Edit lyrics' }).click();
    await expectSoundScreen(page, `lyric editor, ${theme}`);
    await app.screenshot(`songs-editor-${theme}`);
    await lyricEditor(page).getByRole('button', { name: 'Close' }).click();
    await page.getByRole('dialog', { name: 'Save changes to Blessed Assurance?' }).waitFor();
    // Saving here would store a second "Blessed Assurance" and change what the next round starts
    // from.
    await button(page, "Don't save").click();
    await expect(lyricEditor(page)).toHaveCount(0);
  }
});

test('the service takes the version that is used when added, and Original once that is deleted', async ({
  app,
}) => {
  const { page } = app;
  const versionButton = lyricEditor(page).getByRole('button', { name: /^Song version/ });
  // Expects the menu to be closed, since it begins by clicking the button that opens it. The exact
  // match keeps "Short" apart from "Delete Short".
  const chooseFromVersions = async (entry: string) => {
    await versionButton.click();
    await page.getByRole('menu', { name: 'Song versions' }).getByText(entry, { exact: true }).click();
  };

  await fillLibrary(page, [songOf('Doxology', 'Praise God from whom', 'Praise Him above')]);
  await openSong(page, 'Doxology');
  await chooseFromVersions('New version…');
  await page.getByRole('alertdialog').getByRole('textbox').fill('Short');
  await button(page, 'Create').click();
  await expect(versionButton).toHaveText('Short');

  // Leaves the short version with "Praise Him above" alone, which is how its slides are told from
  // those of Original later.
  await sectionCards(page).first().getByRole('button', { name: 'Delete section' }).click();
  await chooseFromVersions('Use when added');
  await versionButton.click();
  await app.screenshot('songs-versions');
  // Leaving a version with unsaved changes raises the question answered next; "Save" writes them
  // to Short, the version being left.
  await page.getByRole('menuitemradio', { name: /^Original/ }).click();
  await page
    .getByRole('dialog', { name: 'Save changes to Short?' })
    .getByRole('button', { name: 'Save', exact: true })
    .click();
  await expect(versionButton).toHaveText('Original');
  // Original still has both sections, so the deletion touched only the version in which it was
  // made.
  await expect(previewSlides(page)).toHaveCount(2);
  await lyricEditor(page).getByRole('button', { name: 'Close' }).click();

  await addSong(page, 'Doxology');
  await button(page, 'Use this version').click();
  // The editor was last on Original, but the service gets Short's single slide: the mark decides,
  // not the version last looked at.
  expect(await lyricsInService(page)).toEqual(['Praise Him above']);

  await openSong(page, 'Doxology');
  await chooseFromVersions('Short');
  await chooseFromVersions('Delete Short');
  await button(page, 'Delete').click();
  await expect(versionButton).toHaveText('Original');
  // Cancelling the editor doesn't bring the deleted version back, as the next adding shows.
  await lyricEditor(page).getByRole('button', { name: 'Cancel' }).click();

  await addSong(page, 'Doxology');
  // The first slide comes from the earlier adding and stays in the service, so it is skipped; the
  // two after it are Original's.
  expect((await lyricsInService(page)).slice(1)).toEqual(['Praise God from whom', 'Praise Him above']);
});

test('a deck is typed onto its design, and its library copy follows edits on the timeline', async ({
  app,
}) => {
  const { page } = app;
  const editor = slideEditor(page);
  const cards = editor.locator('[data-deck-card]');
  const stage = editor.locator('[data-tour="slideeditor.slide"]');

  const typeOver = (words: string, text: string) => typeOverOnSlide(page, words, text);

  await chooseSettings(page, 'Dark');
  // More than one "New slides" button may be on the tab, hence the first.
  await (await openTab(page, 'Slides')).getByRole('button', { name: 'New slides' }).first().click();
  await page.getByRole('menuitem', { name: 'Blank slide' }).click();
  await button(page, 'Slide 1').click();
  await expectSoundScreen(page, 'an empty slide');
  await app.screenshot('slides-empty');
  // Long enough that the title has to shrink. The notice must show for it and go once a short
  // title takes its place.
  const longTitle = 'The Lord is my shepherd, I shall not want; he makes me lie down in green pastures';
  await typeOver('Click to add title', longTitle);
  await page.keyboard.press('Escape');
  await expect(editor.getByText('Words were made smaller to fit.')).toBeVisible();
  // Text on the slide is found by the words it has now, so each replacement must name exactly what
  // was typed before.
  await typeOver(longTitle, 'The Good Shepherd');
  await typeOver('Click to add subtitle', 'John 10');
  await expect(editor.getByText('Words were made smaller to fit.')).toBeHidden();
  await button(page, 'Duplicate').click();
  // The copy becomes the current slide, so the next title changes slide 2 and leaves slide 1 as it
  // was.
  await expect(editor.getByText('Slide 2 of 2')).toBeVisible();
  await typeOver('The Good Shepherd', 'He knows your name');
  await page.keyboard.press('Escape');

  await editor.locator('[data-tour="slideeditor.layout"]').click();
  await app.screenshot('slides-layouts');
  await page
    .getByRole('dialog', { name: 'Layout for this slide' })
    .getByRole('button', { name: /^Body/ })
    .click();
  await typeOver('Click to add text', 'He calls his own sheep by name.');
  await page.keyboard.press('ControlOrMeta+b');
  // Pasted while bold is on, with both kinds of line break. `toHaveText` folds white space, so the
  // break inside the bold text reads as a space.
  await pasteText(page, '\nThere will be one flock,\r\nand one shepherd.');
  await expect(stage.locator('b').last()).toHaveText('There will be one flock, and one shepherd.');
  // The whole paste goes in one undo step, and the sentence typed before it stays.
  await page.keyboard.press('ControlOrMeta+z');
  await expect(stage.getByRole('textbox')).toHaveText('He calls his own sheep by name.');
  await button(page, 'Done').click();

  await button(page, 'Add slide').click();
  // Drags the second card onto the first, so the copy now leads. The third slide is still empty
  // and is known by its layout name, "Body".
  await dragOnto(cards.nth(1), cards.nth(0));
  await expect(cards).toContainText(['He knows your name', 'The Good Shepherd', 'Body']);
  await chooseFromMenu(cards.nth(1), 'Delete…');
  await button(page, 'Delete').click();
  await expect(cards).toHaveCount(2);

  await editor.getByLabel('Slides name').fill('Sunday sermon');
  await page.keyboard.press('Enter');
  // The undo skips the renaming and restores the deleted slide; the name "Sunday sermon" stays,
  // since the library card is found by it below.
  await page.keyboard.press('ControlOrMeta+z');
  await expect(cards).toContainText(['He knows your name', 'The Good Shepherd', 'Body']);
  // Hides the empty third slide, so the deck counts two slides once it is on the timeline.
  await chooseFromMenu(cards.nth(2), 'Hide slide');
  await expectSoundScreen(page, 'the slide grid');
  await app.screenshot('slides-grid');
  await page.keyboard.press('Escape');

  await chooseSettings(page, 'Light');
  await pressOnCard(page, 'Sunday sermon', 'Add');
  await present(page, 'Sunday sermon', 'He knows your name');
  await chooseFromMenu(slideCard(page, 'The Good Shepherd'), 'Edit');
  // The hidden slide is left out of the count here: three in the deck, two in the service.
  await expect(editor.getByText('Slide 2 of 2')).toBeVisible();
  await typeOver('John 10', 'Psalm 23');
  await app.screenshot('slides-typing-light');
  await button(page, 'Close slide editor').click();
  await expect(page.locator('[data-slide-card]').getByText('Psalm 23')).toBeVisible();

  await app.relaunch();
  await openTab(app.page, 'Slides');
  await chooseFromMenu(libraryCard(app.page, 'Sunday sermon'), 'Edit');
  // The regular expression needs body text and layout name on one card. "Psalm 23" was typed on
  // the timeline, so finding it here shows that the edit reached the library copy and outlasted
  // the restart.
  await expect(slideEditor(app.page).locator('[data-deck-card]')).toContainText([
    /He calls his own sheep.*Body/,
    'Psalm 23',
    'Hidden',
  ]);
  await expectSoundScreen(app.page, 'the slide grid, light');
  await app.screenshot('slides-grid-light');

  await button(app.page, /^Slide 3/).click();
  await typeOverOnSlide(app.page, 'Click to add text', 'There will be one flock');
  // Adds five lines below the typed one, six in all, which is more than the named screen can take.
  await pasteText(app.page, '\nand one shepherd'.repeat(5));
  await app.page.keyboard.press('Escape');
  await expect(slideEditor(app.page).getByText('Too long for the Online screen.')).toBeVisible();
});

test('a Korean and a Spanish song are saved, reopened and presented unchanged', async ({ app }) => {
  const { page } = app;
  const projector = await connectScreen(app, PROJECTOR);
  const songs = {
    '나 같은 죄인 살리신': ['나 같은 죄인 살리신\n주 은혜 놀라워', '큰 죄악에서 건지신\n주 은혜 고마워'],
    'Sublime gracia': [
      '¡Sublime gracia del Señor,\nque a un infeliz salvó!',
      'Su gracia me enseñó a temer;\nmis dudas ahuyentó.',
    ],
  };

  for (const [title, verses] of Object.entries(songs)) {
    await openNewSong(page);
    // Each verse gets a bare marker and a blank line before the next; the editor numbers them,
    // giving "Verse 1" and "Verse 2".
    await page.keyboard.insertText(verses.map((verse) => `[Verse]\n${verse}`).join('\n\n'));
    await page.getByLabel('Song title').fill(title);
    await saveSong(page);

    // Opens and saves again without a change, so the comparison below covers a round trip through
    // the editor and not just the first save.
    await openSong(page, title);
    await expect(sectionCards(page)).toContainText(['Verse 1', 'Verse 2']);
    await saveSong(page);
    const stored = (await storedSongs(page)).find((song) => song.title === title);
    expect(stored?.slides.map(({ lines }) => lines.join('\n'))).toEqual(verses);

    await addSong(page, title);
  }

  await present(page, '나 같은 죄인 살리신', '나 같은 죄인 살리신');
  // Flattening gives title, verse, verse for each song, six entries in all. They match the slides
  // in order because each song opens with a title slide.
  for (const words of Object.entries(songs).flat(2)) {
    for (const line of words.split('\n')) await expect(shownLayer(projector)).toContainText(line);
    await page.keyboard.press('ArrowRight');
  }
});

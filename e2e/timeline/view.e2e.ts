/*
 * Drives the timeline of a service with mouse, wheel and keyboard, and checks the order, the live
 * slide and the scroll position that result. The tests inside the layout loop run once for
 * Timeline and once for Grid; the later ones deal with scrolling, remote steps, the bin, video
 * loops and focus. Many start from launchEmpty, fill the service from the library, and compare it
 * whole with one string, in which " | " separates the items and square brackets hold the slides of
 * a group. The live slide is checked apart from that, because moving things about must not show
 * them.
 */
import type { Page } from '@playwright/test';
import { pairedClient } from '../control/linkPage';
import { expect, test } from '../harness/test';
import { libraryCards, pressOnCard, selectCards, songOf } from '../support/browser';
import { chooseSettings, expectSoundScreen } from '../support/settings';
import {
  chooseFromMenu,
  dragTo,
  dragToEnd,
  dropHint,
  expectLive,
  expectService,
  findInLibrary,
  itemHandle,
  itemHeader,
  launchEmpty,
  letGo,
  liveCard,
  moveOver,
  pickUp,
  selectItems,
  slideCard,
  timelinePanel,
  typeGroupName,
} from '../support/timeline';

const HYMN = songOf('Hymn', 'First verse', 'Last verse');

/**
 * Waits for the card of each verse before the next drag, so the verses end up in the order of the
 * arguments and no drop is aimed at a timeline that is still changing.
 */
async function addVerses(page: Page, ...references: string[]): Promise<void> {
  for (const reference of references) {
    await dragToEnd(await findInLibrary(page, 'Bible', reference));
    await expect(slideCard(page, reference)).toBeVisible();
  }
}

// The layout is part of the describe title, which keeps the test titles of the two passes apart;
// Playwright refuses duplicates. The same word picks the setting and names the screenshots.
for (const layout of ['Timeline', 'Grid']) {
  test.describe(`${layout} layout`, () => {
    const isGrid = layout === 'Grid';

    test('drops land where they are let go, each is one undo step, and the order is saved', async ({
      app,
      media,
    }) => {
      const page = await launchEmpty(app, [HYMN], [await media.picture('Dawn.jpg')]);
      await chooseSettings(page, layout);
      const item = (title: string) => itemHandle(page, title);
      // The expected service after each of the four drops, with the state before the first at
      // index 0. The undo loop reads the list backwards and the redo loop forwards, so a new drop
      // needs a new entry here.
      const steps = [
        '',
        'Hymn',
        'John 3:16 | Hymn',
        'John 3:16 | Dawn.jpg | Hymn',
        'Hymn | John 3:16 | Dawn.jpg',
      ] as const;

      await dragToEnd(await findInLibrary(page, 'Songs', 'Hymn'));
      await dragTo(await findInLibrary(page, 'Bible', 'John 3:16'), item('Hymn'), 'before');
      await dragTo(await findInLibrary(page, 'Media', 'Dawn.jpg'), item('John 3:16'), 'after');
      await expectService(page, steps[3]);
      // Moves an item that is already in the service: Hymn goes from the end (steps[3]) to the
      // front (steps[4]), which must also count as one undo step.
      await dragTo(item('Hymn'), item('John 3:16'), 'before');

      // Checks first and presses afterwards, so four presses walk back from steps[4] to the empty
      // service and a fifth comes when none of the drops is left. That extra press must leave
      // nothing of its own, as the first Redo below has to bring back Hymn.
      for (const step of steps.toReversed()) {
        await expectService(page, step);
        await page.keyboard.press('ControlOrMeta+z');
      }
      for (const step of steps.slice(1)) {
        await timelinePanel(page).getByRole('button', { name: 'Redo' }).click();
        await expectService(page, step);
      }
      await expect(liveCard(page)).toHaveCount(0);

      await app.relaunch();
      // Goes through app.page, since page was taken before the relaunch.
      await expectService(app.page, steps[4]);
    });

    test('a closed scripture group springs open for a verse, a song refuses it, and Escape cancels', async ({
      app,
    }) => {
      const page = await launchEmpty(app, [HYMN]);
      await chooseSettings(page, layout);
      await dragToEnd(await findInLibrary(page, 'Songs', 'Hymn'));
      await addVerses(page, 'John 1:1', 'John 1:3');
      await selectItems(page, 'John 1:1', 'John 1:3');
      await page.keyboard.press('ControlOrMeta+g');
      // In the Timeline layout the new group is expected to be closed already; in the grid its
      // slides have to be hidden first. Both ways the next check finds no card of John 1:1, so the
      // drag below really meets a closed group.
      if (isGrid) await page.getByRole('button', { name: 'Hide the slides of John' }).click();
      await expect(slideCard(page, 'John 1:1')).toHaveCount(0);

      const verse = await findInLibrary(page, 'Bible', 'John 1:2');
      await pickUp(verse);
      // Resting on the header is what opens the group. The card of John 1:3 can be reached
      // afterwards only because of that, and letting go over it puts John 1:2 in front of it.
      await moveOver(itemHeader(page, 'John 1:1-3'));
      await expect(dropHint(page)).toHaveText('Add to John 1:1-3');
      await moveOver(slideCard(page, 'John 1:3'));
      await app.screenshot(`timeline-drag-${layout}`);
      await letGo(page);
      const service = 'Hymn | John 1:1-3[John 1:1, John 1:2, John 1:3]';
      await expectService(page, service);

      await pickUp(verse);
      await moveOver(itemHeader(page, 'Hymn'));
      // The refusal shows while the drag is still held, and the message after letting go. That the
      // service stayed as it was is checked further down, together with the cancelled drag.
      await expect(dropHint(page)).toHaveAttribute('data-drop-verdict', 'refused');
      await letGo(page);
      await expect(page.getByText('A song can’t take other slides')).toBeVisible();

      // Letting go over the same card after Escape is no click.
      await pickUp(slideCard(page, 'John 1:3'));
      await moveOver(slideCard(page, 'John 1:1'));
      await page.keyboard.press('Escape');
      await moveOver(slideCard(page, 'John 1:3'));
      await letGo(page);
      await expectService(page, service);
      // A click on a slide card makes it live, so an empty count shows that the release after
      // Escape was not taken for one.
      await expect(liveCard(page)).toHaveCount(0);

      // Without a side given, the last slide dropped on the first takes its place: 1:1, 1:2, 1:3
      // becomes 1:3, 1:1, 1:2.
      await dragTo(slideCard(page, 'John 1:3'), slideCard(page, 'John 1:1'));
      await expectService(page, 'Hymn | John 1:1-3[John 1:3, John 1:1, John 1:2]');
    });

    test('a selection is grouped, renamed, duplicated and ungrouped, and a removal is undone', async ({
      app,
    }) => {
      const page = await launchEmpty(app, []);
      await chooseSettings(page, layout);
      await addVerses(page, 'Mark 1:1', 'Mark 1:2', 'Mark 1:3');
      const verses = 'Mark 1:1, Mark 1:2, Mark 1:3';
      // Replaces only the commas and keeps the space after each, which gives "Mark 1:1 | Mark 1:2
      // | Mark 1:3", the same verses as separate items.
      const loose = verses.replaceAll(',', ' |');

      await selectItems(page, 'Mark 1:1');
      // Shift extends the selection from Mark 1:1 to Mark 1:3. Mark 1:2 was never clicked itself,
      // and opening the menu on it must act on all three.
      await itemHandle(page, 'Mark 1:3').click({ modifiers: ['Shift'] });
      await chooseFromMenu(itemHandle(page, 'Mark 1:2'), 'Group');
      await page.getByRole('button', { name: 'Rename' }).click();
      await typeGroupName(page, 'Reading');
      await chooseFromMenu(itemHeader(page, 'Reading'), 'Duplicate');
      // The duplicate is found by the word Copy in its header, which tells it from Reading until
      // it gets a name of its own.
      await chooseFromMenu(itemHeader(page, 'Copy'), 'Rename');
      await typeGroupName(page, 'Again');
      await expectService(page, `Reading[${verses}] | Again[${verses}]`);

      await chooseFromMenu(itemHeader(page, 'Again'), 'Ungroup');
      await expectService(page, `Reading[${verses}] | ${loose}`);

      await pickUp(itemHeader(page, 'Reading'));
      await moveOver(page.locator('[data-delete-zone]'));
      await expect(dropHint(page)).toHaveText('Remove from the service');
      await letGo(page);
      await expectService(page, loose);
      // The undo has to return the whole group with its slides, and to its old place before the
      // loose verses.
      await page.getByRole('button', { name: 'Undo', exact: true }).click();
      await expectService(page, `Reading[${verses}] | ${loose}`);

      // In the grid the group's own card of this name comes first.
      const cards = timelinePanel(page)
        .locator('[data-slide-card]')
        .getByRole('button', { name: 'Mark 1:1' });
      // Two cards carry this name when the group shows its slides, and last() picks the loose one
      // in either layout. Dropped on the header it joins the end of the group, which may hold the
      // same verse twice.
      await dragTo(cards.last(), itemHeader(page, 'Reading'));
      await expectService(page, `Reading[${verses}, Mark 1:1] | Mark 1:2 | Mark 1:3`);
    });

    test('a loop advances and wraps, and pauses when the operator navigates', async ({ app, page }) => {
      // Works on the service that the page fixture opens with instead of an empty one, hence names
      // such as Welcome and Psalm 121 that are not added here.
      await chooseSettings(page, layout, isGrid ? 'Light' : 'Dark');
      await itemHeader(page, 'Welcome').click();
      await page.getByRole('button', { name: 'Loop' }).click();
      await page.locator('[data-tour="timeline.loop-duration"]').click();
      await page.getByRole('menuitemradio', { name: '2 seconds', exact: true }).click();
      // Seeing Welcome a second time is what proves the wrap from the last slide of the loop to
      // its first.
      for (const name of ['Welcome', 'Be still', 'Welcome']) await expectLive(page, name);

      await slideCard(page, 'Psalm 121').click();
      await expect(timelinePanel(page).getByText('Paused')).toBeVisible();
      await expectSoundScreen(page, layout);
      await app.screenshot(`timeline-${layout}`);
      await expectLive(page, /Psalm 121/);

      // Resume has to lead from Psalm 121, where the operator went, back into the loop.
      await page.getByRole('button', { name: 'Resume' }).click();
      await expectLive(page, 'Be still');
      // Ends the loop before the End key is tried, so that no timed step can replace the live
      // slide during the check.
      await page.getByRole('button', { name: 'End loop' }).click();

      await page.keyboard.press('End');
      await expectLive(page, 'Go in peace');
      await expect(liveCard(page)).toBeInViewport({ ratio: 1 });
    });
  });
}

test('what is added out of sight comes into view, unless the service is being presented', async ({
  page,
}) => {
  // A small window, so that a card added at the end of the service starts out of sight.
  await page.setViewportSize({ width: 1024, height: 640 });
  await findInLibrary(page, 'Bible', 'John 3:16');
  await pressOnCard(page, 'John 3:16', 'Add');
  await expect(slideCard(page, 'John 3:16')).toBeInViewport({ ratio: 1 });

  // Takes the focus away from the library, so that Home acts on the service and shows its first
  // slide.
  await page.getByRole('heading', { name: 'Preview' }).click();
  await page.keyboard.press('Home');
  await expect(liveCard(page)).toBeInViewport({ ratio: 1 });
  await pressOnCard(page, 'John 3:16', 'Add');
  // Waits until the second verse has arrived. Without this, the check that the view stayed at the
  // live card could pass before anything was added.
  await expect(timelinePanel(page).getByText('16 slides')).toBeVisible();
  await expect(liveCard(page)).toBeInViewport({ ratio: 1 });
});

test('a second hand at a controller takes neither the view nor the marks, the menu or the name from the operator', async ({
  app,
}) => {
  const verses = Array.from({ length: 12 }, (_, index) => `Verse ${index + 1}`);
  const page = await launchEmpty(app, [songOf('Long', ...verses), HYMN]);
  const { client } = await pairedClient(page);
  // Steps through the paired client, so the page's own pointer, focus and menu are left untouched.
  // The store is read once and without polling: the step must have taken effect when run resolves.
  const stepTo = async (verse: string) => {
    await client.run({ kind: 'navigate', direction: 'next' });
    expect(await page.evaluate(() => __unifiedStore().live.current?.content)).toBe(verse);
  };
  const scroller = page.locator('[data-timeline-scroller]');

  await findInLibrary(page, 'Songs', 'Long');
  for (const title of ['Hymn', 'Long']) await pressOnCard(page, title, 'Add');
  await addVerses(page, 'John 3:16', 'John 3:17');
  await itemHeader(page, 'Long').click();
  // Anchored, because plain "Verse 1" would also fit Verse 10, 11 and 12.
  await slideCard(page, /^Verse 1$/).click();

  // While the slide before is in sight, the view goes along, but not under a pointer on its way to a card.
  await page.getByRole('heading', { name: 'Preview' }).hover();
  // Six steps, Verse 2 to Verse 7, each starting from a live card that is in sight, so the view
  // should have followed to the last.
  for (const verse of verses.slice(1, 7)) await stepTo(verse);
  await expect(liveCard(page)).toBeInViewport({ ratio: 1 });

  await scroller.hover();
  // Scrolls to the far end, away from the live card. The steps from here on must not pull the view
  // back.
  await page.mouse.wheel(0, 10_000);
  await expect(slideCard(page, 'John 3:17')).toBeInViewport({ ratio: 1 });
  await selectItems(page, 'John 3:16', 'John 3:17');
  await stepTo('Verse 8');
  await itemHandle(page, 'John 3:16').click({ button: 'right' });
  await stepTo('Verse 9');
  // One step came while the verses were selected and another while the menu was open. Grouping
  // both verses works only if the selection and the menu outlived them.
  await page.getByRole('menu').getByText('Group', { exact: true }).click();
  await expectService(page, 'Hymn | Long | John 3:16-17[John 3:16, John 3:17]');

  await page.getByRole('button', { name: 'Rename' }).click();
  // The name is typed in two halves with a step between them, and confirmed after a scroll and one
  // more. If any of these took the focus or closed the field, "The Gospel" would not come out
  // whole.
  await page.keyboard.type('The');
  await stepTo('Verse 10');
  await page.keyboard.type(' Gospel');
  await scroller.hover();
  await page.mouse.wheel(0, -10_000);
  await stepTo('Verse 11');
  await page.keyboard.press('Enter');
  await expectService(page, 'Hymn | Long | The Gospel[John 3:16, John 3:17]');
  await stepTo('Verse 12');

  // A song that opens before the view pushes nothing aside.
  await page.mouse.wheel(0, 10_000);
  const name = itemHeader(page, 'The Gospel');
  await expect(name).toBeInViewport({ ratio: 1 });
  const offset = () => scroller.evaluate((element) => element.scrollLeft);
  // Notes where the header stands on the screen and how far the strip is scrolled, before a song
  // to its left opens.
  const [place, before] = [await name.boundingBox(), await offset()];
  await client.run({ kind: 'goToItem', number: 1, present: true });
  // The growing offset shows that the song has opened and the strip has made up for its width.
  // Only then does an unchanged position of the header mean anything.
  await expect.poll(offset).toBeGreaterThan(before);
  expect(await name.boundingBox()).toEqual(place);
});

test('an unsteady click shows its slide, and a verse is dropped beside a song that can’t take it', async ({
  app,
}) => {
  const page = await launchEmpty(app, [HYMN]);
  await findInLibrary(page, 'Songs', 'Hymn');
  for (let copy = 0; copy < 6; copy++) await pressOnCard(page, 'Hymn', 'Add');
  await itemHeader(page, 'Hymn').click();

  const card = slideCard(page, 'Last verse');
  await card.hover();
  const { x = 0, y = 0 } = (await card.boundingBox()) ?? {};
  await page.mouse.move(x + 40, y + 40);
  await page.mouse.down();
  // Press and release lie 10 pixels apart. So short a slip has to count as a click and show the
  // slide, whereas the real drag below, cancelled with Escape, must not.
  await page.mouse.move(x + 50, y + 40);
  await letGo(page);
  await expectLive(page, 'Last verse');
  await pickUp(slideCard(page, 'First verse'));
  await page.keyboard.press('Escape');
  await letGo(page);
  await expectLive(page, 'Last verse');

  const verse = await findInLibrary(page, 'Bible', 'John 3:16');
  await pickUp(verse);
  await moveOver(card);
  await expect(dropHint(page)).toHaveText('After Hymn');
  // Scrolls with the drag still held, until the card is out of full view, and back again. The
  // pointer is then moved over the card anew, and the drop must still count.
  await page.mouse.wheel(0, 10_000);
  await expect(card).not.toBeInViewport({ ratio: 1 });
  await page.mouse.wheel(0, -10_000);
  await moveOver(card);
  await letGo(page);
  // Six songs were added and the verse lands after the first: one Hymn, the verse, then five more.
  await expectService(page, `Hymn | John 3:16${' | Hymn'.repeat(5)}`);
});

test('in the grid, a song on its way to the front passes by the bin', async ({ app }) => {
  const page = await launchEmpty(app, [HYMN, songOf('Sending', 'Go in peace')]);
  await chooseSettings(page, 'Grid');
  await findInLibrary(page, 'Songs', 'Hymn');
  for (const title of [...Array(8).fill('Hymn'), 'Sending']) await pressOnCard(page, title, 'Add');
  await itemHeader(page, 'Sending').scrollIntoViewIfNeeded();

  const song = itemHeader(page, 'Sending');
  await pickUp(song);
  const bin = await page.locator('[data-delete-zone]').boundingBox();
  // Crosses to the bin's place in four quick moves and lets go at once. The song must survive
  // this, as it is picked up again below; only the second, deliberate drop on the bin removes it.
  await page.mouse.move((bin?.x ?? 0) + 20, (bin?.y ?? 0) + 20, { steps: 4 });
  await letGo(page);
  await song.scrollIntoViewIfNeeded();

  await pickUp(song);
  await moveOver(page.locator('[data-delete-zone]'));
  await expect(dropHint(page)).toHaveText('Remove from the service');
  await app.screenshot('timeline-bin-grid');
  await letGo(page);
  await expectService(page, Array(8).fill('Hymn').join(' | '));
});

test('the wheel and a drag at the edge scroll the strip, and a preset change restyles a song', async ({
  app,
  page,
}) => {
  await page.getByRole('button', { name: 'Collapse panel' }).click();
  // The later group first: a click on a header that is sliding aside is retried with the strip scrolled.
  await itemHeader(page, 'Welcome').click();
  await itemHeader(page, 'Start here').click();
  await expect(slideCard(page, 'Go in peace')).toHaveCount(0);
  // Repeats hover, wheel and check together until the strip is at its start. The short inner
  // timeouts end a failed attempt early, so that there is time for another.
  await expect(async () => {
    await timelinePanel(page).locator('[data-slide-card]').first().hover({ timeout: 2000 });
    await page.mouse.wheel(0, -5_000);
    await expect(itemHeader(page, 'Start here')).toBeInViewport({ ratio: 1, timeout: 2000 });
  }).toPass();

  const strip = await timelinePanel(page).boundingBox();
  await pickUp(itemHeader(page, 'Start here'));
  // The pointer stops 4 pixels inside the right edge and is not moved again, so the hint can reach
  // the last item only if the strip goes on scrolling by itself. The x has no left offset added
  // and so counts on a strip that begins at the window's left edge.
  await page.mouse.move((strip?.width ?? 0) - 4, (strip?.y ?? 0) + 120, { steps: 4 });
  await expect(dropHint(page)).toHaveText('After Go in peace');
  await page.keyboard.press('Escape');
  await letGo(page);

  await chooseFromMenu(itemHeader(page, 'Amazing Grace'), 'Change preset…');
  const cover = page
    .locator('[data-group-header]', { hasText: 'Amazing Grace' })
    .locator('[data-preset-view]');
  // The markup of the song's preview stands for its look. The second preset in the list must
  // differ from the one in use, or the poll below would never see a change.
  const before = await cover.innerHTML();
  await app.screenshot('timeline-preset-picker');
  await page
    .getByRole('dialog', { name: 'Preset picker' })
    .locator('[data-tour="picker.all"] button')
    .nth(1)
    .click();
  await expect.poll(() => cover.innerHTML()).not.toBe(before);

  await expect(page.getByRole('dialog')).toHaveCount(0);
  await itemHeader(page, 'Amazing Grace').hover();
  await page.mouse.wheel(0, -5_000);
  await expect(itemHeader(page, 'Start here')).toBeInViewport({ ratio: 1 });
});

test('a loop waits for a video to end, and a video set to play once still is after a restart', async ({
  app,
  media,
}) => {
  const files = [await media.video('Clip.mp4', { seconds: 4 }), await media.picture('Dawn.jpg')];
  const page = await launchEmpty(app, [], files);
  for (const title of ['Clip.mp4', 'Dawn.jpg']) await dragToEnd(await findInLibrary(page, 'Media', title));
  await selectItems(page, 'Clip.mp4', 'Dawn.jpg');
  await page.keyboard.press('ControlOrMeta+g');
  await itemHeader(page, 'Media Items').click();

  await page.getByRole('button', { name: 'Loop', exact: true }).click();
  // The notice shows while the loop waits for the clip; Dawn.jpg may go live only after it.
  await expect(timelinePanel(page).getByText('Playing video...')).toBeVisible();
  await expectLive(page, 'Dawn.jpg');
  await page.getByRole('button', { name: 'End loop' }).click();

  await expect(timelinePanel(page).getByRole('img', { name: 'Loops' })).toBeVisible();
  // The entry works as a switch: the video loops at first, as the mark shows, and choosing it
  // turns that off.
  await chooseFromMenu(slideCard(page, 'Clip.mp4'), 'Loop video');
  await app.relaunch();
  // Waits for the card first, because a count of zero marks would also hold on a page that has not
  // loaded its service yet.
  await expect(slideCard(app.page, 'Clip.mp4')).toBeVisible();
  await expect(timelinePanel(app.page).getByRole('img', { name: 'Loops' })).toHaveCount(0);
});

test('the Delete key of the library leaves the selection of the service alone', async ({ app }) => {
  const page = await launchEmpty(app, [HYMN]);
  await addVerses(page, 'John 3:16');
  await selectItems(page, 'John 3:16');
  await findInLibrary(page, 'Songs', 'Hymn');
  // Now the verse is selected in the service and the song in the library. Delete must follow the
  // later one: the library result goes and the verse stays.
  await selectCards(page, 'Hymn');

  await page.keyboard.press('Delete');
  await expect(libraryCards(page)).toHaveCount(0);
  await expectService(page, 'John 3:16');
});

test('a group that is opened at the edge of the strip brings its first slide into sight', async ({ app }) => {
  const page = await launchEmpty(app, [HYMN, songOf('Sending', 'Go in peace')]);
  await findInLibrary(page, 'Songs', 'Hymn');
  // Nine songs ahead of it push Sending to the edge, where its slide would open out of sight.
  for (const title of [...Array(9).fill('Hymn'), 'Sending']) await pressOnCard(page, title, 'Add');

  await itemHeader(page, 'Sending').click();
  // Lets a hundredth of the card be cut off, where other checks want all of it.
  await expect(slideCard(page, 'Sending')).toBeInViewport({ ratio: 0.99 });
  await expect(liveCard(page)).toHaveCount(0);
});

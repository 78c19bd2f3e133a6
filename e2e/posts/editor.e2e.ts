/*
 * Drives the post editor as a person would and compares the outcome with the post stored in the
 * cloud. Before a test the sample week is added and the sign-in done, and each test then opens the
 * first post, whose known words show that the editor is ready. The tests cover changing words and
 * picture, a conflict with another computer, and input that has to be refused. Saving goes through
 * a loop that presses the button again until the wanted outcome is seen.
 */
import { SUNDAY_POST_CAPTION_MAX } from '@cloud/sundayPosts';
import type { Page } from '@playwright/test';
import { zonedParts } from '@shared/utils/zonedTime';
import sharp from 'sharp';
import { expect, test } from '../harness/test';
import { signInQuickly } from '../support/account';
import { openPosts } from '../support/posts';

const CHURCH = 'grace-chapel';
const TIME_ZONE = 'America/Chicago';

// Triples the time limit of the tests here; a single save may wait 30 seconds for its outcome.
test.slow();

const editorOf = (page: Page) => page.getByRole('region', { name: 'Edit post' });
const wordsOn = (page: Page) => page.locator('[data-node-id$="-words"]');
const pictureOf = (page: Page) => page.locator('[data-tour="sundayposts.edit-picture"]');

async function openFirstPost(page: Page): Promise<void> {
  await openPosts(page);
  await page.locator('[data-tour="sundayposts.card-open"]').first().click();
  await expect(wordsOn(page)).toContainText('Hope is not a wish');
}

/**
 * Selects all the words before typing, so they are replaced and not added to. The last Escape
 * belongs to the text, and the editor stays open after it.
 */
async function rewordPicture(page: Page, words: string): Promise<void> {
  await wordsOn(page).click();
  await page.keyboard.press('ControlOrMeta+a');
  await page.keyboard.type(words);
  await page.keyboard.press('Escape');
}

async function dragWords(page: Page, x: number, y: number): Promise<void> {
  // Without a box on the screen everything falls back to 0, and the drag would start in the
  // window's corner.
  const { x: left = 0, y: top = 0, width = 0, height = 0 } = (await wordsOn(page).boundingBox()) ?? {};
  const middle = { x: left + width / 2, y: top + height / 2 };
  await page.mouse.move(middle.x, middle.y);
  await page.mouse.down();
  // Five moves in place of one jump, so the page sees the pointer travel between press and
  // release.
  await page.mouse.move(middle.x + x, middle.y + y, { steps: 5 });
  await page.mouse.up();
}

/** Pictures are drawn below everything else, so on a busy computer one comes late, and the first may fail. */
async function saveUntil(page: Page, outcome: () => Promise<void>): Promise<void> {
  // Tries the click and the outcome together until both are through. The outcome's own timeout
  // sets how long one round waits before Save is pressed again.
  await expect(async () => {
    // It may have been saved since the last look.
    const save = editorOf(page).getByRole('button', { name: 'Save', exact: true });
    // A button that is gone or disabled must not end the round, since the outcome may already be
    // reached.
    await save.click({ timeout: 1000 }).catch(() => undefined);
    await outcome();
  }).toPass();
}

/** How far two pictures are apart on average, where black and white are 255 apart. */
async function distance(one: Uint8Array, other: Uint8Array): Promise<number> {
  // Both pictures are brought to the same size without alpha, which gives 108 × 135 × 3 = 43,740
  // values each, so equal indexes mean the same spot and colour.
  const read = (picture: Uint8Array) =>
    sharp(picture).resize(108, 135, { fit: 'fill' }).removeAlpha().raw().toBuffer();
  const [a, b] = [await read(one), await read(other)];
  // Two equal pictures give 0, and a black one against a white one gives 255.
  return a.reduce((sum, value, index) => sum + Math.abs(value - (b[index] ?? 0)), 0) / a.length;
}

const asDay = ({ year, month, day }: { year: number; month: number; day: number }) =>
  [year, month, day].map((part) => String(part).padStart(2, '0')).join('-');

/** The next night on which the clocks go forward: from then on, noon in Greenwich is an hour later in the day. */
function nextShortNight(): string {
  // setUTCHours returns the time in milliseconds, so whole days can be added to it below.
  const noon = new Date().setUTCHours(12, 0, 0, 0);
  // The date of the change moves by up to 371 days from one year to the next, so 380 days hold one
  // even when today is such a day.
  const mornings = Array.from({ length: 380 }, (_, day) => zonedParts(noon + day * 86_400_000, TIME_ZONE));
  // In Chicago noon in Greenwich is 6 o'clock in winter and 7 in summer. The step from 6 to 7 is
  // the day wanted; the one from 7 to 6 in autumn is passed over. The first day is compared with
  // itself and never matches.
  const change = mornings.find(({ hour }, index) => hour > (mornings[index - 1]?.hour ?? hour));
  if (!change) throw new Error('The clocks do not change');
  return asDay(change);
}

test.beforeEach(async ({ app, cloud }) => {
  cloud.services.posts.addSampleWeek(CHURCH, 'Grace Chapel', TIME_ZONE);
  await signInQuickly(app, cloud);
});

test('a post gets other words, in another place and on another picture, and is stored as it was seen', async ({
  app,
  cloud,
}) => {
  const { page } = app;
  await openFirstPost(page);
  const editor = editorOf(page);
  // Read while the editor is open, as the stored post is looked up by it after the editor has
  // closed.
  const postId = await editor.locator('[aria-current]').getAttribute('data-post-list-id');
  await rewordPicture(page, 'Hope holds on to you.');
  await expect(wordsOn(page)).toContainText('on to you.');

  const resting = await wordsOn(page).boundingBox();
  await dragWords(page, 0, -90);
  // The words were dragged up by 90 pixels; more than 50 is enough to pass.
  expect((await wordsOn(page).boundingBox())?.y).toBeLessThan((resting?.y ?? 0) - 50);
  await editor.getByRole('button', { name: 'Undo' }).click();
  await expect.poll(() => wordsOn(page).boundingBox()).toEqual(resting);
  // Puts the words back where they were dragged, so the moved place is what gets saved.
  await editor.getByRole('button', { name: 'Redo' }).click();

  const photo = page.locator('[data-node-id$="-background"] img');
  const firstPhoto = await photo.getAttribute('src');
  await editor.locator('[data-tour="sundayposts.section-style"]').click();
  await editor.getByRole('button', { name: 'Another picture' }).click();
  // The old picture fades out once the new one is there.
  const photos = () => photo.evaluateAll((pictures) => pictures.map((each) => each.getAttribute('src')));
  // The list must hold exactly one picture, so this fails while the old one is still fading beside
  // the new one.
  await expect.poll(photos).toEqual([expect.not.stringContaining(firstPhoto ?? '')]);
  // The toolbar lies over the picture and would otherwise be part of the screenshot that is
  // compared.
  await expect(pictureOf(page).getByRole('toolbar')).toBeHidden();
  await app.screenshot('post-editor');

  const seen = await pictureOf(page).screenshot();
  await saveUntil(page, () => expect(editor).toBeHidden({ timeout: 30_000 }));

  const stored = cloud.services.posts.churchOf(CHURCH).book.find(postId ?? '');
  expect(stored).toMatchObject({ pictureText: 'Hope holds on to you.', status: 'draft' });
  // The screenshot and the stored file come from different renderings, so they are held to a small
  // average difference and not to equal bytes.
  expect(await distance(seen, stored.picture?.bytes ?? new Uint8Array())).toBeLessThan(6);
});

test('leaving unsaved changes asks first, and a post changed on another computer is not overwritten unasked', async ({
  app,
  cloud,
}) => {
  const { page } = app;
  await openFirstPost(page);
  const editor = editorOf(page);
  const postId = (await editor.locator('[aria-current]').getAttribute('data-post-list-id')) ?? '';
  await rewordPicture(page, 'Hope stays.');

  await page.keyboard.press('Escape');
  // The question may come as either kind of dialog, so both are looked for.
  const question = page
    .getByRole('alertdialog')
    .or(page.getByRole('dialog', { name: /Leave without saving/ }));
  await question.getByRole('button', { name: 'Stay' }).click();

  const { book } = cloud.services.posts.churchOf(CHURCH);
  const { rev, picture } = book.find(postId);
  // Changes the post behind the open editor's back, so the revision it was opened with is out of
  // date.
  book.change(postId, { baseRev: rev, caption: 'From the other computer' });
  await saveUntil(page, () =>
    expect(editor.getByRole('alert')).toContainText('changed on another computer', { timeout: 30_000 }),
  );
  // The refused save has left the stored picture as it was.
  expect(book.find(postId).picture).toEqual(picture);
  await expect(editor.getByRole('button', { name: /From the other computer/ }).last()).toBeVisible();

  // Now that the conflict has been shown, saving again goes through. The result keeps the new
  // words from here and the caption from there.
  await saveUntil(page, () => expect(editor).toBeHidden({ timeout: 30_000 }));
  expect(book.find(postId)).toMatchObject({ pictureText: 'Hope stays.', caption: 'From the other computer' });
});

test('a caption one character too long is not saved, nor a time that is too soon or that the clocks skip', async ({
  app,
}) => {
  const { page } = app;
  await openFirstPost(page);
  const editor = editorOf(page);
  const save = editor.getByRole('button', { name: 'Save', exact: true });
  // The arrow keys lead from post to post, but not out of a menu.
  await editor.locator('[data-tour="sundayposts.edit-more-menu"]').click();
  await page.keyboard.press('ArrowRight');
  await page.keyboard.press('Escape');
  await expect(wordsOn(page)).toContainText('Hope is not a wish');
  await editor.locator('[data-tour="sundayposts.edit-caption"] button').click();
  const caption = editor.locator('[data-tour="sundayposts.edit-caption"] textarea');
  await caption.fill('a'.repeat(SUNDAY_POST_CAPTION_MAX + 1));
  await expect(editor.getByRole('alert')).toContainText('Over by 1 character.');
  await expect(save).toBeDisabled();
  // One character less is exactly the longest caption allowed, so the limit itself still passes.
  await caption.press('Backspace');
  await expect(save).toBeEnabled();

  await editor.getByRole('button', { name: /Change when it posts/ }).click();
  const time = page.getByLabel('Time', { exact: true });
  const refusal = page.locator('form').getByRole('alert');
  // Four minutes ahead is under the limit of five, and dropping the seconds only brings it nearer:
  // 10:00:30 gives 10:04. Day and time come from the same parts, so they agree around midnight
  // too.
  const soon = zonedParts(Date.now() + 4 * 60_000, TIME_ZONE);
  await page.getByLabel('Day', { exact: true }).fill(asDay(soon));
  await time.fill([soon.hour, soon.minute].map((part) => String(part).padStart(2, '0')).join(':'));
  await time.press('Enter');
  await expect(refusal).toContainText('at least 5 minutes from now');

  await page.getByLabel('Day', { exact: true }).fill(nextShortNight());
  // That night the clocks go from 02:00 straight to 03:00, so 02:30 does not exist.
  await time.fill('02:30');
  await time.press('Enter');
  await expect(refusal).toContainText('The clocks go forward then');
  // Escape in the time field must not close the editor around it.
  await time.press('Escape');
  await expect(editor).toBeVisible();
});

/*
 * Checks the list that ticks off a service while it is presented, and the ledger file that keeps
 * the ticks. Tests put a small service into the program, act on the rows or present slides, and
 * read the state from the names and ticks of the checkboxes. Restarts, a kill and a spoilt file
 * then show what the ledger keeps and what it gives up.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from '@playwright/test';
import Database from 'better-sqlite3';
import { expect, test } from '../harness/test';
import { dragOnto } from '../support/dragOnto';
import { whenServiceLoaded } from '../support/live';
import { lyricSlide, setService, skipSampleService } from '../support/liveService';
import { serviceTitles } from '../support/workspace';

/**
 * Each line becomes one slide of the same song, so the song counts as partly sung after one press
 * of the space bar and as sung after four.
 */
const VERSES = ['Amazing grace', 'Was blind but now', 'Through many dangers', 'The Lord has promised'];
const WELCOME = {
  id: 'welcome',
  kind: 'slide',
  presetId: 'SLIDE',
  layout: 'body',
  title: 'Welcome',
} as const;
const PSALM = {
  id: 'psalm',
  kind: 'verse',
  presetId: 'SCRIPTURE',
  layout: 'passage',
  ref: 'Psalm 23:1',
  text: 'The Lord is my shepherd',
} as const;

// Without the sample service the list holds just the items that a test puts there.
test.beforeEach(({ app }) => skipSampleService(app));

const rows = (page: Page) => page.getByRole('list', { name: 'Checklist' });
/**
 * The title is matched as a part of the name, because the name also tells the status and changes
 * with it.
 */
const tickOf = (page: Page, title: string) => rows(page).getByRole('checkbox', { name: title });

/** The song, then a slide and a psalm. The save makes sure that a restart finds them. */
async function openSunday(page: Page) {
  await whenServiceLoaded(page);
  await setService(
    page,
    VERSES.map((words) => lyricSlide(words, 'SONG')),
    [WELCOME, PSALM],
  );
  await page.evaluate(() => __unifiedStore().timeline.saveTempSlides());
}

test('a song is ticked slide by slide as the operator presents it, and still after a restart', async ({
  app,
  page,
}) => {
  await openSunday(page);
  const song = tickOf(page, 'Amazing Grace');
  await expect(song).toHaveAccessibleName('Change status of Amazing Grace');

  await page.keyboard.press('Space');
  await expect(song).toHaveAccessibleName('Change status of Amazing Grace (now Partly sung)');

  // The first slide is up already, so three more presses reach the fourth and last.
  for (const _ of VERSES.slice(1)) await page.keyboard.press('Space');
  await expect(song).toHaveAccessibleName('Change status of Amazing Grace (now Sung ✓)');
  await rows(page).getByRole('button', { name: 'Show Psalm 23:1' }).click();
  await expect(tickOf(page, 'Psalm 23:1')).toBeChecked();
  // Showing the psalm has ticked it. The click takes that tick away, and the restart must keep
  // this choice as well as the song's tick.
  await tickOf(page, 'Psalm 23:1').click();

  const again = await app.relaunch();
  await expect(tickOf(again, 'Amazing Grace')).toBeChecked();
  await expect(tickOf(again, 'Psalm 23:1')).not.toBeChecked();

  await again.getByRole('button', { name: 'Start the checklist again' }).click();
  await expect(tickOf(again, 'Amazing Grace')).not.toBeChecked();
  await again.getByRole('button', { name: 'Undo', exact: true }).click();
  await expect(tickOf(again, 'Amazing Grace')).toBeChecked();
});

test('a row that is dragged moves its item in the service', async ({ page }) => {
  await openSunday(page);
  const grip = rows(page).getByRole('button', { name: 'Drag to reorder Psalm 23:1' });
  const target = rows(page).getByRole('button', { name: 'Drag to reorder Amazing Grace' });

  // The service starts as song, welcome, psalm. Dropping the last row on the first puts the psalm
  // in front and leaves the other two in their order.
  await dragOnto(grip, target);

  await expect.poll(() => serviceTitles(page)).toEqual(['Psalm 23:1', 'Amazing Grace', 'Welcome']);
});

test('a verse that was heard outside the plan is back after a crash, and a spoilt ledger starts empty', async ({
  app,
  page,
}) => {
  await openSunday(page);
  await page.keyboard.press('Space');
  await expect(tickOf(page, 'Amazing Grace')).toHaveAccessibleName(/Partly sung/);
  // This verse isn't in the service, so after the crash its row can come only from the ledger,
  // with "John 3:16" made up from book, chapter and verse.
  const heard = { verse_reference: { book: 'John', chapter: 3, verseStart: 16 }, text: 'For God so loved' };
  await page.evaluate(
    (entry) => window.serviceLedgerAPI.upsert({ kind: 'addition', id: 'heard', wallMs: Date.now(), entry }),
    heard,
  );

  // A killed program can't save anything on its way out, so whatever comes back was written as it
  // happened.
  await app.kill();
  const ledger = join(app.dataFolder, 'service_ledger.db');
  const restarted = await app.launch();
  await expect(rows(restarted)).toContainText('John 3:16');
  await expect(tickOf(restarted, 'Amazing Grace')).toHaveAccessibleName(/Partly sung/);

  await app.quit();
  // These 13,000 bytes of plain text are no SQLite database. They are written while the program is
  // closed, and the next start must cope with them.
  writeFileSync(ledger, Buffer.from('random bytes '.repeat(1000)));
  const afresh = await app.launch();
  await expect(tickOf(afresh, 'Amazing Grace')).toHaveAccessibleName('Change status of Amazing Grace');
  await expect(rows(afresh)).not.toContainText('John 3:16');

  await app.quit();
  const file = new Database(ledger, { readonly: true });
  // A readable version shows that a new ledger has taken the place of the spoilt file. The program
  // has quit first, so nothing else is using the file.
  expect(file.prepare("SELECT value FROM meta WHERE key = 'schemaVersion'").pluck().get()).toBe('3');
  file.close();
});

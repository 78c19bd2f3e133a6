/*
 * Follows a church's library between computers and the cloud: the first upload, edits made apart,
 * deletes, refusals, a lost ledger and a change of church. The tests mostly fill a library through
 * the page, sign in, and then compare the titles stored on each computer with those in the cloud.
 * Where two computers take part, the order in which they go offline, return and sync decides the
 * outcome, so those lines can't be swapped freely.
 */
import { rmSync } from 'node:fs';
import { join } from 'node:path';
import { CHURCHES } from '@devcloud/churches';
import type { DevCloud } from '@devcloud/DevCloud';
import type { Page } from '@playwright/test';
import type { PlainTextSlideData } from '@shared/slides/deck';
import Database from 'better-sqlite3';
import { expect, test } from '../harness/test';
import { signInInSettings, signInQuickly } from '../support/account';
import {
  chooseOnCard,
  fillLibrary,
  libraryCard,
  notice,
  openTab,
  pressOnNotice,
  selectCards,
  songOf,
  storedSongs,
  storeInLibrary,
} from '../support/browser';
import { expectSoundScreen, openSettings } from '../support/settings';

const { grace, hope } = CHURCHES;
const PUSH = 'POST /api/sync/library/items';

/** Sync waits for ten quiet seconds after an edit. */
const SOON = { timeout: 30_000 };

const library = (cloud: DevCloud, teamId: string = grace.teamId) => cloud.services.sync.libraryOf(teamId);

/**
 * Sorted, like the titles on a computer, so that the two lists can be compared whole whatever
 * order the items arrived in.
 */
const titlesInCloud = (cloud: DevCloud, kind = 'song', teamId?: string) =>
  library(cloud, teamId)
    .list()
    .filter((item) => item.kind === kind)
    .map(({ title }) => title)
    .sort();

const titlesOn = async (page: Page) => (await storedSongs(page)).map(({ title }) => title).sort();

/** Both ways, without the wait for a quiet moment. */
async function syncNow(...pages: Page[]): Promise<void> {
  // The pages take turns, so what the first one sends can reach the next within the same call, but
  // not the other way round.
  for (const page of pages) await page.evaluate(() => window.librarySyncAPI.pullNow());
}

/** Until nothing waits to go up. What was tried in vain without a network has a wait of its own. */
async function sendAll(page: Page): Promise<void> {
  // The whole block is repeated until it passes, so each try syncs again before it looks. Only
  // 'pending' counts: an item with another status doesn't hold this up.
  await expect(async () => {
    await syncNow(page);
    const { items } = await page.evaluate(() => window.librarySyncAPI.getLibraryStatus());
    expect(items.filter(({ status }) => status === 'pending')).toEqual([]);
  }).toPass({ timeout: 60_000 });
}

/**
 * The id follows from the title, and the words stand both in the slide and in its metadata, so an
 * edit has to change both.
 */
const deckOf = (title: string, text: string, keepOnThisComputer?: true): PlainTextSlideData => ({
  id: `deck_${title}`,
  title,
  content: text,
  slides: [
    {
      id: `${title}-1`,
      text,
      metadata: { elements: [{ type: 'quote', text }], primaryType: 'quote', keepOnThisComputer },
    },
  ],
});

const storedDecks = (page: Page) =>
  page.evaluate(async () => {
    const reply = await window.slideLibraryAPI.getAll();
    // A failed reply gives an empty list, so the caller finds no deck instead of breaking on a
    // missing field.
    return reply.ok ? reply.slides : [];
  });

test('a whole library reaches a second computer, but for what is not the church’s to share', async ({
  cloud,
  app,
  addComputer,
}) => {
  const first = await app.launch();
  // The index starts at zero, so the titles run from Song 1 to Song 120.
  const songs = Array.from({ length: 120 }, (_, index) => songOf(`Song ${index + 1}`, `Line ${index + 1}`));
  await storeInLibrary(first, songs, [
    deckOf('Welcome', 'Good morning'),
    deckOf('Reading', 'In our words', true),
  ]);
  // Both presets are saved in the same way. Only the store id written below tells them apart.
  await first.evaluate(async () => {
    const nodes = [{ id: 'n', type: 'text' as const, x: 0, y: 0, width: 1, height: 1 }];
    for (const name of ['Blue', 'Bought'])
      await window.appAPI.preset.save({ preset: { id: name, name, nodes } });
  });
  const index = new Database(join(app.dataFolder, 'kesrin.db'));
  // Marks the preset as one from the store directly in the app's database, before the sign-in, so
  // it is marked by the time sync first looks at it.
  index.prepare("UPDATE presets SET store_id = 'store-1' WHERE name = 'Bought'").run();
  index.close();

  const before = await titlesOn(first);
  await signInQuickly(app, cloud);
  // Equal, and not merely containing: a missing song fails this as surely as a doubled one.
  await expect.poll(() => titlesInCloud(cloud), SOON).toEqual(before);
  expect(titlesInCloud(cloud, 'preset')).toContain('Blue');
  expect(titlesInCloud(cloud, 'preset')).not.toContain('Bought');
  // Searches the whole list as text, so the words are found in whatever field they might have
  // slipped into.
  expect(JSON.stringify(library(cloud).list())).not.toContain('In our words');

  const second = await signInQuickly(await addComputer(), cloud, { seat: 'youth' });
  await expect.poll(() => titlesOn(second), SOON).toEqual(before);
  await openTab(second, 'Songs');
  await expect(libraryCard(second, 'Song 1')).toBeVisible();
  await openTab(second, 'Slides');
  await expect(libraryCard(second, 'Welcome')).toBeVisible();
  // The deck itself does arrive, but its slide only says that the text was left out.
  expect(await storedDecks(second)).toContainEqual(
    expect.objectContaining({ title: 'Reading', slides: [expect.objectContaining({ textOmitted: true })] }),
  );
});

test('edits made apart become one song, and a clash a copy that both computers show', async ({
  cloud,
  app,
  addComputer,
}) => {
  const page = await app.launch();
  const version = { id: 'v-1', name: 'Short', slides: [{ id: 'a', lines: ['Amazing'] }] };
  const song = {
    ...songOf('Grace', 'Amazing grace'),
    versions: [{ id: 'original', name: 'Original' }, version],
  };
  await storeInLibrary(page, [song], [deckOf('Welcome', 'Good morning')]);
  const first = await signInQuickly(app, cloud);
  await expect.poll(() => titlesInCloud(cloud), SOON).toContain('Grace');

  const other = await addComputer();
  const second = await signInQuickly(other, cloud, { seat: 'youth' });
  await expect.poll(() => titlesOn(second), SOON).toContain('Grace');
  // With both computers offline, neither can learn of the other's edit before it has made its own.
  await app.goOffline();
  await other.goOffline();

  await openTab(first, 'Songs');
  await chooseOnCard(first, 'Grace', 'Rename');
  await first.keyboard.type('Amazing Grace');
  await first.keyboard.press('Enter');
  await expect.poll(() => titlesOn(first)).toContain('Amazing Grace');

  // Taken from the second computer's own library, so that the edit builds on what sync brought
  // there. The song made above only stands in if none is found.
  const [there] = (await storedSongs(second)).filter(({ title }) => title === 'Grace');
  await second.evaluate(
    async ({ song }) => {
      // This adds a version, while the first computer changed the title. The two edits touch
      // different parts, so they can be merged.
      const added = { id: 'v-2', name: 'Long', slides: [{ id: 'b', lines: ['How sweet'] }] };
      await window.songLibraryAPI.upsert({ ...song, versions: [...(song.versions ?? []), added] });
    },
    { song: there ?? song },
  );
  // Here both computers change the same slide of the same deck, which can't be merged and has to
  // end in a copy.
  for (const [edited, words] of [
    [first, 'Good day'],
    [second, 'Welcome home'],
  ] as const) {
    const deck = (await storedDecks(edited)).find(({ title }) => title === 'Welcome');
    await edited.evaluate(
      async ({ deck, words }) => {
        const [slide] = deck?.slides ?? [];
        if (deck && slide) {
          const metadata = { elements: [{ type: 'quote' as const, text: words }], primaryType: 'quote' };
          await window.slideLibraryAPI.upsert({ ...deck, slides: [{ ...slide, text: words, metadata }] });
        }
      },
      { deck, words },
    );
  }

  // The first computer sends first, so its deck keeps the title, and the second one's becomes the
  // copy named after the Youth room. The last sync brings that copy back to the first.
  await app.comeOnline();
  await sendAll(first);
  await other.comeOnline();
  await sendAll(second);
  await syncNow(first);

  for (const computer of [first, second]) {
    // Matches both the old and the new title as well as a conflicted copy, so a length of one
    // rules out any leftover.
    const merged = (await storedSongs(computer)).filter(({ title }) => title.includes('Grace'));
    expect(merged).toHaveLength(1);
    expect(merged[0]).toMatchObject({
      title: 'Amazing Grace',
      versions: [{ name: 'Original' }, { name: 'Short' }, { name: 'Long' }],
    });

    const decks = (await storedDecks(computer)).filter(({ title }) => title.startsWith('Welcome'));
    expect(decks.map(({ title }) => title).sort()).toEqual([
      'Welcome',
      expect.stringMatching(/^Welcome \(conflicted copy — Youth room, \w+ \d+\)$/),
    ]);
    // Neither text may be lost. Sorted, the check doesn't depend on which of the two decks comes
    // first.
    expect(decks.flatMap(({ slides }) => slides?.map(({ text }) => text)).sort()).toEqual([
      'Good day',
      'Welcome home',
    ]);
    await computer.getByRole('button', { name: /^Cloud, / }).click();
    await expect(computer.getByRole('dialog', { name: 'Cloud sync status' })).toContainText(
      '1 item to review',
    );
    await computer.keyboard.press('Escape');
  }

  // Whoever gives the copy a name of its own has compared the two, and keeps both.
  const copy = (await storedDecks(first)).find(({ title }) => title.startsWith('Welcome ('));
  await openTab(first, 'Slides');
  await chooseOnCard(first, copy?.title ?? '', 'Rename');
  await first.keyboard.type('Welcome home');
  await first.keyboard.press('Enter');
  await expect(libraryCard(first, 'Welcome home')).toBeVisible();
  // First before second: the new name has to go up before the other computer can fetch it.
  await syncNow(first, second);
  for (const computer of [first, second]) {
    await computer.getByRole('button', { name: /^Cloud, / }).click();
    const status = computer.getByRole('dialog', { name: 'Cloud sync status' });
    await expect(status).toContainText('Up to date', SOON);
  }
});

test('a delete travels once Undo has lapsed, and what was not sent elsewhere survives it', async ({
  cloud,
  app,
  addComputer,
}) => {
  await storeInLibrary(await app.launch(), [songOf('Grace', 'Amazing'), songOf('Joy', 'Joyful')]);
  const first = await signInQuickly(app, cloud);
  await expect.poll(() => titlesInCloud(cloud), SOON).toContain('Joy');
  const other = await addComputer();
  const second = await signInQuickly(other, cloud, { seat: 'youth' });
  await expect.poll(() => titlesOn(second), SOON).toContain('Joy');
  // Counts every DELETE since the test began, so the expected numbers are totals.
  const deletes = () => cloud.requests.filter(({ method }) => method === 'DELETE').length;

  await openTab(first, 'Songs');
  await chooseOnCard(first, 'Grace', 'Delete');
  await pressOnNotice(first, '"Grace" deleted', 'Undo');
  await expect(libraryCard(first, 'Grace')).toBeVisible();
  await syncNow(first);
  // Even a forced sync must send nothing for a delete that was undone.
  expect(deletes()).toBe(0);

  await other.goOffline();
  const [grace] = (await storedSongs(second)).filter(({ title }) => title === 'Grace');
  await second.evaluate(
    async ({ song }) => {
      // Changes Grace where nobody can hear of it, so this computer holds unsent work when the
      // delete arrives. Joy is left alone for comparison.
      await window.songLibraryAPI.upsert({ ...song, slides: [{ id: 'x', lines: ['Not sent'] }] });
    },
    { song: grace ?? songOf('Grace') },
  );

  await selectCards(first, 'Grace', 'Joy');
  await first.keyboard.press('Delete');
  // Two songs are deleted, but a single request is expected for both. The long wait leaves time
  // for Undo to lapse first.
  await expect.poll(deletes, { timeout: 60_000 }).toBe(1);

  await other.comeOnline();
  await syncNow(second);
  await openTab(second, 'Songs');
  // Joy had no unsent change here and goes. Grace had one, so its edited words survive as a
  // conflicted copy, although both songs are listed as deleted.
  await expect(libraryCard(second, 'Joy')).toHaveCount(0);
  await expect(libraryPanelButton(second, 'Recently Deleted (2)')).toBeVisible();
  await expect.poll(() => titlesOn(second)).toContainEqual(expect.stringMatching(/^Grace \(conflicted copy/));
});

/**
 * Stands below its first use, which works because the tests run only after the whole module has
 * been read.
 */
const libraryPanelButton = (page: Page, name: string) => page.getByRole('button', { name });

test('what the cloud refuses stays here with a word, and stops nothing else', async ({ cloud, app }) => {
  // An operator may not add to the church's library, so both songs stored below are refused.
  const page = await signInQuickly(app, cloud, { person: 'operator' });
  await syncNow(page);
  await storeInLibrary(page, [songOf('Grace', 'Amazing'), songOf('Joy', 'Joyful')]);
  await syncNow(page);
  await expect(notice(page, "Some changes weren't saved to Cloud Library.")).toBeVisible(SOON);
  // After a reload the mark on the card can only come from what was stored, not from what the page
  // remembered.
  await page.reload();
  await openTab(page, 'Songs');
  await expect(libraryCard(page, 'Grace').getByLabel(/role/i)).toBeVisible();
  await chooseOnCard(page, 'Grace', 'Edit');
  await expect(page.getByText("Your role can't add to your church's library")).toBeVisible();
  await app.screenshot('library-role');
  await page.keyboard.press('Escape');

  // The same computer, now without the operator's role: the song refused before must go up without
  // being edited again.
  await signInQuickly(app, cloud);
  await expect.poll(() => titlesInCloud(cloud), SOON).toContain('Grace');

  // From here on the cloud treats the church's storage as full, until the rule is cleared again.
  cloud.services.sync.rules.full.add(grace.teamId);
  await fillLibrary(app.page, [songOf('Hope', 'Hopeful')]);
  await syncNow(app.page);
  await openTab(app.page, 'Songs');
  await expect(libraryCard(app.page, 'Hope').getByLabel(/storage|room|full/i)).toBeVisible();
  cloud.services.sync.rules.full.clear();

  // The refusal blames the first item of the batch by its index. With `times: 1` only one push
  // meets it, and Mercy still has to reach the cloud.
  const json = { detail: { code: 'INVALID_BODY', fields: ['items.0.title'] } };
  cloud.faults.add(PUSH, { instead: { status: 422, json }, times: 1 });
  await fillLibrary(app.page, [songOf('Love', 'Lovely'), songOf('Mercy', 'Merciful')]);
  await syncNow(app.page);
  await expect.poll(() => titlesInCloud(cloud), SOON).toContain('Mercy');
});

test('a lost ledger loses and doubles nothing, and another church gets the library only when somebody says so', async ({
  cloud,
  app,
}) => {
  await storeInLibrary(await app.launch(), [songOf('Grace', 'Amazing'), songOf('Joy', 'Joyful')]);
  const page = await signInQuickly(app, cloud);
  await expect.poll(() => titlesInCloud(cloud), SOON).toContain('Joy');
  // Both sides are noted before the ledger goes, as the measure for everything that follows.
  const [here, there] = [await titlesOn(page), titlesInCloud(cloud)];

  await app.quit();
  // SQLite may keep recent changes in the two side files, so they have to go with the database.
  // `force` passes over one that isn't there.
  for (const end of ['', '-wal', '-shm']) rmSync(join(app.dataFolder, `sync.db${end}`), { force: true });
  const again = await app.launch();
  await expect
    .poll(() => cloud.requests.filter(({ method }) => method === 'POST').length, SOON)
    .toBeGreaterThan(1);
  await syncNow(again);
  // Having forgotten what it sent, the app compares its library with the cloud again. The same
  // lists on both sides show that nothing came twice.
  expect([await titlesOn(again), titlesInCloud(cloud)]).toEqual([here, there]);

  // With each push failing, Love is still unsent at the sign-out. It exists on this computer
  // alone.
  cloud.faults.add(PUSH, { instead: { status: 503 } });
  await fillLibrary(again, [songOf('Love', 'Lovely')]);
  await syncNow(again);
  const settings = await openSettings(again, 'Account');
  await settings.getByRole('button', { name: 'Sign out' }).click();
  // The first press only asks, the second one confirms.
  await settings.getByRole('button', { name: 'Sign out' }).click();
  await expect(settings).toHaveCount(0);
  // The other church must meet a cloud that works, or an empty library there would prove nothing.
  cloud.faults.clear();

  const question = again.getByRole('heading', { name: `Does this computer now belong to ${hope.name}?` });
  await signInInSettings(again, hope.people.owner.email);
  await expect(question).toBeVisible();
  await expectSoundScreen(again, 'another church');
  await app.screenshot('account-other-church');
  await again.getByRole('button', { name: 'No, sign out' }).click();
  await expect(again.locator('[data-app-root]')).toBeVisible();
  // After a no, the computer keeps all its songs, Love included, and the other church has received
  // none.
  expect([await titlesOn(again), titlesInCloud(cloud, 'song', hope.teamId)]).toEqual([
    [...here, 'Love'].sort(),
    [],
  ]);

  await signInInSettings(again, hope.people.owner.email);
  await again.emulateMedia({ colorScheme: 'dark' });
  // The question comes again at the next sign-in, so the earlier no was not taken as a lasting
  // answer.
  await expect(question).toBeVisible();
  await app.screenshot('account-other-church-dark');
  await again.getByRole('button', { name: 'Yes, bring them together' }).click();
  await again.getByRole('button', { name: 'Select Studio' }).click();
  await again.getByRole('button', { name: 'Continue' }).click();
  await syncNow(again);
  // After the yes everything goes up, including Love. The expected titles are read once, before
  // the polling begins.
  await expect
    .poll(() => titlesInCloud(cloud, 'song', hope.teamId), { timeout: 60_000 })
    .toEqual(await titlesOn(again));
  // The first church's library stays as it was: nothing was taken from it, and Love, which it
  // never received, was not added later.
  expect(titlesInCloud(cloud)).toEqual(there);
});

/*
 * Plays a church's week as one journey: a service is built on one computer, held on another with
 * three screens attached, and found again on the first. The cloud goes away in the middle of a
 * song and returns after the last one, so the journey covers both following along and catching up.
 * Its steps share the cloud, both computers, the open screens and the shifted time of day. Each
 * step starts from what the one before it left, so they can't be reordered or run alone.
 */
import { songSelectFile } from '@backend/services/smartImport/testing/sampleFiles';
import { CHURCHES, PASSWORD } from '@devcloud/churches';
import type { DevCloud } from '@devcloud/DevCloud';
import type { Page } from '@playwright/test';
import { LAPTOP, PROJECTOR, STAGE_MONITOR } from './harness/displays';
import { expect, test } from './harness/test';
import { signInQuickly } from './support/account';
import { dropIntoLibrary, libraryCard, openTab, pressOnCard, searchTab } from './support/browser';
import { colorOf, SHOWN_LAYER, STREAM_FEED, shownVideo } from './support/live';
import { skipSampleService } from './support/liveService';
import { turnOnPosts } from './support/posts';
import { connectScreen } from './support/screens';
import { importSongs } from './support/smartImport';
import { expectService, slideCard } from './support/timeline';
import { addVerse } from './support/workspace';

const { teamId, people } = CHURCHES.grace;

/**
 * The order of the keys counts: Object.entries writes the song file in it, and Object.values gives
 * the order in which the screens must show the lines.
 */
const ASSURANCE = {
  'Verse 1': 'Blessed assurance, Jesus is mine',
  Chorus: 'This is my story, this is my song',
  'Verse 2': 'Perfect submission, all is at rest',
};
const HOLY = {
  'Verse 1': 'Holy, holy, holy! Lord God Almighty',
  'Verse 2': 'Casting down their golden crowns',
  'Verse 3': 'Though the darkness hide thee',
};
const READING = 'The LORD is my shepherd';
const ADDED_READING = 'Come unto me, all ye that labour';
/**
 * Titles in the order in which the first step adds them. The last step expects the same text with
 * the added reading at its end.
 */
const SERVICE = 'Blessed Assurance | Psalm 23:1 | Missions.mp4 | Holy, Holy, Holy';

/** Sync waits for ten quiet seconds after an edit, and looks at a video before it sends it. */
const SOON = { timeout: 90_000 };
/**
 * That is 1,800,000 ms. SURELY_OVER_MS comes to 30 + 46 = 76 minutes, one minute past the three
 * quarters of an hour that may follow the sermon.
 */
const SERMON_MS = 30 * 60_000;
/** A service that a quit has ended may still go on for three quarters of an hour. */
const SURELY_OVER_MS = SERMON_MS + 46 * 60_000;

/**
 * Answers an empty text while the seat holds no service, so that a poll tries again instead of
 * failing on a missing body.
 */
const serviceInCloud = (cloud: DevCloud) => cloud.services.sync.seatOf(teamId, 'hall').current?.body ?? '';
const libraryInCloud = (cloud: DevCloud) => {
  const library = cloud.services.sync.libraryOf(teamId);
  // Songs and media are kept in two lists. Joined, they let one poll wait for both.
  return [...library.list(), ...library.media.list()].map(({ title }) => title);
};

/** Lets a journey move the page's time of day alone: with Playwright's clock, the screens would no longer really draw. */
async function makeTimeMovable(page: Page, startsAheadMs = 0): Promise<(ms: number) => Promise<void>> {
  // An init script runs before the page's own scripts in each document loaded from now on. A later
  // reload would therefore start again at startsAheadMs.
  await page.addInitScript((aheadMs) => {
    // Kept before Date.now is replaced, as the replacement would otherwise call itself without
    // end.
    const { now } = Date;
    Object.assign(window, { aheadMs });
    // The lead is read at each call, so a new one counts at once. Only Date.now moves: timers and
    // `new Date()` stay with the real time.
    Date.now = () => now() + Number(Reflect.get(window, 'aheadMs'));
  }, startsAheadMs);
  // The page has already loaded without the script, which takes hold only with a new document.
  // Whatever was typed into the page before this is lost.
  await page.reload();
  // Sets the whole lead and doesn't add to the last one. `void` keeps the window itself from
  // becoming the answer that has to travel back.
  return (ms) => page.evaluate((aheadMs) => void Object.assign(window, { aheadMs }), ms);
}

/** Notes which of these words a screen shows, from now on and in order. A frame without any is noted as blank. */
async function noteWords(
  screen: Page,
  place: string,
  words: readonly string[],
): Promise<() => Promise<unknown>> {
  await screen.evaluate(
    ({ place, words }) => {
      const shown: string[] = [];
      // The reader returned below finds the notes here. A second call puts a new list in place,
      // while the earlier observer goes on filling its own.
      Object.assign(window, { shown });
      const look = () => {
        const text = [...document.querySelectorAll(place)].map(({ textContent }) => textContent).join(' ');
        // The first match in the order of `words` wins. A text with none of them is noted as it
        // stands, so an unexpected slide shows up in the notes too.
        const found = words.find((each) => text.includes(each)) ?? (text.trim() || 'blank');
        // Only a change is noted, so many redraws of one line still count as one entry.
        if (found !== shown.at(-1)) shown.push(found);
      };
      // Looks once before anything changes, so the line already on the screen becomes the first
      // entry.
      look();
      // Watches the whole document, because the elements that match `place` may themselves be
      // replaced.
      new MutationObserver(() => requestAnimationFrame(look)).observe(document, {
        attributes: true,
        characterData: true,
        childList: true,
        subtree: true,
      });
    },
    { place, words },
  );
  return () => screen.evaluate('shown');
}

const postsToApprove = (page: Page) => page.getByRole('region', { name: "Approve this week's posts" });

const STAGE_WORDS = '[data-confidence-role="current-content"]';

test('a service that is built on Thursday is held on Sunday on another computer, also without the cloud', async ({
  cloud,
  app: office,
  addComputer,
  media,
}) => {
  test.slow();
  const { postsOf } = turnOnPosts(cloud);

  await test.step('on Thursday, import songs and build the service', async () => {
    skipSampleService(office);
    const page = await signInQuickly(office, cloud);
    await importSongs(office, {
      'assurance.txt': songSelectFile('Blessed Assurance', Object.entries(ASSURANCE), 22324),
      'holy.txt': songSelectFile('Holy, Holy, Holy', Object.entries(HOLY), 1156),
    });
    await dropIntoLibrary(office, [await media.video('Missions.mp4', { color: 'blue', seconds: 30 })]);

    await openTab(page, 'Songs');
    await pressOnCard(page, 'Blessed Assurance', 'Add');
    await searchTab(page, 'Bible', 'my shepherd I shall not want');
    await pressOnCard(page, 'Psalm 23:1', 'Add');
    await openTab(page, 'Media');
    await pressOnCard(page, 'Missions.mp4', 'Add');
    await openTab(page, 'Songs');
    await pressOnCard(page, 'Holy, Holy, Holy', 'Add');
    await expectService(page, SERVICE);

    // The second computer can only fetch what has reached the cloud, so both the library and the
    // service must be there before this one quits. Other titles in the library don't matter.
    await expect
      .poll(() => libraryInCloud(cloud), SOON)
      .toEqual(expect.arrayContaining(['Blessed Assurance', 'Holy, Holy, Holy', 'Missions.mp4']));
    await expect.poll(() => serviceInCloud(cloud), SOON).toContain('Holy, Holy, Holy');
    await office.quit();
  });

  const booth = await addComputer([LAPTOP]);
  const page = await booth.launch();
  // Comes before the sign-in, because it reloads the page. The lead is nought until the sermon.
  const setTimeAhead = await makeTimeMovable(page);

  await test.step('on Sunday, sign in on another computer and have it all there', async () => {
    await page.getByLabel('Email').fill(people.owner.email);
    await page.getByLabel('Password').fill(PASSWORD);
    await page.keyboard.press('Enter');
    await page.getByRole('button', { name: 'Select Main hall' }).click();
    await page.getByRole('button', { name: 'Continue' }).click();

    await expectService(page, SERVICE);
    await openTab(page, 'Songs');
    await expect(libraryCard(page, 'Blessed Assurance')).toBeVisible(SOON);
    await openTab(page, 'Media');
    await expect(libraryCard(page, 'Missions.mp4')).toBeVisible(SOON);
    await booth.screenshot('church-sunday');
  });

  const audience = await connectScreen(booth, PROJECTOR);
  const stream = await connectScreen(booth, STREAM_FEED, 'Livestream');
  const stage = await connectScreen(booth, STAGE_MONITOR, 'Stage display');
  // Holds the lines of both songs and both readings, so the two watches further down can share it.
  const words = [...Object.values(ASSURANCE), ...Object.values(HOLY), READING, ADDED_READING];

  /** On every screen. */
  async function expectShown(line: string): Promise<void> {
    await expect(audience.locator(SHOWN_LAYER)).toContainText(line);
    await expect(stream.locator(SHOWN_LAYER)).toContainText(line);
    await expect(stage.locator(STAGE_WORDS)).toContainText(line);
  }

  /** Answers the check that each screen has since shown these words, in this order, and nothing between them. */
  async function watchScreens(): Promise<(...lines: string[]) => Promise<void>> {
    // `lines` is compared with the notes of all three screens, so one extra or missing entry on
    // any of them fails the check.
    const notes = await Promise.all([
      noteWords(audience, SHOWN_LAYER, words),
      noteWords(stream, SHOWN_LAYER, words),
      noteWords(stage, STAGE_WORDS, words),
    ]);
    // A screen is looked at once it has drawn, which may be a frame after its words have changed.
    return (...lines) =>
      expect.poll(() => Promise.all(notes.map((read) => read()))).toEqual([lines, lines, lines]);
  }

  const panel = page.getByRole('region', { name: 'AutoPilot' });
  const { say } = cloud.services.listening;

  await test.step('sing along with AutoPilot', async () => {
    await panel.getByRole('button', { name: 'Click to start' }).click();
    await expect(panel.getByText('Listening…')).toBeVisible(SOON);
    // Takes the focus off the panel's button, which the space bar would otherwise press.
    await page.getByRole('heading', { name: 'Preview' }).click();
    await page.keyboard.press('Home');
    await page.keyboard.press('Space');
    await expectShown(ASSURANCE['Verse 1']);
  });

  await test.step('lose the cloud in the middle of a song', async () => {
    // Begins while Verse 1 is up, which is why that verse leads the list checked at the end of
    // this step.
    const expectHaveShown = await watchScreens();
    // For so long no voice takes off the screens what the operator has put there.
    await page.waitForTimeout(5000);
    // This line comes up by voice. The ones after it come by key or click, since the cloud is gone
    // by then.
    say(ASSURANCE.Chorus);
    await expectShown(ASSURANCE.Chorus);
    await booth.screenshot('church-following');

    cloud.goAway();
    // Sooner after AutoPilot's step, the key would mean the same one.
    await page.waitForTimeout(500);
    // The first press goes on to Verse 2, the next one leaves the song for the psalm.
    await page.keyboard.press('Space');
    await expectShown(ASSURANCE['Verse 2']);
    await page.keyboard.press('Space');
    await expectShown(READING);
    await booth.screenshot('church-no-cloud');
    // Added while the cloud is away. The later steps look for this very verse to prove that such
    // an edit is kept and sent.
    await addVerse(page, 'Matthew 11:28');
    await slideCard(page, /Matthew 11:28/).click();
    await expectShown(ADDED_READING);

    await expectHaveShown(...Object.values(ASSURANCE), READING, ADDED_READING);
  });

  await test.step('show the video, and sing again after the sermon', async () => {
    await slideCard(page, /Missions/).click();
    await expect.poll(() => colorOf(audience)).toBe('blue');
    // A time above zero shows that the video really plays, where the colour alone could come from
    // a still frame.
    await expect
      .poll(() => shownVideo(audience).evaluate((video: HTMLVideoElement) => video.currentTime))
      .toBeGreaterThan(0);

    // Half an hour passes for the page without any waiting.
    await setTimeAhead(SERMON_MS);
    await page.keyboard.press('Space');
    // The song opens with its title. Capitals count in this match, so the "Holy, holy, holy!" of
    // Verse 1 can't pass for it.
    await expectShown('Holy, Holy, Holy');
    await page.keyboard.press('Space');
    await expectShown(HOLY['Verse 1']);
    // Started only now, so that neither the video nor the title is among the notes.
    const expectHaveShown = await watchScreens();
    // Verse 1 is already up, so two presses remain, for Verse 2 and Verse 3.
    for (const line of Object.values(HOLY).slice(1)) {
      await page.keyboard.press('Space');
      await expectShown(line);
    }
    await expectHaveShown(...Object.values(HOLY));
  });

  await test.step('have everything in step again once the cloud is back', async () => {
    for (const screen of [STAGE_MONITOR, STREAM_FEED, PROJECTOR]) await booth.unplug(screen);
    cloud.comeBack();
    await expect.poll(() => serviceInCloud(cloud), SOON).toContain('Matthew 11:28');
    await booth.quit();
  });

  await test.step("find the week's posts waiting", async () => {
    const page = await booth.launch();
    // The lead set during the service ended with the page that had it. This one starts 76 minutes
    // ahead, so the service counts as over from its first moment.
    await makeTimeMovable(page, SURELY_OVER_MS);
    await expect.poll(() => postsOf().length, SOON).toBeGreaterThan(0);
    await expect(postsToApprove(page).getByRole('listitem')).not.toHaveCount(0, SOON);
    await booth.screenshot('church-posts');
    await booth.quit();
  });

  await test.step('find the service as it was held on the first computer, and approve the posts there', async () => {
    // The posts ask before the service has come.
    cloud.faults.add('GET /api/sync/{seatId}/manifest', { delayMs: 3000, times: 1 });
    const page = await office.launch();
    await expect(postsToApprove(page).getByRole('listitem')).not.toHaveCount(0, SOON);
    // The verse added in the booth stands last, after everything that was built on this computer.
    await expectService(page, `${SERVICE} | Matthew 11:28`);
    await office.screenshot('church-office');

    await postsToApprove(page)
      .getByRole('button', { name: /^Approve/ })
      .click();
    // `every` also holds for an empty list, but the step before has already seen at least one
    // post.
    await expect.poll(() => postsOf().every(({ status }) => status === 'scheduled')).toBe(true);
  });
});

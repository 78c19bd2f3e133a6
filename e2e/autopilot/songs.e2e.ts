/*
 * Sings to AutoPilot and watches the main output follow. The songs below are added to the service
 * through the page's store, listening is started, and each line said to the listening service
 * should bring up the slide that holds it. The first test also lets the operator step in, and the
 * second begins after every song has already been shown once. Pauses matter here, because a recent
 * change holds the follower back for a while.
 */
import type { DevCloud } from '@devcloud/DevCloud';
import type { Page } from '@playwright/test';
import type {} from '@/stores/unifiedStore';
import { expect, test } from '../harness/test';
import { signInQuickly } from '../support/account';
import { ALL_DISPLAYS, openOutputs, shownLayer } from '../support/live';
import { slideCard } from '../support/timeline';

test.use({ setup: { displays: ALL_DISPLAYS } });

/**
 * The pause that the tests leave before the singing may move the output to another song, or away
 * from a slide that the operator chose.
 */
const HOLD_MS = 5000;
const HOLY = [
  ['Holy, holy, holy', 'Lord God Almighty'],
  ['Early in the morning', 'Our song shall rise to thee'],
  ['Casting down their golden crowns', 'Around the glassy sea'],
];
/** On one slide, within which there is nothing to follow. */
const FOUNT = [
  [
    ...['Come, thou fount of every blessing', 'Tune my heart to sing thy grace'],
    ...['Streams of mercy, never ceasing', 'Call for songs of loudest praise'],
  ],
];
/**
 * One slide of four lines, so hearing its second line still has to show a slide that begins with
 * the first.
 */
const DOXOLOGY = [
  [
    ...['Praise God, from whom all blessings flow', 'Praise him, all creatures here below'],
    ...['Praise him above, ye heavenly host', 'Praise Father, Son, and Holy Ghost'],
  ],
];

/** At the end of the service. */
async function addSong(page: Page, title: string, verses: string[][]): Promise<void> {
  // The function runs inside the page and cannot see this file's variables, so the title and
  // verses are handed over as an argument.
  await page.evaluate(
    async ({ title, verses }) => {
      const { timeline } = __unifiedStore();
      // The new song borrows the preset of the first song in the service.
      const [song] = [...timeline.groups.values()].filter(({ kind }) => kind === 'SONG');
      // The title and position make the ids, such as Doxology-0, so two songs added by a test need
      // different titles.
      const slides = verses.map((lines, index) => ({ id: `${title}-${index}`, lines }));
      await timeline.createSongGroup(
        { title, slides, presetId: song?.presetId ?? '' },
        timeline.timelineOrder.length,
      );
    },
    { title, verses },
  );
}

/** Answers how to read what the relay has been sent. */
async function startFollowing(page: Page, cloud: DevCloud) {
  // Looks up the newest stream at each call. The caller gets this function and not a snapshot, and
  // so sees frames that arrive later.
  const frames = () => cloud.services.listening.streams.at(-1)?.computer.frames ?? [];
  const panel = page.getByRole('region', { name: 'AutoPilot' });
  // The page has just been reloaded, and may still be signing in.
  await panel.getByRole('button', { name: 'Click to start' }).press('Enter');
  await expect
    .poll(() => frames().map(({ type }) => type), { timeout: 30_000 })
    .toContain('follower_context');
  return frames;
}

test('the output follows two songs as they are sung, and the operator wins over the singing', async ({
  app,
  cloud,
}) => {
  const page = await signInQuickly(app, cloud, { person: 'owner', seat: 'hall' });
  const [main] = await openOutputs(app, ['MAIN']);
  await addSong(page, 'Holy, Holy, Holy', HOLY);

  const { say } = cloud.services.listening;
  const frames = await startFollowing(page, cloud);
  // Says a line and waits for its slide before the next one. The second argument is for a line
  // that is heard in other words than those checked on the output.
  const sing = async (line: string, shown = line) => {
    say(line);
    await expect(shownLayer(main)).toContainText(shown, { ignoreCase: true });
  };
  await sing('Amazing grace, how sweet the sound');
  await sing('How precious did that grace appear', 'my heart to fear');
  // Gives the first song its time before the singing jumps to another one, and there straight to
  // the second slide.
  await page.waitForTimeout(HOLD_MS);
  await sing('Early in the morning our song shall rise to thee', 'Early in the morning');
  await sing('Casting down their golden crowns around the glassy sea', 'Casting down');
  await app.screenshot('autopilot-singing');

  await slideCard(page, /Matthew 11:28/).click();
  await expect(shownLayer(main)).toContainText('Come unto me');
  say('Early in the morning our song shall rise to thee');
  // The relay is told that the operator took over.
  await expect.poll(() => frames().map(({ type }) => type)).toContain('follower_manual');
  // That nothing moves cannot be polled for, so the test waits a second and looks again. After the
  // longer pause below, singing leads once more.
  await page.waitForTimeout(1000);
  await expect(shownLayer(main)).toContainText('Come unto me');
  await page.waitForTimeout(HOLD_MS);
  await sing('Casting down their golden crowns around the glassy sea', 'Casting down');

  // What was sung is looked for in all that this stream's computer sent, and must not be there.
  expect(JSON.stringify(frames())).not.toMatch(/amazing grace|precious|casting|glassy/i);
});

test('after a rehearsal, the service is followed from its first song to its last', async ({ app, cloud }) => {
  const page = await signInQuickly(app, cloud, { person: 'owner', seat: 'hall' });
  const [main] = await openOutputs(app, ['MAIN']);
  await addSong(page, 'Come, Thou Fount', FOUNT);
  await addSong(page, 'Doxology', DOXOLOGY);
  const { say } = cloud.services.listening;
  const checklist = page.getByRole('list', { name: 'Checklist' });
  const reading = checklist.getByRole('button', { name: 'Show Matthew 11:28' });

  await reading.click();
  // Each try presses Space once and gives the output half a second, until the last song is
  // reached. The number of slides on the way need not be known.
  await expect(async () => {
    await page.keyboard.press('Space');
    await expect(shownLayer(main)).toContainText('Praise God', { timeout: 500 });
  }).toPass();
  for (const song of ['Amazing Grace', 'Come, Thou Fount', 'Doxology'])
    await expect(checklist.getByRole('checkbox', { name: song })).toHaveAccessibleName(/sung/i);

  await startFollowing(page, cloud);
  // Goes back to the reading before the first song, so that the service is followed from there
  // although its songs are marked as sung.
  await reading.click();
  await expect(shownLayer(main)).toContainText('Come unto me');
  for (const [sung, shown] of [
    ['Amazing grace, how sweet the sound', 'Amazing grace'],
    ['Come thou fount of every blessing', 'Come, thou fount'],
    ['Praise him all creatures here below', 'Praise God'],
  ] as const) {
    // Also needed before the first song, since the operator has just clicked the reading.
    await page.waitForTimeout(HOLD_MS);
    say(sung);
    await expect(shownLayer(main)).toContainText(shown);
  }
  await app.screenshot('autopilot-after-rehearsal');
});

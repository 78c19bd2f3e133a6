import type {} from '@/stores/unifiedStore';
import { expect, test } from '../harness/test';
import { signInQuickly } from '../support/account';
import { ALL_DISPLAYS, openOutputs, shownLayer } from '../support/live';
import { slideCard } from '../support/timeline';

test.use({ setup: { displays: ALL_DISPLAYS } });

const HOLD_MS = 5000;
const SECOND_SONG = [
  ['Holy, holy, holy', 'Lord God Almighty'],
  ['Early in the morning', 'Our song shall rise to thee'],
  ['Casting down their golden crowns', 'Around the glassy sea'],
];

test('the output follows two songs as they are sung, and the operator wins over the singing', async ({
  app,
  cloud,
}) => {
  const page = await signInQuickly(app, cloud, { person: 'owner', seat: 'hall' });
  const [main] = await openOutputs(app, ['MAIN']);
  await page.evaluate(async (verses) => {
    const { timeline } = __unifiedStore();
    const [song] = [...timeline.groups.values()].filter(({ kind }) => kind === 'SONG');
    const slides = verses.map((lines, index) => ({ id: `holy-${index}`, lines }));
    await timeline.createSongGroup(
      { title: 'Holy, Holy, Holy', slides, presetId: song?.presetId ?? '' },
      timeline.timelineOrder.length,
    );
  }, SECOND_SONG);

  const panel = page.getByRole('region', { name: 'AutoPilot' });
  const { streams, say } = cloud.services.listening;
  const frames = () => streams.at(-1)?.computer.frames ?? [];
  // The page has just been reloaded, and may still be signing in.
  await panel.getByRole('button', { name: 'Click to start' }).press('Enter');
  await expect
    .poll(() => frames().map(({ type }) => type), { timeout: 30_000 })
    .toContain('follower_context');

  const sing = async (line: string, shown = line) => {
    say(line);
    await expect(shownLayer(main)).toContainText(shown, { ignoreCase: true });
  };
  await sing('Amazing grace, how sweet the sound');
  await sing('How precious did that grace appear', 'my heart to fear');
  await page.waitForTimeout(HOLD_MS);
  await sing('Early in the morning our song shall rise to thee', 'Early in the morning');
  await sing('Casting down their golden crowns around the glassy sea', 'Casting down');
  await app.screenshot('autopilot-singing');

  await slideCard(page, /Matthew 11:28/).click();
  await expect(shownLayer(main)).toContainText('Come unto me');
  say('Early in the morning our song shall rise to thee');
  await expect.poll(() => frames().map(({ type }) => type)).toContain('follower_manual');
  await page.waitForTimeout(1000);
  await expect(shownLayer(main)).toContainText('Come unto me');
  await page.waitForTimeout(HOLD_MS);
  await sing('Casting down their golden crowns around the glassy sea', 'Casting down');

  expect(JSON.stringify(frames())).not.toMatch(/amazing grace|precious|casting|glassy/i);
});

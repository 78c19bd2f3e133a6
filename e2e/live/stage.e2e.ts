/*
 * Puts one sermon passage on the audience screen and the stage monitor and checks where each part
 * of the slide appears on the stage. The locale is switched to German before the outputs open, and
 * the clock is checked for that style at the end.
 */
import type { SlideV3 } from '@shared/timeline/slide';
import { expect, test } from '../harness/test';
import { ALL_DISPLAYS, openOutputs, shownLayer } from '../support/live';
import { setService, skipSampleService } from '../support/liveService';

test.use({ setup: { displays: ALL_DISPLAYS } });
test.beforeEach(({ app }) => skipSampleService(app));

test('the stage monitor shows a passage that was typed into the sermon, and the time as the computer writes it', async ({
  app,
  page,
}) => {
  const passage: SlideV3 = {
    ...{ id: 'passage', kind: 'passage', presetId: 'builtin-slide', layout: 'passage' },
    title: 'Psalm 23',
    content: 'The LORD is my shepherd',
    speakerNotes: 'Ask for a show of hands',
    payload: {
      type: 'slide',
      layout: 'passage',
      fields: [
        { role: 'passage-text', text: 'The LORD is my shepherd' },
        { role: 'passage-address', text: 'Psalm 23' },
      ],
    },
  };
  const browser = await page.context().newCDPSession(page);
  // Makes the expected clock independent of the machine: German writes 09:05 where American
  // English writes 9:05 AM.
  await browser.send('Emulation.setLocaleOverride', { locale: 'de-DE' });
  const [main, stage] = await openOutputs(app, ['MAIN', 'CONFIDENCE']);
  await setService(page, [], [passage]);
  const shownAs = (role: string) => shownLayer(stage).locator(`[data-confidence-role="${role}"]`);

  await page.keyboard.press('Space');
  await expect(shownLayer(main)).toContainText('The LORD is my shepherd');
  await expect(shownAs('current-title')).toHaveText('Psalm 23');
  await expect(shownAs('current-content')).toHaveText('The LORD is my shepherd');
  await expect(shownAs('presenter-notes')).toHaveText('Ask for a show of hands');
  await app.screenshot('stage-passage', stage);
  // The anchors matter, since without them a time with AM or PM after it would pass as well.
  await expect(shownAs('clock')).toHaveText(/^\d\d:\d\d$/);
});

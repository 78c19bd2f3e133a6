/*
 * Checks that a newly picked font really draws the letters, not just that its name is stored. The
 * test saves a design whose heading names one family, keeps that thumbnail, switches the heading
 * to Montserrat and saves again. It then asks the browser which font it used in the editor and on
 * the projector, and compares the thumbnail's pixels with the projector's. The first thumbnail is
 * the counter-example, so it has to be read before the second save replaces it.
 */
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Locator } from '@playwright/test';
import type { PresetNode } from '@shared/presets/node';
import sharp from 'sharp';
import { expect, test } from '../harness/test';
import { button } from '../support/button';
import { canvasNode, editLook, saveAndClose } from '../support/editor';
import { ALL_DISPLAYS, shownLayer } from '../support/live';
import { skipSampleService } from '../support/liveService';
import { BACKDROP, editDesign, LOOK, saveReopenAndPresent, WORDS } from './scriptureDesign';

test.use({ setup: { displays: ALL_DISPLAYS } });
test.beforeEach(({ app }) => skipSampleService(app));

test('a font chosen offline is drawn in the editor, on the projector and in the thumbnail', async ({
  app,
  page,
}) => {
  // Free text, which the thumbnail and the projector both show as it stands.
  const text = 'Evening Prayer & Praise';
  // The heading ends at 144 of 1080 and the verse starts at 0.35 of the height, so the heading's
  // letters are the only ones in the top third, the part that sharedInk compares.
  const heading: PresetNode = {
    ...WORDS,
    id: 'heading',
    role: 'plain-text',
    text,
    y: 0,
    height: 144 / 1080,
    fontSize: 100,
  };
  const { projector } = await editDesign(app, [BACKDROP, WORDS, { ...heading, fontFamily: 'Missing' }]);

  const thumbnail = join(app.dataFolder, 'presets', 'thumbnails', 'evening.jpg');
  await saveAndClose(page);
  await expect.poll(() => existsSync(thumbnail)).toBe(true);
  // Held in memory because the next save writes its thumbnail to the same path.
  const inFallbackFont = readFileSync(thumbnail);
  await editLook(page, LOOK);

  const asked: string[] = [];
  // Listening starts before the font picker opens, so a download set off by the choice would be
  // recorded as well.
  app.desktop.context.on('request', (request) => asked.push(request.url()));

  await canvasNode(page, 'Plain text').click();
  await button(page, 'Font: Missing').click();
  await page.keyboard.type('montse');
  await page.keyboard.press('Enter');

  await saveReopenAndPresent(page, () =>
    expectDrawnIn(canvasNode(page, 'Plain text').locator('[data-text-content]'), /Montserrat/),
  );
  await expectDrawnIn(shownLayer(projector).locator('[data-text-content]', { hasText: text }), /Montserrat/);
  expect(asked.filter((url) => /^https?:/.test(url) && !url.includes('.localhost'))).toEqual([]);

  // The thumbnail's letters lie on the projector's, as those of another font do not.
  await expect
    .poll(async () => sharedInk(readFileSync(thumbnail), await projector.screenshot()))
    .toBeGreaterThan(0.7);
  expect(await sharedInk(inFallbackFont, await projector.screenshot())).toBeLessThan(0.4);
});

/** Of the light in the top third of two pictures of a slide, the share that falls on the same places. */
async function sharedInk(first: Buffer, second: Buffer): Promise<number> {
  // At 240 by 135 the top 45 rows are the top third. The green channel isolates the white letters,
  // since the backdrop #000080 has no green.
  const inkOf = (picture: Buffer) =>
    sharp(picture)
      .resize(240, 135, { fit: 'fill' })
      .extract({ left: 0, top: 0, width: 240, height: 45 })
      .extractChannel('green')
      .raw()
      .toBuffer();
  const [a, b] = await Promise.all([inkOf(first), inkOf(second)]);
  // With [200, 0] against [100, 100] the minima add up to 100 and the maxima to 300, a share of a
  // third. Two pictures without any green give 0 / 0, and NaN passes neither comparison.
  const total = (pick: typeof Math.min) => a.reduce((sum, ink, place) => sum + pick(ink, b[place] ?? 0), 0);

  return total(Math.min) / total(Math.max);
}

/** Asks the browser which font really supplied the glyphs of the one element that matches. */
async function expectDrawnIn(text: Locator, font: RegExp): Promise<void> {
  const session = await text.page().context().newCDPSession(text.page());
  await text.first().evaluate((element) => element.setAttribute('data-font-probe', ''));

  await expect(async () => {
    // The document is fetched anew on each try, as node ids hold only for the document they came
    // from. This call also switches on the DOM domain, which CSS.enable needs.
    const { root } = await session.send('DOM.getDocument');
    await session.send('CSS.enable');
    const { nodeId } = await session.send('DOM.querySelector', {
      nodeId: root.nodeId,
      selector: '[data-font-probe]',
    });
    const { fonts } = await session.send('CSS.getPlatformFontsForNode', { nodeId });

    // The array must match in length too, so one letter borrowed from a second font fails the
    // check. isCustomFont rules out a copy installed on the machine.
    expect(fonts).toMatchObject([{ familyName: expect.stringMatching(font), isCustomFont: true }]);
  }).toPass({ timeout: 15_000 });
}

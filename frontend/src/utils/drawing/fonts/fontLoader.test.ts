/*
 * Checks that loading a font for one output window waits for that window and the page alone. Fake
 * windows stand in for the outputs, each with a font load that stays pending until the test
 * delivers it.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { isFontAvailable, loadFont, shareFontsWith } from './fontLoader';

const LORA = { family: 'Lora', weight: 400, style: 'normal' };

/** An output window whose fonts arrive when told to. */
function openWindow() {
  const { promise, resolve } = Promise.withResolvers<FontFace[]>();
  const fonts = { check: vi.fn(() => false), load: () => promise };
  const owner = Object.defineProperty(document.implementation.createHTMLDocument(), 'fonts', {
    value: fonts,
  });
  // Sharing returns its own undo, which runs when the test ends. The loader's set of documents
  // outlives a test, so the window would otherwise stay in it.
  onTestFinished(shareFontsWith(owner));

  return {
    owner,
    deliver() {
      // The check has to pass before the load resolves, so that whoever waited finds the font
      // available.
      fonts.check.mockReturnValue(true);
      resolve([]);
    },
  };
}

test('a window waits for its own copy of a font, and never for that of a stalled window', async () => {
  const projector = openWindow();
  // This window never delivers, so a loader that waited for every window would hang here.
  openWindow();
  const onLoaded = vi.fn();
  loadFont(LORA, 'Amen', projector.owner).then(onLoaded);

  await loadFont(LORA, 'Amen');
  expect([isFontAvailable(LORA, 'Amen'), isFontAvailable(LORA, 'Amen', projector.owner)]).toEqual([
    true,
    false,
  ]);
  expect(onLoaded).not.toHaveBeenCalled();

  projector.deliver();
  await vi.waitFor(() => expect(onLoaded).toHaveBeenCalled());
  expect(isFontAvailable(LORA, 'Amen', projector.owner)).toBe(true);
});

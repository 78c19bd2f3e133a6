/*
 * Checks the font size, columns and scaled effects that fitTextToBox returns, with a simple layout
 * in place of the browser's. Before each test the font check is set to succeed and layOut takes
 * over getBoundingClientRect, so the expected sizes follow from plain arithmetic. Fitted sizes
 * stay cached from one test to the next, so a test that depends on measuring needs a request that
 * no earlier test has made.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { type FitRequest, fitTextToBox } from './fitTextToBox';

const fonts = { check: vi.fn(), load: vi.fn() };
let measurements = 0;

/** Sets every letter as a square of the font size. */
function layOut(this: HTMLElement): DOMRect {
  const size = Number.parseFloat(this.style.fontSize);
  const lengths = this.textContent.split('\n').map((line) => line.length * size);
  const width =
    this.style.width === 'max-content' ? Math.max(...lengths) : Number.parseFloat(this.style.width);
  const columns = Number(this.style.columnCount || 1);
  // A column is width / columns wide, so 20 letters at size 40, 800 pixels long, take 2 rows in a
  // single column of 400.
  const lines = lengths.reduce((count, length) => count + Math.ceil((length * columns) / width), 0);

  measurements += 1;
  return new DOMRect(0, 0, width, Math.ceil(lines / columns) * size);
}

beforeEach(() => {
  fonts.check.mockReturnValue(true);
  Object.defineProperty(document, 'fonts', { value: fonts, configurable: true });
  vi.spyOn(HTMLElement.prototype, 'getBoundingClientRect').mockImplementation(layOut);
});

const fit = (changes: Partial<FitRequest>) =>
  fitTextToBox({ text: 'x'.repeat(20), role: 'verse', width: 400, height: 80, fontSize: 72, ...changes });

// At the default 400 by 80, size 40 gives two rows, exactly 80 high, while 41 needs three. The
// lyric line stops at 960 / 20 = 48, just two thirds of 72, so it need not wrap; at a width of 600
// it would drop to 30, so it may.
test.each([
  ['a text that fits keeps its size', { text: 'short' }, 72, false],
  ['a verse wraps and shrinks', {}, 40, false],
  ['marks take no room', { text: `**${'x'.repeat(20)}**` }, 40, false],
  ['a lyric line shrinks instead of wrapping', { role: 'song-lyric-line-2', width: 960 }, 48, false],
  ['but wraps before it is tiny', { role: 'song-lyrics', width: 600, height: 900 }, 72, false],
  [
    'and not where there is no room for more lines',
    { role: 'song-lyrics', width: 600, height: 40 },
    30,
    false,
  ],
  ['text bars take room', { lineBackground: { isEnabled: true, height: 10 } }, 30, false],
  ['free text is never shrunk', { role: 'plain-text' }, 72, false],
  [
    'a single line keeps a readable size in a box that is too low for it',
    { text: 'short', height: 10 },
    24,
    true,
  ],
  ['or its designed size, where that is smaller', { text: 'short', height: 10, fontSize: 20 }, 20, true],
  ['and the air around the words may leave it', { height: 44 }, 24, true],
  ['words that are too many stay in the box, at any size', { text: 'x'.repeat(200), height: 60 }, 10, true],
])('%s', (_name, changes, fontSize, overflows) => {
  expect(fit(changes)).toMatchObject({ fontSize, overflows });
});

test('a list that is too long is set in two columns, where these are drawn', () => {
  const list = { text: Array(8).fill('notice').join('\n'), role: 'slide-body', width: 800, height: 160 };

  // One column would need size 20 for its 8 rows, below the readable 24; two columns need 4 rows,
  // and 4 * 40 = 160.
  expect(fit(list)).toMatchObject({ columns: 2, fontSize: 40, overflows: false });
  // 24 notices make 12 rows a column: 12 * 13 = 156 fits, 12 * 14 = 168 does not.
  expect(fit({ ...list, text: `${list.text}\n`.repeat(3) })).toMatchObject({
    columns: 2,
    fontSize: 13,
    overflows: true,
  });
  expect(fit({ ...list, isClipped: true })).toMatchObject({ columns: 1, fontSize: 24, overflows: true });
  expect(fit({ ...list, lineBackground: { isEnabled: true, height: 5 } })).toMatchObject({ columns: 1 });
});

test('spacing, shadow and outline shrink with the font', () => {
  const shadow = { color: '#000', opacity: 1, radius: 8, offset: { x: 2, y: 4 } };

  expect(fit({ fontSize: 80, letterSpacing: 4, shadow, effectPadding: { x: 6, y: 6 } })).toMatchObject({
    scale: 0.5,
    letterSpacing: 2,
    shadow: { radius: 4, offset: { x: 1, y: 2 } },
    effectPadding: { x: 3, y: 3 },
  });
});

test('a fit waits for its font, and is then measured only once', () => {
  fonts.check.mockReturnValue(false);
  // The font family gives this request a cache key of its own; the designed size comes back
  // unmeasured and must not be cached.
  expect(fit({ fontFamily: 'Oswald' }).fontSize).toBe(72);
  expect(fonts.load).toHaveBeenCalledWith('normal normal 16px "Oswald"', expect.any(String));

  fonts.check.mockReturnValue(true);
  expect(fit({ fontFamily: 'Oswald' }).fontSize).toBe(40);

  measurements = 0;
  expect(fit({ fontFamily: 'Oswald' }).fontSize).toBe(40);
  expect(measurements).toBe(0);
});

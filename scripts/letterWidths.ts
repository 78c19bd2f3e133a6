// Measures the letters of every font that a post's picture may use, so that the picture can be laid out without being
// drawn. The result is committed. After a change of the fonts, run this again:
//   npx tsx --tsconfig tsconfig.tools.json scripts/letterWidths.ts
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { chromium } from '@playwright/test';
import { PRESET_FONT_ENTRIES } from '@shared/fonts/fontCatalog';
import { findBrowser } from '@shell/chromium/browser/findBrowser';

const OUTPUT = 'frontend/src/utils/sundayPosts/picture/letterWidths.json';

/** From the space to the tilde. */
const PRINTABLE = Array.from({ length: 95 }, (_, index) => String.fromCharCode(32 + index)).join('');

/** Each letter counts as often as it occurs. */
const ORDINARY_TEXT =
  'We do not have to carry the week alone. Grace meets us on a Monday morning, in the kitchen and in the car, long ' +
  'before we have found the right words for it. Ask one person how they are, and then stay for the answer. Hope is ' +
  'not a feeling that comes and goes; it is a promise that holds, even when we are too tired to hold on to it.';

function fontFile(googleId: string, weight: number): string {
  const variable = `node_modules/@fontsource-variable/${googleId}/files/${googleId}-latin-wght-normal.woff2`;
  const fixed = `node_modules/@fontsource/${googleId}/files/${googleId}-latin-${weight}-normal.woff2`;
  return readFileSync(existsSync(variable) ? variable : fixed, 'base64');
}

const browser = await chromium.launch({ executablePath: findBrowser() });
const page = await browser.newPage();

/** In thousandths of the font's size. */
async function measure(googleId: string, weight: number): Promise<{ average: number; letters: string }> {
  const widths = await page.evaluate(
    async ({ data, weight, letters }) => {
      const family = `measured-${document.fonts.size}`;
      const face = new FontFace(family, `url(data:font/woff2;base64,${data})`, { weight: '100 900' });
      document.fonts.add(await face.load());

      const context = new OffscreenCanvas(1, 1).getContext('2d');
      if (!context) throw new Error('There is no canvas');
      context.font = `${weight} 1000px ${family}`;
      return letters.map((letter) => Math.round(context.measureText(letter).width));
    },
    { data: fontFile(googleId, weight), weight, letters: [...PRINTABLE] },
  );

  const ordinary = Array.from(ORDINARY_TEXT, (letter) => widths[letter.charCodeAt(0) - 32] ?? 0);
  const average = Math.round(ordinary.reduce((sum, width) => sum + width, 0) / ordinary.length);
  return { average, letters: widths.join(' ') };
}

const faces: Record<string, Awaited<ReturnType<typeof measure>>> = {};
for (const { family, googleId, weights } of PRESET_FONT_ENTRIES) {
  for (const weight of weights) faces[`${family}|${weight}`] = await measure(googleId, weight);
}
await browser.close();
writeFileSync(OUTPUT, `${JSON.stringify(faces, null, 2)}\n`);

// Paints the pictures of the sample service. They are committed, so this runs only when they change.
import { mkdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { chromium } from '@playwright/test';
import { findBrowser } from '@shell/chromium/browser/findBrowser';
import sharp from 'sharp';
import { HEIGHT, paintLandscape, WIDTH } from './landscape';
import { PICTURES, type Picture } from './pictures';

/**
 * Relative to the working directory, so the script has to be started in the project's root.
 */
const OUTPUT_FOLDER = 'resources/sample-service';

function fontFace(family: string): string {
  const file = new URL(
    import.meta.resolve(`@fontsource-variable/${family}/files/${family}-latin-wght-normal.woff2`),
  );
  // The font travels inside the page, because a page set from a string has no folder from which to
  // load one.
  return `@font-face { font-family: ${family}; font-weight: 100 900; src: url(data:font/woff2;base64,${readFileSync(file, 'base64')}); }`;
}

const STYLES = `
  ${fontFace('inter')}
  ${fontFace('cormorant-garamond')}
  * { margin: 0; }
  svg, main { position: fixed; inset: 0; }
  main { display: grid; place-content: center; text-align: center; color: #fff; font-family: inter; }
  header { font-size: 36px; font-weight: 600; letter-spacing: 0.3em; text-transform: uppercase; color: #ffe3b8; }
  .greeting { bottom: 330px; text-shadow: 0 4px 48px rgb(0 0 0 / 0.3); }
  .greeting h1 { font: 600 264px/1.1 cormorant-garamond; letter-spacing: -0.015em; }
  .guide { bottom: 220px; gap: 28px; }
  .guide h1 { font-size: 132px; font-weight: 700; line-height: 1.1; letter-spacing: -0.035em; }
  .guide p { max-width: 1200px; margin: auto; font-size: 52px; line-height: 1.35; color: #dcdcf5; text-wrap: balance; }
`;

function pageOf({ scene, words }: Picture): string {
  // Both the landscape and the words are fixed to the whole window, so the words must come second
  // to lie on top.
  const text =
    words &&
    `<main class="${words.style}"><header>${words.above}</header><h1>${words.headline}</h1><p>${words.below ?? ''}</p></main>`;
  return `<style>${STYLES}</style>${paintLandscape(scene)}${text ?? ''}`;
}

const browser = await chromium.launch({ executablePath: findBrowser() });
/**
 * The viewport is as large as the canvas, so one SVG unit becomes one pixel and the screenshot
 * needs no cropping.
 */
const page = await browser.newPage({ viewport: { width: WIDTH, height: HEIGHT } });
mkdirSync(OUTPUT_FOLDER, { recursive: true });

// One page serves all pictures in turn, each replacing the content of the one before.
for (const [file, picture] of Object.entries(PICTURES)) {
  await page.setContent(pageOf(picture));
  // Without this wait, the screenshot could catch the words in a fallback font.
  await page.evaluate(() => document.fonts.ready);
  await sharp(await page.screenshot())
    .jpeg({ quality: 90 })
    .toFile(join(OUTPUT_FOLDER, file));
}

// An open browser would keep the script from ending.
await browser.close();

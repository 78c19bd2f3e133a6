// Paints the pictures of the posts that the stand-in's church has, over the backgrounds that are painted already.
import { mkdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { chromium } from '@playwright/test';
import { findBrowser } from '@shell/chromium/browser/findBrowser';
import sharp from 'sharp';
import { POST_TYPE_LAYOUT } from '@/utils/sundayPosts/picture/postWords';
import { SAMPLE_POSTS, samplePictureFile } from '../../devcloud/posts/sampleWeek';

const FOLDER = 'devcloud/posts';
const OUTPUT_FOLDER = join(FOLDER, 'samplePictures');

/**
 * Puts the file into the page itself as base64, so the page need not be able to reach the disk.
 */
const dataUrl = (type: string, file: string | URL) =>
  `url(data:${type};base64,${readFileSync(file, 'base64')})`;
const fontFace = (family: string) => {
  // import.meta.resolve answers with a string, and readFileSync would take a "file:" string for a
  // plain path, so it is made a URL object.
  const file = new URL(
    import.meta.resolve(`@fontsource-variable/${family}/files/${family}-latin-wght-normal.woff2`),
  );
  return `@font-face { font-family: ${family}; font-weight: 100 900; src: ${dataUrl('font/woff2', file)}; }`;
};

/**
 * The dark veil of `main::before` is positioned, so the text and the rule must be positioned too;
 * otherwise the veil would be painted over them.
 */
const STYLES = `
  ${fontFace('lora')}
  ${fontFace('source-sans-3')}
  * { margin: 0; }
  main { position: fixed; inset: 0; display: grid; place-content: center; gap: 48px; padding: 86px;
    background-size: cover; text-align: center; color: #fff; text-shadow: 0 0 24px rgb(0 0 0 / 0.4); }
  main::before { content: ""; position: fixed; inset: 0; background: rgb(0 0 0 / 0.28); }
  p, hr, small { position: relative; }
  p { font: 600 80px/1.3 lora; text-wrap: balance; }
  .long { font-size: 62px; }
  .light { font-weight: 400; }
  .left { justify-content: start; text-align: left; }
  .left hr { margin: 0; }
  hr { width: 130px; height: 4px; margin: auto; border: 0; background: #fff; opacity: 0.85; }
  small { font: 600 44px/1.25 source-sans-3; letter-spacing: 1px; }
`;

const browser = await chromium.launch({ executablePath: findBrowser() });
/**
 * The same size as the tall backgrounds, so `cover` neither scales nor crops them.
 */
const page = await browser.newPage({ viewport: { width: 1080, height: 1350 } });
mkdirSync(OUTPUT_FOLDER, { recursive: true });

for (const post of SAMPLE_POSTS) {
  const { type, pictureText, titleBold, reference, backgroundId } = post;
  const { align, hasAccentRule } = POST_TYPE_LAYOUT[type];
  const background = dataUrl('image/jpeg', join(FOLDER, 'backgrounds', `${backgroundId}-tall.jpg`));
  // Only the first occurrence is made bold. The paragraph then also gets `light`, which drops the
  // other words from weight 600 to 400 so that the bold ones stand out.
  const words = titleBold ? pictureText.replace(titleBold, `<b>${titleBold}</b>`) : pictureText;
  // Above 90 characters the font goes from 80 to 62 pixels; a text of exactly 90 keeps the large
  // one.
  const style = `${pictureText.length > 90 ? 'long' : ''} ${titleBold ? 'light' : ''}`;
  // An empty reference leaves out the accent rule as well, which would otherwise stand under the
  // words with nothing after it.
  const line = reference && `${hasAccentRule ? '<hr>' : ''}<small>${reference}</small>`;
  await page.setContent(
    `<style>${STYLES}main { background-image: ${background}; }</style><main class="${align}"><p class="${style}">${words}</p>${line}</main>`,
  );
  // A font starts to load only when the page's text needs it, even from a data URL. Without this
  // wait the screenshot could show a fallback font.
  await page.evaluate(() => document.fonts.ready);
  await sharp(await page.screenshot())
    .jpeg({ quality: 82, mozjpeg: true })
    .toFile(join(OUTPUT_FOLDER, samplePictureFile(post)));
}
await browser.close();

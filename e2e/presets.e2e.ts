import { existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from '@playwright/test';
import {
  createSlideContent,
  createSongContent,
  createVerseContent,
} from '@shared/presets/content/contentFactories';
import type { ContentRecord } from '@shared/presets/content/contentRecord';
import { shownTexts } from '@shared/presets/testing/presetOf';
import { contentToPayload } from '@shared/timeline/contentToPayload';
import type { SlideKind } from '@shared/timeline/slide';
import type {} from '@/stores/unifiedStore';
import { expect, test } from './harness/test';

/** The service's slide of a kind that lies nearest its top, as it is held ready for the outputs. */
async function readySlide(page: Page, kind: SlideKind) {
  const slide = await page.evaluate((kind) => {
    const { timelineOrder, slides } = __unifiedStore().timeline;
    return timelineOrder.map((id) => slides.get(id)).find((candidate) => candidate?.kind === kind);
  }, kind);
  const { presetId, nodes, streamNodes } = slide?.mergedData ?? {};
  return { presetId, nodes, main: shownTexts(nodes), stream: shownTexts(streamNodes) };
}

function addSlide(page: Page, kind: SlideKind, presetId: string, content: ContentRecord): Promise<unknown> {
  const payload = contentToPayload(content) ?? undefined;
  const slide = { id: '', kind, presetId, layout: payload?.layout, payload };
  return page.evaluate((slide) => __unifiedStore().timeline.insertSlide(slide, 0), slide);
}

const notice = createSlideContent({ body: 'Tea is served in the hall' });
const hymn = { title: 'Be Thou My Vision', copyright: '© Hymn Trust', ccli: '30639' };

test('with no stored presets, each kind of slide has its words in a built-in design and its twin', async ({
  app,
}) => {
  await app.launch();
  await app.quit();
  rmSync(join(app.dataFolder, 'presets'), { recursive: true });

  const page = await app.launch();
  await addSlide(page, 'slide', 'gone', notice);
  await addSlide(page, 'songTitle', 'gone', createSongContent(hymn));
  await addSlide(page, 'songLyrics', 'gone', createSongContent({ ...hymn, lyrics: 'O Lord of my heart' }));
  await addSlide(page, 'verse', 'gone', createVerseContent({ text: 'Jesus wept.', reference: 'John 11:35' }));

  for (const [kind, presetId, texts] of [
    ['verse', 'builtin-scripture', { verse: 'Jesus wept.', 'verse-address': 'John 11:35' }],
    ['songLyrics', 'builtin-song', { 'song-lyrics': 'O Lord of my heart' }],
    ['songTitle', 'builtin-song', { 'song-copyright': '© Hymn Trust | CCLI: 30639\nUsed by Permission.' }],
    ['slide', 'builtin-slide', { 'slide-body': 'Tea is served in the hall' }],
  ] as const) {
    await expect.poll(() => readySlide(page, kind)).toMatchObject({ presetId, main: texts, stream: texts });
  }
});

test('an old-format file is backed up, migrated and used, and a broken one harms nothing', async ({
  app,
}) => {
  const old = { name: 'Notices', styles: [{ x: 192, y: 108, width: 1536, height: 864, fontSize: 72 }] };
  const inData = (...path: string[]) => join(app.dataFolder, ...path);
  mkdirSync(inData('presets'));
  writeFileSync(inData('presets', 'notices.json'), JSON.stringify(old));
  writeFileSync(inData('presets', 'broken.json'), 'not JSON');

  const page = await app.launch();
  await addSlide(page, 'slide', 'notices', notice);

  await expect
    .poll(() => readySlide(page, 'slide'))
    .toMatchObject({
      presetId: 'notices',
      nodes: [{ text: 'Tea is served in the hall', x: 0.1, width: 0.8, fontSize: 72 }],
    });
  expect(JSON.parse(readFileSync(inData('presets_legacy', 'notices_1.0.json'), 'utf8'))).toEqual(old);
  expect(existsSync(inData('presets', 'broken.json'))).toBe(true);
});

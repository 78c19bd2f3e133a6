/*
 * Measures the library panel with 5,000 songs and 2,000 media items: opening a tab, scrolling, and
 * typing a search. Songs are computed from their numbers, so each run has the same texts, and a
 * lowercase copy of them here tells how many results a query must show. The media folders are
 * written before the launch, while the songs are added through the running page.
 */
import { join } from 'node:path';
import { writeFiles } from '@backend/testing/writeFiles';
import sharp from 'sharp';
import { App } from '../e2e/harness/App';
import { fillLibrary, libraryCards, libraryPanel, openTab, songOf } from '../e2e/support/browser';
import { skipSampleService } from '../e2e/support/liveService';
import { firstCardHas, msUntilDrawn } from './browser/pageTimer';
import { median, percentile, report } from './harness/measure';

const WORDS =
  'grace mercy glory river mountain shepherd morning faithful kingdom wonder anchor harvest praise'.split(
    ' ',
  );

/**
 * The same seed gives the same line. Seed 5 starts with (5 * 3 + 5) % 13 = 7, "faithful", then (5
 * * 4 + 2) % 13 = 9, "wonder".
 */
const lineOf = (seed: number) =>
  Array.from({ length: 7 }, (_, place) => WORDS[(seed * (place + 3) + (seed >> place)) % WORDS.length]).join(
    ' ',
  );

const songs = Array.from({ length: 5000 }, (_, number) => {
  // Each song takes 32 seeds of its own: song 1 has 32 to 63. The query made from seed 77,777 is
  // thus a line of song 2430, as 2430 * 32 + 17 = 77,777.
  const slides = Array.from({ length: 8 }, (_, slide) =>
    [0, 1, 2, 3].map((line) => lineOf(number * 32 + slide * 4 + line)).join('\n'),
  );
  return songOf(`Hymn ${number}`, ...slides);
});

const searchedTexts = songs.map(({ title, slides }) =>
  [title, slides.flatMap(({ lines }) => lines).join(' ')].join('\n').toLowerCase(),
);

const app = new App();
skipSampleService(app);

const thumbnail = await sharp({ create: { width: 640, height: 360, channels: 3, background: 'teal' } })
  .webp()
  .toBuffer();
for (let number = 0; number < 2000; number++) {
  const master = { file: 'original.jpg', bytes: 6, sha256: null };
  writeFiles(join(app.dataFolder, 'media-library', `item${number}`), {
    'original.jpg': 'master',
    'thumb4.webp': thumbnail,
    'item.json': JSON.stringify({ schemaVersion: 1, name: `Photo ${number}.jpg`, parts: { master } }),
  });
}

const page = await app.launch();
await fillLibrary(page, songs);
// Opening the Media tab is to be timed with all items loaded, not while they are still being read.
await page.waitForFunction(() => __unifiedStore().media.itemsLoaded);

async function measureOpening(tab: 'Songs' | 'Media', what: string, card: string): Promise<void> {
  const times: number[] = [];
  for (let run = 0; run < 5; run++) {
    // Leaving for Slides first makes each run a real opening.
    await openTab(page, 'Slides');
    times.push(await msUntilDrawn(page, 'click', () => openTab(page, tab), firstCardHas(card)));
  }

  report(`opening a tab of ${what}, slowest of 5`, Math.max(...times), 'ms', { atMost: 200 });
}

async function measureScrolling(what: string): Promise<void> {
  await libraryCards(page).first().hover();

  const frames = await libraryPanel(page)
    .locator('[data-flip-container]')
    .evaluate(async (list) => {
      const times: number[] = [];
      let last = await new Promise(requestAnimationFrame);

      // Takes 240 frames of 60 pixels, 14,400 in all. The frame awaited before the loop only gives
      // the first difference its start.
      while (times.length < 240) {
        list.scrollTop += 60;
        const now = await new Promise(requestAnimationFrame);
        times.push(now - last);
        last = now;
      }
      return times;
    });

  report(`a frame while scrolling ${what}, p95`, percentile(frames, 95), 'ms', { atMost: 33 });
}

async function measureTyping(): Promise<void> {
  const search = libraryPanel(page).getByRole('searchbox');
  const times: number[] = [];

  for (const query of ['hymn 4821', lineOf(77_777), `${lineOf(5)} and then words that no song has`]) {
    await search.fill('');

    for (const [index, key] of [...query].entries()) {
      const typed = query.slice(0, index + 1);
      // Spaces at the ends do not count, so "hymn " expects as many songs as "hymn". For "hymn 48"
      // it is 111: number 48, 480 to 489, and 4800 to 4899.
      const count = searchedTexts
        .filter((text) => text.includes(typed.trim()))
        .length.toLocaleString('en-US');
      const isShown = `document.querySelector('[role="tabpanel"] span[role="status"]').textContent.startsWith('${count} song')`;
      times.push(await msUntilDrawn(page, 'keydown', () => search.press(key), isShown));
    }
  }

  report('a keystroke to its results among 5,000 songs, median', median(times), 'ms');
  report('the same, p95', percentile(times, 95), 'ms', { atMost: 50 });
}

try {
  await measureOpening('Media', '2,000 media items', 'Photo');
  await measureScrolling('media');
  await measureOpening('Songs', '5,000 songs', 'Hymn');
  await measureScrolling('songs');
  await measureTyping();
} finally {
  await app.dispose();
}

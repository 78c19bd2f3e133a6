/*
 * Measures how the program copes with one long song. The cutting and labelling functions run
 * directly in this process first; after that a real app, signed in to a cloud started here, takes
 * the same text in its editor. The steps on the page build on each other: the first dictionary
 * count needs an editor that has not been opened yet, the typing needs the inserted song, and
 * Smart Split works on what the typing left behind.
 */
import { DevCloud } from '@devcloud/DevCloud';
import { detectSections } from '@shared/song/labelling/detectSections';
import { ensurePronunciations } from '@shared/song/phonetics/pronunciation';
import { chunkBlockIntoSlides } from '@shared/song/text/blocksToSlides';
import { App } from '../e2e/harness/App';
import { signInQuickly } from '../e2e/support/account';
import { skipSampleService } from '../e2e/support/liveService';
import { openNewSong, previewSlides } from '../e2e/support/songs';
import { median, percentile, report, sampleMs } from './harness/measure';
import { madeUpSong } from './harness/songs';

const TYPED = ' and all the people said amen, and again they sang it';
/** Longer than the preview waits, so that its redrawing falls among the keys. */
const PAUSE_AFTER_WORD_MS = 350;

/**
 * Nine made-up songs are strung together, and the first 50 stanzas of them are kept.
 */
const stanzas = Array.from({ length: 9 }, (_, index) => madeUpSong(index).slides)
  .flat()
  .slice(0, 50);
const text = stanzas.map(({ section, lines }) => [`[${section}]`, ...lines].join('\n')).join('\n\n');

await ensurePronunciations();
/**
 * `$` with the `m` flag matches at each line end, so in run 3 a line that ends in a letter gains
 * three spaces. A heading such as `[verse]` stays as it is, because `]` is not a word character.
 */
const analyses = await sampleMs(9, (run) => {
  // Other spacing in each run, so that no stanza's cut is remembered from the one before.
  const slides = chunkBlockIntoSlides(text.replace(/(?<=\w)$/gm, ' '.repeat(run)));
  detectSections(slides, { stanzaOf: slides.map((_, at) => at) });
});
report('cutting and labelling a 200-line song, median of 9', median(analyses), 'ms', { atMost: 50 });

const app = new App();
const cloud = await DevCloud.start();
await app.joinCloud(cloud);
skipSampleService(app);
const page = await signInQuickly(app, cloud);

/**
 * The count covers everything since the page loaded, so the second reading includes the first.
 */
const dictionaryLoads = () =>
  page.evaluate(
    `performance.getEntriesByType('resource').filter(({ name }) => /pronouncing/.test(name)).length`,
  );
report('loads of the dictionary at start', Number(await dictionaryLoads()), 'loads', { atMost: 0 });

await openNewSong(page);
report('loads of the dictionary once the editor is open', Number(await dictionaryLoads()), 'loads', {
  atLeast: 1,
});

// The whole song stays in one text box, which is the most that a key can have to redraw.
await page.keyboard.insertText(text);
// `nth` counts from zero: with 50 stanzas this waits for a 51st slide in the preview.
await previewSlides(page).nth(stanzas.length).waitFor();

// An event's `timeStamp` and `performance.now()` share one clock. The timeout set within the
// animation frame runs after that frame's own work, so the drawing is part of the time.
await page.evaluate(`window.keyTimes = [];
  addEventListener('keydown', ({ timeStamp }) => {
    requestAnimationFrame(() => setTimeout(() => keyTimes.push(performance.now() - timeStamp)));
  }, true)`);
// One call for each key, because `type` takes a single delay for all of its text.
for (const key of TYPED) await page.keyboard.type(key, { delay: key === ' ' ? PAUSE_AFTER_WORD_MS : 60 });

const keyTimes = await page.evaluate<number[]>('keyTimes');
report('a keystroke in a 200-line song until it is drawn, p95', percentile(keyTimes, 95), 'ms', {
  atMost: 33,
});

/** From the click until the lyrics are cut, and back again for the next time. */
async function timeSmartSplit(): Promise<number> {
  // The clock runs inside the page, which keeps the test's own messages out of the figure. The
  // first look comes after 20 ms, so that the heading has time to change to its splitting text; no
  // result can be shorter than that.
  const ms = await page.evaluate<number>(`new Promise((resolve) => {
    const start = performance.now();
    document.querySelector('[data-tour="lyriceditor.smart-split"]').click();
    const look = () => {
      const isSplitting = document.querySelector('[data-tour="lyriceditor.preview"] h3').textContent.includes('Splitting');
      if (isSplitting) setTimeout(look);
      else resolve(performance.now() - start);
    };
    setTimeout(look, 20);
  })`);
  await page.locator('[data-tour="lyriceditor.undo"]').click();
  return ms;
}

const splits: number[] = [];
for (let run = 0; run < 5; run++) splits.push(await timeSmartSplit());
report('Smart Split of a 200-line song, median of 5', median(splits), 'ms', { atMost: 500 });

await app.dispose();
await cloud.close();

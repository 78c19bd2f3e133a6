/*
 * Fills the running app with a large service, then times it at three depths: single store actions
 * inside the page, a whole save called from the test process, and the database opened directly on
 * the app's data folder. The stages share one service and run in that order, so what the actions
 * change is part of what is later saved and loaded.
 */
import { readdirSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { TimelineDatabase } from '@backend/db/timelineDb/TimelineDatabase';
import { setAppPaths } from '@backend/utils/appPaths';
import type { Page } from '@playwright/test';
import type {} from '@/stores/unifiedStore';
import { App } from '../e2e/harness/App';
import { median, report, sampleMs } from './harness/measure';

/**
 * An odd count makes the median one of the samples: the eighth of fifteen, by size.
 */
const RUNS = 15;

/** 1,000 slides: 50 songs of ten slides, and 500 verses. */
function buildService(page: Page): Promise<void> {
  return page.evaluate(async () => {
    const { clearAllSlides, createSongGroup, insertSlide } = __unifiedStore().timeline;
    const lines = ['Amazing grace, how sweet the sound', 'That saved a wretch like me'];
    // Nine slides a song make 50 × 9 + 500 = 950, so the later check for at least 1000 relies on
    // each song group bringing one more.
    const slides = Array.from({ length: 9 }, (_, index) => ({ id: `${index}`, lines }));

    clearAllSlides();
    for (let song = 0; song < 50; song++) await createSongGroup({ title: `Hymn ${song}`, slides }, 0);
    for (let verse = 0; verse < 500; verse++) {
      insertSlide(
        { id: '', kind: 'verse', presetId: '', ref: `Psalm 119:${verse}`, content: lines.join(' ') },
        0,
      );
    }
    await __unifiedStore().timeline.saveTempSlides();
  });
}

async function measureActions(page: Page): Promise<void> {
  const times = await page.evaluate(async (runs) => {
    const samples: Record<string, number[]> = {};

    for (let run = 0; run < runs; run++) {
      for (const name of ['insert', 'update', 'reorder', 'group', 'rename', 'expand', 'ungroup', 'remove']) {
        const { timeline } = __unifiedStore();
        // Read anew for each action, since the one before may have changed the order: rename,
        // expand and ungroup take as `first` what group has put at position 0.
        const [first = '', second = ''] = timeline.timelineOrder;

        const startedAt = performance.now();
        if (name === 'insert')
          timeline.insertSlide({ id: '', kind: 'verse', presetId: '', content: 'Rejoice.' }, 0);
        if (name === 'update') timeline.updateSlide(first, { layout: 'verse' });
        if (name === 'reorder') timeline.reorderSlides(0, 200);
        if (name === 'group') timeline.createGroup([first, second], 0);
        if (name === 'rename') timeline.renameGroup(first, 'Readings');
        if (name === 'expand') timeline.expandGroup(first);
        if (name === 'ungroup') timeline.ungroup(first);
        if (name === 'remove') timeline.removeSlide(first);
        samples[name] = [...(samples[name] ?? []), performance.now() - startedAt];

        // Lets the page reach its next frame, so that the eight actions do not run as one unbroken
        // block.
        await new Promise(requestAnimationFrame);
      }
    }
    return samples;
  }, RUNS);

  for (const [name, samples] of Object.entries(times))
    report(`store action "${name}", median`, median(samples), 'ms', { atMost: 4 });
}

async function measureDatabase(userData: string): Promise<void> {
  setAppPaths({ appRoot: userData, userData, isPackaged: false });
  const db = TimelineDatabase.getInstance();
  const timeline = db.loadTimeline();

  report('slides in the service', timeline.slides.size, 'slides', { atLeast: 1000 });
  report('save, median', median(await sampleMs(RUNS, () => db.saveTimeline(timeline))), 'ms', { atMost: 60 });
  report('load, median', median(await sampleMs(RUNS, () => db.loadTimeline())), 'ms', { atMost: 60 });

  // Joins name and modification time, so a new or rewritten file gives a string that the earlier
  // list lacks, and counts.
  const fileTimes = () =>
    readdirSync(userData)
      .filter((name) => name.startsWith('timeline.'))
      .map((name) => `${name} ${statSync(join(userData, name)).mtimeMs}`);

  db.createCheckpoint();
  const before = fileTimes();
  db.createCheckpointIfChanged();
  report(
    'files written by an idle checkpoint',
    fileTimes().filter((file) => !before.includes(file)).length,
    'files',
    { atMost: 0 },
  );
  db.close();
}

const app = new App();
try {
  const page = await app.launch();
  await buildService(page);
  await measureActions(page);

  const saves = await sampleMs(RUNS, () => page.evaluate(() => __unifiedStore().timeline.saveTempSlides()));
  report('save from the page, bridge included, median', median(saves), 'ms');

  // The app has to let go of its data folder before this process opens the same database.
  await app.quit();
  await measureDatabase(app.dataFolder);
} finally {
  await app.dispose();
}

/*
 * Times an import of made-up songs in the running program, from opening the dialog to reading its
 * summary. Each call of measure has an App of its own: it fills the database and writes the
 * library to import before the launch, then imports through the page while long tasks are
 * collected there. The runs follow one another, and their figures are held against limits at the
 * end.
 */
import { libraryDatabasePath } from '@backend/db/libraryDb/libraryDatabase';
import { SongLibrary } from '@backend/services/library/SongLibrary';
import { writeOpenLpLibrary } from '@backend/services/smartImport/testing/sampleLibraries';
import { App } from '../e2e/harness/App';
import { openTab } from '../e2e/support/browser';
import { skipSampleService } from '../e2e/support/liveService';
import { importReviewed, openImportDialog, openLpFolder } from '../e2e/support/smartImport';
import { report, timeMs } from './harness/measure';
import { madeUpSong } from './harness/songs';

/** Without the numbers in their titles, which would make telling the songs apart too easy. */
function songsFrom(first: number, count: number) {
  // Digits become consonants one for one, so titles stay distinct: song 2000 ends in "dbbb".
  return Array.from({ length: count }, (_, index) => madeUpSong(first + index)).map((song) => ({
    ...song,
    title: song.title.replace(/\d/g, (digit) => 'bcdfgjklmp'.charAt(Number(digit))),
    metadata: { tags: ['imported-from-openlp'] },
  }));
}

async function measure(count: number, alreadyThere: number) {
  const app = new App();
  try {
    skipSampleService(app);
    const library = new SongLibrary(libraryDatabasePath(app.dataFolder));
    // Starting at `count` keeps the two sets apart: with 2,000 to import and 5,000 present, these
    // are songs 2000 to 6999.
    library.bulkUpsert(songsFrom(count, alreadyThere));
    library.close();

    writeOpenLpLibrary(
      openLpFolder(app),
      songsFrom(0, count).map(({ title, slides }) => ({
        title,
        verses: Object.fromEntries(slides.map(({ lines }, index) => [`v${index + 1}`, lines.join('\n')])),
      })),
    );

    const page = await app.launch();
    await openTab(page, 'Songs');
    const longTasks = await page.evaluateHandle(() => {
      // The first 0 is the answer when no long task occurs, as Math.max of nothing would be
      // -Infinity. The observer goes on adding to this same array, which is read through its
      // handle after the import.
      const durations = [0];
      new PerformanceObserver((list) =>
        durations.push(...list.getEntries().map(({ duration }) => duration)),
      ).observe({ type: 'longtask' });
      return durations;
    });

    const ms = await timeMs(async () => {
      const dialog = await openImportDialog(page);
      await dialog.getByRole('button', { name: 'Continue' }).click();
      const summary = await (await importReviewed(dialog)).innerText();
      // A run in which fewer songs were added, for instance because some were taken for
      // duplicates, throws instead of passing as a fast one.
      if (!summary.startsWith(`${count.toLocaleString('en-US')} songs added`)) throw new Error(summary);
    });
    return { seconds: ms / 1000, longestTask: Math.max(...(await longTasks.jsonValue())) };
  } finally {
    await app.dispose();
  }
}

const fresh = await measure(2000, 0);
const double = await measure(4000, 0);
const intoFull = await measure(2000, 5000);

report('read and save 2,000 songs', fresh.seconds, 's', { atMost: 10 });
// A ratio near 2 means that time grows in step with the songs. If 2,000 take 4 s, then 4,000 may
// take 8.8 s.
report('4,000 songs against 2,000', double.seconds / fresh.seconds, 'times', { atMost: 2.2 });
report('2,000 songs into a library of 5,000', intoFull.seconds, 's', { atMost: 10 });
report('longest page task', Math.max(fresh.longestTask, intoFull.longestTask), 'ms', { atMost: 200 });

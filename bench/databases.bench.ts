import { cpSync } from 'node:fs';
import { join } from 'node:path';
import { libraryDatabasePath } from '@backend/db/libraryDb/libraryDatabase';
import { SongLibrary } from '@backend/services/library/SongLibrary';
import { TestHome } from '../e2e/harness/TestHome';
import { median, report, sampleMs, timeMs } from './harness/measure';
import { madeUpSong } from './harness/songs';

const home = new TestHome();

function fill(name: string, count: number): SongLibrary {
  const library = new SongLibrary(libraryDatabasePath(join(home.path, name)));
  library.bulkUpsert(Array.from({ length: count }, (_, index) => madeUpSong(index)));
  return library;
}

const small = fill('small', 50);
const large = fill('large', 5000);

// Taken in turns, so that both libraries meet the same moods of the machine.
const smallSaves: number[] = [];
const largeSaves: number[] = [];
for (let run = 0; run < 1000; run++) {
  const edited = { ...madeUpSong(run % 50), artist: `Edit ${run}` };
  smallSaves.push(await timeMs(() => small.upsert(edited)));
  largeSaves.push(await timeMs(() => large.upsert(edited)));
}

const smallSave = median(smallSaves);
const largeSave = median(largeSaves);
const list = median(await sampleMs(9, () => large.getAll()));
small.close();
large.close();

// A file is checked and backed up only at its first open in a process, so each run opens a fresh copy.
const opens: number[] = [];
for (let run = 0; run < 5; run++) {
  const copy = join(home.path, `copy-${run}`);
  cpSync(join(home.path, 'large'), copy, { recursive: true });
  opens.push(await timeMs(() => new SongLibrary(libraryDatabasePath(copy)).close()));
}

report('open 5,000 songs, with the check and a new backup', median(opens), 'ms', { atMost: 150 });
report('list 5,000 songs', list, 'ms', { atMost: 150 });
report('save one song among 5,000', largeSave, 'ms', { atMost: 5 });
report('that save against one among 50', largeSave / smallSave, 'times', { atMost: 1.25 });
home.remove();

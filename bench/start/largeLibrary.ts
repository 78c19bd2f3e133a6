/*
 * Fills a running program with songs, media items and presets, and leaves it running again with
 * its media loaded. The songs go in through the page; the media folders and the presets are
 * written straight into the data folder, which is why the program is quit in between. The caller
 * has the last quit to make.
 */
import { join } from 'node:path';
import { UnifiedPresetDatabase } from '@backend/db/presetDb/UnifiedPresetDatabase';
import { writeFiles } from '@backend/testing/writeFiles';
import { buildBuiltInPreset } from '@shared/presets/builtIn/builtInPresets';
import type { SongData } from '@shared/song/song';
import type { App } from '../../e2e/harness/App';

const SONGS = 5000;
const MEDIA_ITEMS = 2000;
const PRESETS = 200;

/**
 * Slide ids repeat from song to song, so they are unique only within one.
 */
function song(number: number): SongData {
  const lines = Array.from(
    { length: 4 },
    (_, line) => `Line ${line} of song ${number}, sung by the whole church`,
  );
  const slides = Array.from({ length: 8 }, (_, slide) => ({ id: `slide-${slide}`, lines }));

  return { id: `song-${number}`, title: `Song ${number}`, artist: 'Traditional', slides };
}

/** Gives a program that is running the library of a church that has used it for years, and quits it. */
export async function fillLibrary(app: App): Promise<void> {
  // Handed over as one string, so that Playwright need not walk through 40,000 slides.
  const songs = Array.from({ length: SONGS }, (_, number) => song(number));
  const saved = await app.page.evaluate(
    (json) => window.songLibraryAPI.bulkUpsert(JSON.parse(json)),
    JSON.stringify(songs),
  );
  if (!saved.success) throw new Error(saved.error);
  await app.quit();

  // `bytes` has to match the file written below: `master` is six characters long.
  const master = { file: 'original.jpg', bytes: 6, sha256: null };
  for (let number = 0; number < MEDIA_ITEMS; number++) {
    writeFiles(join(app.dataFolder, 'media-library', `item${number}`), {
      'original.jpg': 'master',
      'thumb4.webp': 'x'.repeat(100),
      'item.json': JSON.stringify({ schemaVersion: 1, name: `Photo ${number}.jpg`, parts: { master } }),
    });
  }

  const presets = new UnifiedPresetDatabase(app.dataFolder);
  for (let number = 0; number < PRESETS; number++) {
    await presets.files.writePresetFile(`preset-${number}`, {
      ...buildBuiltInPreset('song'),
      name: `Design ${number}`,
    });
  }
  // Closed before the launch, so that the program opens the database with no other holder.
  presets.close();

  // The first launch after the copy indexes it, which is not what is measured.
  await app.launch();
  await app.page.evaluate(() => __unifiedStore().media.loadFromDisk());
}

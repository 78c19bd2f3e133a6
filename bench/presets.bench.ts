/*
 * Measures the preset library at 500 presets, the fitting of long text in the app's page, and a
 * pass over designs from the store. The library is bootstrapped twice, and reads are counted only
 * the second time. The text fit runs in a page, from a script that is bundled for it. The parts
 * run one after another, so none slows down another.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { UnifiedPresetDatabase } from '@backend/db/presetDb/UnifiedPresetDatabase';
import { bootstrapPresets } from '@backend/services/presets/bootstrapPresets';
import { buildBuiltInPreset } from '@shared/presets/builtIn/builtInPresets';
import { denormalizeNode, PROJECTOR_CANVAS_SIZE } from '@shared/presets/canvas';
import { SAMPLE_CONTENT } from '@shared/presets/roles/sampleContent';
import { App } from '../e2e/harness/App';
import { TestHome } from '../e2e/harness/TestHome';
import { bundlePageScript } from '../scripts/build/bundles';
import { median, report, sampleMs, timeMs } from './harness/measure';
import { measureStore } from './presets/measureStore';

const PRESET_COUNT = 500;
const WORDS = ['Advent', 'Easter', 'Grace', 'Harvest', 'Evening'];

const design = buildBuiltInPreset('scripture');

async function measureLibrary(): Promise<void> {
  const home = new TestHome();
  const library = new UnifiedPresetDatabase(home.dataFolder);
  // The names go round the five words: index 7 gives 7 % 5 = 2, so "Grace 7". One name in five,
  // 100 in all, therefore contains the "gra" searched for below.
  for (let index = 0; index < PRESET_COUNT; index++) {
    await library.files.writePresetFile(`preset-${index}`, {
      ...design,
      name: `${WORDS[index % WORDS.length]} ${index}`,
    });
  }
  report(`first launch with ${PRESET_COUNT} presets`, await timeMs(() => bootstrapPresets(library)), 'ms');
  library.close();

  let reads = 0;
  // Bound to its object, because the counter below calls it as a plain function.
  const read = library.files.read.bind(library.files);
  // Put in place after the first launch, whose reads are thus left out. Each call is still passed
  // on, so the launch behaves as usual.
  library.files.read = (id) => {
    reads += 1;
    return read(id);
  };
  report('a later launch', await timeMs(() => bootstrapPresets(library)), 'ms');
  report('read by that launch', reads, 'documents', { atMost: 0 });

  const search = () => library.rows.search({ searchQuery: 'gra' });
  report('found by a search', search().length, 'presets', { atLeast: PRESET_COUNT / WORDS.length });
  report('that search', median(await sampleMs(50, search)), 'ms', { atMost: 10 });

  library.close();
  home.remove();
}

async function measureTextFit(): Promise<void> {
  const verseBox = design.nodes.find((node) => node.role === 'verse');
  if (!verseBox) throw new Error('The built-in design has no verse box');

  const app = new App();
  try {
    const script = join(app.home.path, 'fitProbe.js');
    await bundlePageScript('bench/presets/fitProbe.ts', script);
    const page = await app.launch();
    // The wrapping function keeps the script's own declarations out of the page's global scope,
    // while `timeTextFits` is set on `globalThis` and stays reachable. The line break keeps a
    // comment at the script's end from swallowing the closing brace.
    await page.evaluate(`(() => {${readFileSync(script, 'utf8')}\n})()`);

    // As long as the longest verse of the Bible, and each different, so that none is answered from the cache.
    const texts = Array.from(
      { length: 60 },
      (_, index) => `${index} ${`${SAMPLE_CONTENT.verse} `.repeat(4)}`,
    );
    // `timeTextFits` expects its box in pixels, here those of the projector's canvas.
    const box = denormalizeNode(verseBox, PROJECTOR_CANVAS_SIZE);
    const fits = await page.evaluate(([box, texts]) => timeTextFits(box, texts), [box, texts] as const);

    // A box set at 80 px, for example, must come down to 79 or less, which shows that the text
    // really had to be shrunk.
    report('a long verse shrinks to', fits[0]?.fontSize ?? Number.NaN, 'px', {
      atMost: (box.fontSize ?? 0) - 1,
    });
    report('an uncached text fit', median(fits.map(({ ms }) => ms)), 'ms', { atMost: 4 });
  } finally {
    await app.dispose();
  }
}

await measureLibrary();
await measureTextFit();
await measureStore();

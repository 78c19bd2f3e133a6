/*
 * Times searches in the running app, from the input event to the frame that shows the right first
 * card, and then the adding of a long psalm to the timeline. References and plain words go through
 * the same loop but have limits of their own, since a word search may take longer.
 */
import { App } from '../e2e/harness/App';
import { libraryCard, libraryPanel, pressOnCard } from '../e2e/support/browser';
import { firstCardHas, msUntilDrawn } from './browser/pageTimer';
import { percentile, report } from './harness/measure';

/** What is typed, and how the first card's name then begins. */
const REFERENCES = {
  'jhon 3 16': 'Verse John 3:16',
  'ps 119': 'Passage Psalm 119',
  'phillipians 4:13': 'Verse Philippians 4:13',
  'Rom 8:38-9:2': 'Passage Romans 8:38-9:2',
  '1 cor 13': 'Passage 1 Corinthians 13',
};
const WORDS = ['my shepherd', 'the', 'love one another', 'and the lord said', 'grace', 'jesus wept'];

const app = new App();
const page = await app.launch();
const search = libraryPanel(page).getByRole('searchbox');

async function p95Of(queries: Array<[query: string, isDone: string]>): Promise<number> {
  const times: number[] = [];

  for (let round = 0; round < 8; round++) {
    for (const [query, isDone] of queries) {
      // Each word search waits for the same "Verse" card, which the results of the previous query
      // would satisfy at once. So the box is emptied, and the list of books must be back, before
      // the next query is timed.
      await search.fill('');
      await libraryPanel(page).getByRole('button', { name: 'Genesis' }).waitFor();
      times.push(await msUntilDrawn(page, 'input', () => search.fill(query), isDone));
    }
  }
  return percentile(times, 95);
}

try {
  const referenceMs = await p95Of(
    Object.entries(REFERENCES).map(([query, card]) => [query, firstCardHas(card)]),
  );
  report('a reference to its cards, p95', referenceMs, 'ms', { atMost: 50 });
  report(
    'a word search to its cards, p95',
    await p95Of(WORDS.map((query) => [query, firstCardHas('Verse')])),
    'ms',
    { atMost: 80 },
  );

  await search.fill('Psalm 119');
  await libraryCard(page, 'Psalm 119').waitFor();
  const isOnTimeline = `document.querySelector('[data-panel="timeline"]').textContent.includes('Psalm 119')`;
  report(
    'Psalm 119 onto the timeline',
    await msUntilDrawn(page, 'click', () => pressOnCard(page, 'Psalm 119', 'Add'), isOnTimeline),
    'ms',
    { atMost: 300 },
  );
} finally {
  await app.dispose();
}

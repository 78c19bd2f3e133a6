/*
 * Holds the titles in the running program against those in the cloud, and puts each difference
 * into words. `findCloudFaults` goes round about once a second: it drains the usage events, has
 * `readTitles` collect both sides afresh and compares them in both directions with `surplus`. It
 * stops at the first pass without a fault, or with the faults of the last pass once the time is
 * up.
 */
import { setTimeout as delay } from 'node:timers/promises';
import { CHURCHES } from '@devcloud/churches';
import type { DevCloud } from '@devcloud/DevCloud';
import type { App } from '../../e2e/harness/App';
import { storedSongs } from '../../e2e/support/browser';
import { ownMedia } from './inspect';

const { teamId } = CHURCHES.grace;
const QUIET_LIMIT_MS = 180_000;

/** The titles of each kind here and in the cloud, which must be the same. */
async function readTitles({ page }: App, cloud: DevCloud): Promise<{ here: string[]; there: string[] }> {
  const library = cloud.services.sync.libraryOf(teamId);
  // A seat without a current service counts as one with no slides, so the parse below has
  // something to work on.
  const service = cloud.services.sync.seatOf(teamId, 'hall').current?.body ?? '{"slides":{}}';
  const cloudSlides: { title: string }[] = Object.values(JSON.parse(service).slides);

  // Decks that cannot be read count as none. Their titles then seem too much in the cloud, which
  // keeps the loop going until a later pass can read them.
  const other = await page.evaluate(async () => {
    const decks = await window.slideLibraryAPI.getAll();
    const slides = [...__unifiedStore().timeline.slides.values()];
    return [...(decks.ok ? decks.slides : []), ...slides].map(({ title = '' }) => title);
  });
  const songs = await storedSongs(page);
  const media = await ownMedia(page);

  // Presets are left out of the cloud's side, because nothing on this side gathers them.
  return {
    here: [...other, ...songs.map(({ title }) => title), ...media.map(({ name }) => name)],
    there: [
      ...cloudSlides,
      ...library.list().filter(({ kind }) => kind !== 'preset'),
      ...library.media.list(),
    ].map(({ title }) => title),
  };
}

/** What the first list has more of than the second. */
function surplus(titles: readonly string[], others: readonly string[]): string[] {
  // Counts copies, so that a doubled title shows although both sides have it: A, A, B against A, B
  // gives A, and the other way round gives nothing. A title is named once, however many copies are
  // extra.
  const countOf = (list: readonly string[], title: string) => list.filter((other) => other === title).length;
  return [...new Set(titles)].filter((title) => countOf(titles, title) > countOf(others, title));
}

/** Gives the engines time to finish, and answers what they have not brought to the cloud, or brought there twice. */
export async function findCloudFaults(
  app: App,
  cloud: DevCloud,
  eventIds: readonly string[],
): Promise<string[]> {
  const deadline = Date.now() + QUIET_LIMIT_MS;
  let faults: string[] = [];
  do {
    await delay(1000);
    await app.page.evaluate(() => window.appAPI.telemetry.drainNow());
    const { here, there } = await readTitles(app, cloud);
    const arrived = new Set(cloud.services.telemetry.events().map(({ event_id }) => event_id));
    // Events are matched by id, so one that arrives twice is no fault here.
    const missing = eventIds.filter((id) => !arrived.has(id)).length;
    const hasPosts = cloud.services.posts.churchOf(teamId).book.list({}).posts.length > 0;
    const hasSeat = await app.page.getByRole('button', { name: CHURCHES.grace.seats.hall }).isVisible();

    // Replaced on each pass and not added to, so a difference that sync has since settled is
    // forgotten.
    faults = [
      ...(hasSeat ? [] : ['The computer has lost its seat']),
      ...surplus(here, there).map((title) => `${title} is missing in the cloud`),
      ...surplus(there, here).map((title) => `${title} is too much in the cloud`),
      ...(missing > 0 ? [`${missing} usage events never arrived`] : []),
      ...(hasPosts ? [] : ['The service never got its posts']),
    ];
  } while (faults.length > 0 && Date.now() < deadline);
  return faults;
}

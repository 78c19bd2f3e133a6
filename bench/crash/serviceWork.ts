import { randomInt } from 'node:crypto';
import { setTimeout as delay } from 'node:timers/promises';
import { CHURCHES } from '@devcloud/churches';
import type { DevCloud } from '@devcloud/DevCloud';
import type { Page } from '@playwright/test';
import type { App } from '../../e2e/harness/App';
import type { Ledger } from './Ledger';
import { succeeds, type Work } from './work';

const SERVICE_MS = 30 * 60_000;

const { teamId } = CHURCHES.grace;
/** By its songs the program knows that a service goes on after a crash. */
const snapshot = {
  takenAt: Date.now(),
  items: [{ id: 'opening', kind: 'song' as const, title: 'Opening song', slideCount: 4 }],
};

const SENTENCES = 50;

let serial = 0;

/** The checklist of the service under way. */
async function tickOff({ page }: App, ledger: Ledger): Promise<void> {
  const itemId = `item-${serial++}`;
  const now = Date.now();
  const item = {
    itemId,
    ...{ groupId: null, sectionScope: null, coverage: null },
    ...{ firstActiveWallMs: now, lastActiveWallMs: now },
  };

  for (const state of ['PARTIAL', 'DONE'] as const) {
    await ledger.change(`checklist/${itemId}`, state, () =>
      succeeds(page.evaluate((item) => window.serviceLedgerAPI.setStateByUser({ item }), { ...item, state })),
    );
  }
}

/** Notes a slide in the record of the service, which every crash cuts into another sitting. */
async function airSlide({ page }: App, ledger: Ledger): Promise<void> {
  const entry = { at: Date.now(), slideId: `slide-${serial++}`, groupId: null, kind: 'slide' };

  await ledger.change(`aired/${entry.slideId}`, 'once', () =>
    succeeds(
      page.evaluate((request) => window.serviceRecordAPI.append(request), { entry, teamId, snapshot }),
    ),
  );
}

/** What a service leaves on this computer. */
export const SERVICE_WORK: Work[] = [tickOff, airSlide];

/** What only a computer in a cloud has to do. The cloud may be out of reach, and then refuses some of it. */
export function workInCloud(cloud: DevCloud, reportedEvents: string[]): Work[] {
  const designs = cloud.services.store.catalog.list().map(({ id }) => id);

  return [
    async function installDesign({ page }, ledger) {
      const id = designs[randomInt(designs.length)] ?? '';
      await ledger
        .change(`design/${id}`, 'installed', () =>
          succeeds(page.evaluate((id) => window.appAPI.store.downloadPreset(id), id)),
        )
        .catch(() => delay(100));
    },

    async function reportUsage({ page }) {
      const eventId = `event-${serial++}`;
      const event = { eventId, kind: 'slide.added', v: 1, timestamp: new Date().toISOString(), props: {} };
      await page.evaluate((event) => window.appAPI.telemetry.enqueue([event]), event);
      reportedEvents.push(eventId);
    },

    async function listen({ page }) {
      await page.evaluate(() => window.aiAPI.startListening());
      for (
        let said = 0;
        said < SENTENCES && cloud.services.listening.streams.at(-1)?.computer.isOpen;
        said++
      ) {
        cloud.services.listening.say(`And my point number ${serial++} is this`);
        await delay(randomInt(50));
      }
      await page.evaluate(() => window.aiAPI.stopListening());
    },

    /** Without the wait for a quiet moment. */
    async function sync({ page }) {
      await page.evaluate(() => window.librarySyncAPI.syncNow({ includeTimeline: true }));
      await page.evaluate(() => window.librarySyncAPI.pullNow());
      await delay(randomInt(300));
    },
  ];
}

/** Leaves the record of a service that has ended, whose posts are to be made through every crash. */
export async function holdService(page: Page): Promise<void> {
  const startedAt = Date.now();
  const endedAt = startedAt + SERVICE_MS;
  const entry = {
    ...{ at: startedAt, slideId: 'psalm', groupId: null, kind: 'verse' },
    ...{ ref: 'Psalm 23:1', version: 'KJV', licensed: false },
  };

  await succeeds(
    page.evaluate((request) => window.serviceRecordAPI.append(request), { entry, teamId, snapshot }),
  );
  await succeeds(
    page.evaluate((request) => window.serviceRecordAPI.finalize(request), {
      ...{ startedAt, endedAt, endReason: 'quiet' as const, countsAsService: true },
    }),
  );
}

import { join } from 'node:path';
import type { Page } from '@playwright/test';
import Database from 'better-sqlite3';
import type {} from '@/stores/unifiedStore';
import type { App } from '../harness/App';

export const SAMPLE_TITLES = [
  'Start here',
  'Welcome',
  'Psalm 121:1-2',
  'Matthew 11:28',
  'Amazing Grace',
  'Stay for coffee',
  'Go in peace',
];

export function serviceTitles(page: Page): Promise<Array<string | undefined>> {
  return page.evaluate(() => {
    const { timelineOrder, slides, groups } = __unifiedStore().timeline;
    return timelineOrder.map((id) => groups.get(id)?.title ?? slides.get(id)?.ref ?? slides.get(id)?.title);
  });
}

/** Adds slides at the end, spaced by the page's own clock so that the test's round trips do not count. */
export function addSlides(page: Page, titles: string[], gapMs = 0): Promise<void> {
  return page.evaluate(
    async ([titles, gapMs]) => {
      for (const title of titles) {
        const { insertSlide, timelineOrder } = __unifiedStore().timeline;
        insertSlide({ id: '', kind: 'slide', presetId: '', title }, timelineOrder.length);
        await new Promise((resolve) => setTimeout(resolve, gapMs));
      }
    },
    [titles, gapMs] as const,
  );
}

export function savedItemCount(app: App): unknown {
  const database = new Database(join(app.dataFolder, 'timeline.db'), { readonly: true });
  try {
    return database.prepare('SELECT count(*) FROM timeline_items WHERE parent_id IS NULL').pluck().get();
  } finally {
    database.close();
  }
}

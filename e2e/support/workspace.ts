/*
 * Reads the service from the running page and from its database on disk, and adds verses to it
 * from the library. The two views let a test tell what is shown from what is saved.
 */
import { join } from 'node:path';
import { expect, type Page } from '@playwright/test';
import Database from 'better-sqlite3';
import type {} from '@/stores/unifiedStore';
import type { App } from '../harness/App';
import { pressOnCard, searchTab } from './browser';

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
    // A group gives its title, a verse its reference, and any other slide its title.
    return timelineOrder.map((id) => groups.get(id)?.title ?? slides.get(id)?.ref ?? slides.get(id)?.title);
  });
}

/** Finds a verse in the library and presses its Add button, which puts it at the end of the service. */
export async function addVerse(page: Page, reference: string): Promise<void> {
  await searchTab(page, 'Bible', reference);
  await pressOnCard(page, reference, 'Add');
  await expect.poll(() => serviceTitles(page), { intervals: [20] }).toContain(reference);
}

export function savedItemCount(app: App): unknown {
  const database = new Database(join(app.dataFolder, 'timeline.db'), { readonly: true });
  try {
    // Rows with a parent are left out, so a song with three slides counts as one item.
    return database.prepare('SELECT count(*) FROM timeline_items WHERE parent_id IS NULL').pluck().get();
  } finally {
    // Closed even when the query throws, so no handle on the file is left.
    database.close();
  }
}

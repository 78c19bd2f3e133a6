/*
 * Finds out what the program has kept, in two ways that need opposite conditions. `readStored`
 * asks the running program and returns a map from names such as `song/…` to a title, digest or
 * state, ready to be settled by the ledger. `findDamage` wants the program stopped and looks at
 * the files themselves: databases through SQLite's integrity check, JSON by parsing it.
 */
import { copyFileSync, existsSync, globSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from '@playwright/test';
import type { MediaItem } from '@shared/media/mediaItem';
import { isHiddenFromChurch } from '@shared/media/mediaOrigin';
import Database from 'better-sqlite3';
import type { App } from '../../e2e/harness/App';
import { storedMedia, storedSongs } from '../../e2e/support/browser';
import { storedRecords } from '../../e2e/support/posts';
import type { Stored } from './Ledger';
import { DELETED, digestOf } from './work';

function storedElsewhere({ page }: App): Promise<[string, string][]> {
  // This function runs in the page, where nothing of this module is in reach, so `DELETED` has to
  // be handed in.
  return page.evaluate(async (deleted) => {
    const decks = await window.slideLibraryAPI.getAll();
    const presets = await window.appAPI.presets.list();
    const trash = await window.trashAPI.list();
    const checklist = await window.serviceLedgerAPI.load();
    // Fails outright, because a store taken for empty would look as if all its entries had been
    // lost.
    if (!decks.ok || !presets.ok || !trash.ok || !checklist.ok) throw new Error('A store could not be read');
    const installed = Object.entries(await window.appAPI.store.getInstalledStoreIds());

    const entries: [string, string][] = [];
    for (const { title, content } of __unifiedStore().timeline.slides.values()) {
      entries.push([`service/${title}`, String(content)]);
    }
    for (const { id, title } of decks.slides) entries.push([`slide/${id}`, title]);
    for (const { itemId, state } of checklist.planItems) entries.push([`checklist/${itemId}`, state]);
    for (const [id] of installed) entries.push([`design/${id}`, 'installed']);
    // Designs from the store are already entered as `design/…`, so their local presets must not
    // appear a second time as `preset/…`.
    const fromStore = new Set(installed.map(([, { localId }]) => localId));
    const own = presets.data.filter(({ id }) => !fromStore.has(id));
    const loaded = await Promise.all(own.map(({ id }) => window.appAPI.presets.load(id)));
    // `Promise.all` keeps the order of `own`, which is why the index finds the id that belongs to
    // a reply.
    for (const [index, reply] of loaded.entries()) {
      entries.push([`preset/${own[index]?.id}`, reply.ok ? String(reply.preset.name) : 'unreadable']);
    }
    // Comes after the slides, as the later of two equal names wins in the map. Media go by name
    // and not by id, because `importPhoto` enters them as `media/Photo 7.jpg`.
    for (const { kind, id, name } of trash.items) {
      entries.push([`${kind}/${kind === 'media' ? name : id}`, deleted]);
    }
    return entries;
  }, DELETED);
}

/** Without what store designs brought along. */
export async function ownMedia(page: Page): Promise<MediaItem[]> {
  return (await storedMedia(page)).filter((item) => !isHiddenFromChurch(item));
}

/** Everything as the running program offers it, named as `WORK` names it. */
export async function readStored(app: App): Promise<Stored> {
  const stored: Stored = new Map(await storedElsewhere(app));

  // Songs and media are set after the trash entries, so one that is listed in both places reads as
  // still present.
  for (const { id, title } of await storedSongs(app.page)) stored.set(`song/${id}`, title);
  for (const { name, relPath } of await ownMedia(app.page)) {
    const file = join(app.dataFolder, relPath);
    stored.set(`media/${name}`, existsSync(file) ? digestOf(file) : 'without its file');
  }
  // A crash in the middle of joining two sittings leaves both, until they are joined again.
  await app.page.evaluate(() => window.serviceRecordAPI.finalizeStale());
  // `airSlide` expects `once`, so a slide that was recorded twice differs from the ledger just as
  // a lost one does.
  for (const { slideId } of storedRecords(app).flatMap(({ aired }) => aired)) {
    const name = `aired/${slideId}`;
    stored.set(name, stored.has(name) ? 'more than once' : 'once');
  }
  return stored;
}

/** Checks a copy, because opening the file itself would do the recovery that is the program's to do. */
function integrityOf(path: string, scratchFolder: string): string {
  const folder = mkdtempSync(join(scratchFolder, 'check-'));
  const copy = join(folder, 'copy.db');
  // SQLite finds a log by the name of its database, so the side files are renamed along with the
  // copy. Without them, changes that are not yet in the main file would be left out of the check.
  for (const suffix of ['', '-wal', '-journal']) {
    if (existsSync(path + suffix)) copyFileSync(path + suffix, copy + suffix);
  }

  const database = new Database(copy);
  try {
    // Gives `ok` or the first problem found. A file too broken to be queried throws, and the
    // message becomes the verdict.
    return String(database.pragma('integrity_check', { simple: true }));
  } catch (error) {
    return String(error);
  } finally {
    database.close();
    rmSync(folder, { recursive: true });
  }
}

/** With the program ended: the files that are damaged, or that it has set aside. */
export function findDamage({ dataFolder, home }: App): string[] {
  const filesLike = (pattern: string) => globSync(pattern, { cwd: dataFolder, exclude: ['browser-profile'] });

  const databases = filesLike('**/*.{db,bak}');
  // With nothing to check, the result would otherwise look like a sound folder.
  if (databases.length === 0) throw new Error('There is no database to check');

  const failed = databases.flatMap((name) => {
    const verdict = integrityOf(join(dataFolder, name), home.path);
    return verdict === 'ok' ? [] : `${name}: ${verdict}`;
  });
  return [
    ...failed,
    ...filesLike('**/*.corrupt-*').map((name) => `${name} was set aside`),
    ...filesLike('**/*.{json,jsonl}').filter((name) => !isWholeJson(join(dataFolder, name))),
  ];
}

/** Of a log, each line is checked. */
function isWholeJson(path: string): boolean {
  const text = readFileSync(path, 'utf8');
  try {
    // Only `.jsonl` ends in `l` among the files passed in. The last line break is trimmed, since
    // the empty piece after it would not parse. An empty file counts as damaged in either form.
    for (const part of path.endsWith('l') ? text.trimEnd().split('\n') : [text]) JSON.parse(part);
    return true;
  } catch {
    return false;
  }
}

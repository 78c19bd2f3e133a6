import { copyFileSync, existsSync, globSync, mkdtempSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import Database from 'better-sqlite3';
import type { App } from '../../e2e/harness/App';
import { storedMedia, storedSongs } from '../../e2e/support/browser';
import type { Stored } from './Ledger';
import { DELETED, digestOf } from './work';

function storedElsewhere({ page }: App): Promise<[string, string][]> {
  return page.evaluate(async (deleted) => {
    const decks = await window.slideLibraryAPI.getAll();
    const presets = await window.appAPI.presets.list();
    const trash = await window.trashAPI.list();
    if (!decks.ok || !presets.ok || !trash.ok) throw new Error('A library could not be listed');

    const entries: [string, string][] = [];
    for (const { title, content } of __unifiedStore().timeline.slides.values()) {
      entries.push([`service/${title}`, String(content)]);
    }
    for (const { id, title } of decks.slides) entries.push([`slide/${id}`, title]);
    for (const { id } of presets.data) {
      const loaded = await window.appAPI.presets.load(id);
      entries.push([`preset/${id}`, loaded.ok ? String(loaded.preset.name) : 'unreadable']);
    }
    for (const { kind, id, name } of trash.items) {
      entries.push([`${kind}/${kind === 'media' ? name : id}`, deleted]);
    }
    return entries;
  }, DELETED);
}

/** Everything as the running program offers it, named as `WORK` names it. */
export async function readStored(app: App): Promise<Stored> {
  const stored: Stored = new Map(await storedElsewhere(app));

  for (const { id, title } of await storedSongs(app.page)) stored.set(`song/${id}`, title);
  for (const { name, relPath } of await storedMedia(app.page)) {
    const file = join(app.dataFolder, relPath);
    stored.set(`media/${name}`, existsSync(file) ? digestOf(file) : 'without its file');
  }
  return stored;
}

/** Checks a copy, because opening the file itself would do the recovery that is the program's to do. */
function integrityOf(path: string, scratchFolder: string): string {
  const folder = mkdtempSync(join(scratchFolder, 'check-'));
  const copy = join(folder, 'copy.db');
  for (const suffix of ['', '-wal', '-journal']) {
    if (existsSync(path + suffix)) copyFileSync(path + suffix, copy + suffix);
  }

  const database = new Database(copy);
  try {
    return String(database.pragma('integrity_check', { simple: true }));
  } catch (error) {
    return String(error);
  } finally {
    database.close();
    rmSync(folder, { recursive: true });
  }
}

/** With the program ended: the databases and backups that fail their check, or that it has set aside. */
export function findDamage({ dataFolder, home }: App): string[] {
  const filesLike = (pattern: string) => globSync(pattern, { cwd: dataFolder, exclude: ['browser-profile'] });

  const databases = filesLike('**/*.{db,bak}');
  if (databases.length === 0) throw new Error('There is no database to check');

  const failed = databases.flatMap((name) => {
    const verdict = integrityOf(join(dataFolder, name), home.path);
    return verdict === 'ok' ? [] : `${name}: ${verdict}`;
  });
  return [...failed, ...filesLike('**/*.corrupt-*').map((name) => `${name} was set aside`)];
}

import type { LibraryDatabaseName, LibraryOpenOutcome, OpenOutcome } from '@shared/databases/openOutcome';

type DatabaseName = LibraryDatabaseName | 'timeline';

/**
 * What each open found, until the page confirms that it told the operator. Reading doesn't clear an entry,
 * so the news survives a page that reloads or crashes before its notice shows.
 */
const unacknowledged = new Map<DatabaseName, { outcome: OpenOutcome; setAside: boolean }>();

export function recordOpenOutcome(database: DatabaseName, outcome: OpenOutcome, setAside = false): void {
  unacknowledged.set(database, { outcome, setAside });
}

export function pendingOpenOutcome(database: DatabaseName): OpenOutcome {
  return unacknowledged.get(database)?.outcome ?? 'opened';
}

export function pendingLibraryOpenOutcomes(): LibraryOpenOutcome[] {
  return (['songs', 'presets'] as const).flatMap((database) => {
    const held = unacknowledged.get(database);
    if (!held || held.outcome === 'opened' || held.outcome === 'repaired') return [];
    return { database, outcome: held.outcome, setAside: held.setAside };
  });
}

export function acknowledgeOpenOutcomes(): void {
  unacknowledged.clear();
}

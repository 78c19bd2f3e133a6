import { createLogger } from '@backend/utils/logger';
import { type LibraryLabels, libraryLabels } from '@cloud/sync/library';
import type { LibraryLabelsSnapshot } from '@shared/sync/library';
import { parseJsonRecord } from '@shared/utils/parseJsonRecord';
import type { LibrarySyncStateDb } from '../../ledger/LibrarySyncStateDb';
import type { EngineContext } from '../engine/EngineContext';

const logger = createLogger('librarySyncLabels');

export const LABEL_KEYS = { revision: 'labelsRevision', payload: 'labelsPayload' };

/**
 * Fetches the church's labels when the manifest names another revision. They are made elsewhere and only read here.
 * False when that failed: the next pass must then get a manifest again, though nothing else changed.
 */
export async function syncLabelsIfChanged(
  { state, transport, teamId }: EngineContext,
  revision: number | undefined,
): Promise<boolean> {
  if (revision === undefined || state.getKv(LABEL_KEYS.revision) === String(revision)) return true;

  const answer = await transport.getLibraryLabels({ teamId });
  if (!answer.ok) {
    logger.warn('Label fetch failed; keeping the stored labels', { kind: answer.error.kind });
    return false;
  }

  const { labelsRevision, labels, assignments } = answer.data;
  state.setKv(LABEL_KEYS.payload, JSON.stringify(answer.data));
  state.setKv(LABEL_KEYS.revision, String(labelsRevision));
  const counts = { labels: labels.length, assignments: assignments.length };
  logger.debug('Labels updated', { revision: labelsRevision, ...counts });
  return true;
}

export const NO_LABELS: LibraryLabelsSnapshot = {
  enabled: false,
  labelsRevision: 0,
  labels: [],
  assignments: [],
};

/** The labels on this computer's items. An item that has yet to be pulled gets its own as soon as it is here. */
export function readLabelsSnapshot(state: LibrarySyncStateDb): LibraryLabelsSnapshot {
  const stored = storedLabels(state);
  if (!stored) return { ...NO_LABELS, enabled: true };

  return {
    enabled: true,
    labelsRevision: stored.labelsRevision,
    labels: stored.labels.toSorted((a, b) => a.sortOrder - b.sortOrder),
    assignments: stored.assignments.flatMap(({ itemId, labelIds }) => {
      const row = labelIds.length > 0 ? state.getByItemId(itemId) : null;
      return row ? [{ kind: row.kind, localId: row.localId, labelIds }] : [];
    }),
  };
}

/** Another version may have stored them in another form. They then count as none until they next change. */
function storedLabels(state: LibrarySyncStateDb): LibraryLabels | null {
  const stored = libraryLabels.safeParse(parseJsonRecord(state.getKv(LABEL_KEYS.payload)));
  return stored.success ? stored.data : null;
}

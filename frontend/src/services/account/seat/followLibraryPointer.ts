import { followDocument } from '@/services/cloud/followDocument';
import { reportLabelledError } from '@/utils/errorReporting';
import { createRendererLogger } from '@/utils/logger';

const LIBRARY_POINTER_FIELDS = ['teamLibraryRevision', 'labelsRevision', 'foldersRevision'] as const;

const logger = createRendererLogger('LibraryPointerListener');

/** Fetches the church's library at once whenever another computer has changed it. Answers its clean-up. */
export function followLibraryPointer(teamId: string): () => void {
  let known: number[] | null = null;

  const { stop } = followDocument({
    name: 'libraryPointer',
    path: `teams/${teamId}/syncMeta/libraryPointer`,
    errorLabel: 'libraryPointerListener.onSnapshot',
    onDocument({ data }) {
      if (!data) return;

      const revisions = LIBRARY_POINTER_FIELDS.map((field) => data[field]).map((revision) =>
        typeof revision === 'number' ? revision : 0,
      );
      const before = known ?? revisions;
      known = revisions.map((revision, index) => Math.max(revision, before[index] ?? 0));
      if (!known.some((revision, index) => revision > (before[index] ?? 0))) return;

      logger.debug('Library revision increased — pulling now');
      window.librarySyncAPI
        .pullNow()
        .catch((error) => reportLabelledError('libraryPointerListener.pullNow', error));
    },
  });
  return stop;
}

import { followDocument } from '@/services/cloud/followDocument';
import { reportLabelledError } from '@/utils/errorReporting';
import { createRendererLogger } from '@/utils/logger';

const LIBRARY_POINTER_FIELDS = ['teamLibraryRevision', 'labelsRevision', 'foldersRevision'] as const;

const logger = createRendererLogger('LibraryPointerListener');

/**
 * Fetches the church's library at once whenever it has changed. Answers its clean-up. Nobody listens until that is done, since
 * a large library goes up in hundreds of changes: the next listener is told of the last one.
 */
export function followLibraryPointer(teamId: string): () => void {
  let known: number[] | null = null;
  let isStopped = false;
  let stopListening = listen();

  function listen(): () => void {
    const { stop } = followDocument({
      name: 'libraryPointer',
      path: `teams/${teamId}/syncMeta/libraryPointer`,
      errorLabel: 'libraryPointerListener.onSnapshot',
      onDocument({ data }) {
        if (data && hasRisen(data)) void pull();
      },
    });
    return stop;
  }

  /** The first revisions are those that this session begins with. */
  function hasRisen(data: Record<string, unknown>): boolean {
    const revisions = LIBRARY_POINTER_FIELDS.map((field) => data[field]).map((revision) =>
      typeof revision === 'number' ? revision : 0,
    );
    const before = known ?? revisions;
    known = revisions.map((revision, index) => Math.max(revision, before[index] ?? 0));
    return known.some((revision, index) => revision > (before[index] ?? 0));
  }

  async function pull(): Promise<void> {
    stopListening();
    logger.debug('Library revision increased — pulling now');
    try {
      await window.librarySyncAPI.pullNow();
    } catch (error) {
      reportLabelledError('libraryPointerListener.pullNow', error);
    }
    if (!isStopped) stopListening = listen();
  }

  return () => {
    isStopped = true;
    stopListening();
  };
}

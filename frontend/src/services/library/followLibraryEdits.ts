import { withTimeout } from '@shared/utils/withTimeout';
import { SlideLibraryClient } from '@/stores/library/SlideLibraryClient';
import { SongLibraryClient } from '@/stores/library/SongLibraryClient';
import { notifyInfo } from '@/stores/notifications/notify';
import { navigationSettled } from '@/stores/timeline/presentNavigationItem';
import { commitPendingTimelineHistory } from '@/stores/timelineHistory';
import { createRendererLogger } from '@/utils/logger';
import { removeLeavingSlides, watchLeavingSlides } from './leavingSlides';
import { deckEdit, type LibraryEdit, songEdit } from './libraryEdits';
import { groupEditsOf, keepsOtherDesign, placeEdit } from './placedEdits';

interface EditedLibrary<Item> {
  subscribeToEdits(listener: (before: Item, after: Item) => void): () => void;
}

/** A quit waits five seconds, of which saving the service may then take four. */
const FINISH_LIMIT_MS = 500;

const logger = createRendererLogger('LibraryEdits');

/** The edits that the service has not taken yet, by the item's id. */
const waiting = new Map<string, LibraryEdit>();

/**
 * Has the service show new words when the operator edits a song or a deck in its library. What sync brings in does not
 * pass here: the service of a seat has a sync of its own.
 */
export function followLibraryEdits(): () => void {
  const subscriptions = [
    follow(SongLibraryClient, songEdit),
    follow(SlideLibraryClient, deckEdit),
    watchLeavingSlides(),
  ];

  return () => {
    for (const unsubscribe of subscriptions) unsubscribe();
  };
}

function follow<Item extends { id: string }>(
  library: EditedLibrary<Item>,
  editOf: (before: Item, after: Item) => LibraryEdit,
): () => void {
  /** The items as the service still shows them. */
  const shown = new Map<string, Item>();

  return library.subscribeToEdits((before, after) => {
    const { id } = after;
    if (!waiting.has(id)) shown.set(id, before);
    waiting.set(id, editOf(shown.get(id) ?? before, after));
    editService(id).catch((error: unknown) => logger.error('The service could not take an edit', error));
  });
}

/** Before a quit or a reload, which a slide on the screens does not outlast either. */
export async function finishLibraryEdits(): Promise<void> {
  const edits = Promise.all([...waiting.keys()].map(editService)).then(() =>
    removeLeavingSlides({ isQuitting: true }),
  );
  await withTimeout(edits, FINISH_LIMIT_MS).catch((error: unknown) =>
    logger.error('The service could not take an edit before leaving', error),
  );
}

async function editService(itemId: string): Promise<void> {
  const edit = waiting.get(itemId);
  if (!edit) return;

  const groupEdits = await groupEditsOf(edit);
  // The operator may be on the way to a slide that the edit takes away.
  await navigationSettled();
  if (waiting.get(itemId) !== edit) return;

  waiting.delete(itemId);
  commitPendingTimelineHistory();
  const keepsOwn = placeEdit(edit, groupEdits);
  commitPendingTimelineHistory();

  if (keepsOwn) {
    notifyInfo(`Part of "${edit.title}" differs in the service, and stays as it is there.`);
  }
  if (keepsOtherDesign(edit, groupEdits)) {
    notifyInfo(
      `"${edit.title}" keeps its design in the service.`,
      'To change it there, right-click it and choose "Change preset…".',
    );
  }
}

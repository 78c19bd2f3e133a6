import { slidesOf } from '@shared/timeline/queries';
import { withTimeout } from '@shared/utils/withTimeout';
import { SlideLibraryClient } from '@/stores/library/SlideLibraryClient';
import { SongLibraryClient } from '@/stores/library/SongLibraryClient';
import { anyOutputLive } from '@/stores/live/liveSelectors';
import { notifyInfo } from '@/stores/notifications/notify';
import { navigationSettled } from '@/stores/timeline/presentNavigationItem';
import { commitPendingTimelineHistory } from '@/stores/timelineHistory';
import type { UnifiedState } from '@/stores/unifiedState';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { editPlacedGroup, type PlacedGroup } from '@/utils/library/editPlacedGroup';
import { createRendererLogger } from '@/utils/logger';
import { deckEdit, type LibraryEdit, songEdit } from './libraryEdits';

interface EditedLibrary<Item> {
  subscribeToEdits(listener: (before: Item, after: Item) => void): () => void;
}

/** A quit waits five seconds, of which saving the service may then take four. */
const FINISH_LIMIT_MS = 500;

const logger = createRendererLogger('LibraryEdits');

/** The edits that the service has not taken yet, by the item's id. */
const waiting = new Map<string, LibraryEdit>();

/** Slides that are gone from their song or deck but not from the screens, each with the service's version that kept it. */
const leaving = new Map<string, number>();

const slideOnScreens = (state: UnifiedState) => (anyOutputLive(state) ? state.live.current?.id : undefined);

/**
 * Has the service show new words when the operator edits a song or a deck in its library. What sync brings in does not
 * pass here: the service of a seat has a sync of its own.
 */
export function followLibraryEdits(): () => void {
  const subscriptions = [
    follow(SongLibraryClient, songEdit),
    follow(SlideLibraryClient, deckEdit),
    useUnifiedStore.subscribe(slideOnScreens, () => void removeLeaving()),
    // An undo of the edit lowers the version, and wants the slide back too.
    useUnifiedStore.subscribe(
      ({ timeline }) => timeline._version,
      (version) => {
        for (const [id, keptAt] of leaving) if (version < keptAt) leaving.delete(id);
      },
    ),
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
    removeLeaving({ isQuitting: true }),
  );
  await withTimeout(edits, FINISH_LIMIT_MS).catch((error: unknown) =>
    logger.error('The service could not take an edit before leaving', error),
  );
}

async function editService(itemId: string): Promise<void> {
  const edit = waiting.get(itemId);
  if (!edit) return;

  const builds = await Promise.all(
    [...useUnifiedStore.getState().timeline.groups.values()]
      .filter((group) => edit.formIn(group) !== undefined)
      .map(async (group) => ({
        groupId: group.id,
        form: edit.formIn(group),
        built: await edit.build(group),
      })),
  );
  // The operator may be on the way to a slide that the edit takes away.
  await navigationSettled();
  if (waiting.get(itemId) !== edit) return;

  const { timeline } = useUnifiedStore.getState();
  const results = builds.flatMap(({ groupId, form, built }) => {
    const group = timeline.groups.get(groupId);
    // A version that was chosen meanwhile has the new words already.
    if (!built || !group || edit.formIn(group) !== form) return [];
    const children = slidesOf(group.childIds, timeline.slides);
    return editPlacedGroup({ group, children }, built.before, built.after, edit.textOf);
  });
  const edited = results.flatMap(({ placed }) => (placed ? keepLiveSlide(placed) : []));

  const keptIds = new Set(edited.flatMap(({ group }) => group.childIds));
  const removeSlideIds = edited
    .flatMap(({ group }) => timeline.groups.get(group.id)?.childIds ?? [])
    .filter((id) => !keptIds.has(id));
  waiting.delete(itemId);

  if (edited.length > 0) {
    commitPendingTimelineHistory();
    timeline.writeTimelineItems({
      slides: edited.flatMap(({ children }) => children),
      groups: edited.map(({ group }) => group),
      removeSlideIds,
    });
    commitPendingTimelineHistory();
  }
  if (results.some(({ keepsOwn }) => keepsOwn)) {
    notifyInfo(`Part of "${edit.title}" differs in the service, and stays as it is there.`);
  }
  if (builds.some(({ groupId, built }) => built && keepsOtherDesign(groupId, edit))) {
    notifyInfo(
      `"${edit.title}" keeps its design in the service.`,
      'To change it there, right-click the song and choose "Change preset…".',
    );
  }
}

/** The service takes a song's new words, but is set in the designs that were chosen for it. */
function keepsOtherDesign(groupId: string, { chosenPresetId }: LibraryEdit): boolean {
  const group = useUnifiedStore.getState().timeline.groups.get(groupId);
  return group !== undefined && chosenPresetId !== undefined && group.presetId !== chosenPresetId;
}

/** A slide that is gone from its song or deck keeps its place in the service until it has left the screens. */
function keepLiveSlide(placed: PlacedGroup): PlacedGroup {
  const state = useUnifiedStore.getState();
  const { slides, groups, _version } = state.timeline;
  const live = slides.get(slideOnScreens(state) ?? '');
  const oldIds = groups.get(placed.group.id)?.childIds ?? [];
  const newIds = placed.group.childIds;
  if (!live || !oldIds.includes(live.id) || newIds.includes(live.id)) return placed;

  leaving.set(live.id, _version + 1);
  // Slides before it may have come or gone too, and "next" must go on with the one that follows it.
  const previous = oldIds.slice(0, oldIds.indexOf(live.id)).findLast((id) => newIds.includes(id));
  const position = previous ? newIds.indexOf(previous) + 1 : 0;
  const childIds = newIds.toSpliced(position, 0, live.id);
  return { group: { ...placed.group, childIds }, children: placed.children.toSpliced(position, 0, live) };
}

async function removeLeaving({ isQuitting = false } = {}): Promise<void> {
  await navigationSettled();
  const state = useUnifiedStore.getState();
  const liveId = isQuitting ? undefined : slideOnScreens(state);
  const left = [...leaving.keys()].filter((id) => id !== liveId);
  if (left.length === 0) return;

  for (const id of left) leaving.delete(id);
  commitPendingTimelineHistory();
  state.timeline.removeMultiple(left);
  commitPendingTimelineHistory();
}

/*
 * Deletes library items in stages: ask if needed, stage them through trashAPI, take them off the
 * page's list, then offer an Undo. The notice settles the rest: undo unstages the items, while
 * keep graduates them to Recently Deleted. A batch is staged whole or handed back, but the later
 * steps can fail for single items, and each then moves the stuck ones to a place where the
 * operator can find them. LOCAL_LISTS supplies what differs between kinds, so the flow itself is
 * the same for media, slides and songs.
 */
import { mediaSourceOf } from '@shared/frames/backgroundNode';
import { mediaIdFromLibraryRelPath } from '@shared/media/mediaIdFromLibraryRelPath';
import { slidesUsingMediaPath } from '@shared/timeline/queries';
import type { LibraryKind } from '@shared/trash/trashTypes';
import { countOf } from '@shared/utils/countOf';
import { useRecentlyDeletedStore } from '@/stores/library/recentlyDeletedStore';
import { anyOutputLive } from '@/stores/live/liveSelectors';
import { notify, notifyError } from '@/stores/notifications/notify';
import { offerUndo } from '@/stores/notifications/offerUndo';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';
import { countPhrase, LOCAL_LISTS } from './libraryKinds';

const SOURCE = 'libraryDeleteService';
/**
 * Nine songs go without a question, ten do not. Media in use or in the cloud is asked about at any
 * count.
 */
const ASK_FROM_COUNT = 10;

const log = createRendererLogger(SOURCE);

/**
 * `noop` stands for an empty request as well as for a failed stage, which has already shown its
 * own error notice.
 */
type DeleteOutcome = { status: 'noop' | 'cancelled' } | { status: 'staged'; ids: string[] };

/** Takes items out of the library behind an Undo notice, after which they wait in Recently Deleted. */
export async function deleteFromLibrary(kind: LibraryKind, ids: readonly string[]): Promise<DeleteOutcome> {
  if (ids.length === 0) return { status: 'noop' };

  // Asked before anything is staged, so a refusal leaves nothing to take back.
  const message = await questionAbout(kind, ids);
  if (message && !(await notify.confirm({ message, confirmLabel: 'Delete', danger: true }))) {
    return { status: 'cancelled' };
  }

  const staged = await stageAllOrNothing(kind, [...ids]);
  if (!staged) return { status: 'noop' };

  // Must be read before removeLocal: the name comes from the same list, and without it the notice
  // would fall back to a count such as "1 song".
  const subject = subjectOf(kind, staged);
  LOCAL_LISTS[kind].removeLocal(staged);
  offerUndo(`${subject} deleted`, {
    undo: () => undo(kind, staged),
    keep: () => keepDeleted(kind, staged),
  });
  return { status: 'staged', ids: staged };
}

/** `"Lilies.jpg"`, or "3 items". */
function subjectOf(kind: LibraryKind, ids: readonly string[]): string {
  // False for several items and undefined for an unknown one; both fall through to the count.
  const name = ids.length === 1 && LOCAL_LISTS[kind].nameOf(ids[0] ?? '');
  return name ? `"${name}"` : countPhrase(kind, ids.length);
}

/** None where an Undo is enough: a few items that nothing shows and that only this computer has. */
async function questionAbout(kind: LibraryKind, ids: readonly string[]): Promise<string | undefined> {
  // For songs and slides both stay undefined, so only the count decides.
  const [use, loss] = kind === 'media' ? await Promise.all([describeUse(ids), describeCloudLoss(ids)]) : [];
  // A use asks even for a single item, and the cloud sentence, if there is one, goes between the
  // use and "Delete anyway?".
  if (use) return [use, loss, 'Delete anyway?'].filter(Boolean).join(' ');

  return loss || ids.length >= ASK_FROM_COUNT
    ? [`Delete ${subjectOf(kind, ids)}?`, loss].filter(Boolean).join(' ')
    : undefined;
}

/** An item that has lost its file here leaves only this computer. */
async function describeCloudLoss(ids: readonly string[]): Promise<string | undefined> {
  // A failed lookup counts as nothing synced: the deletion can go on, but its question then lacks
  // the cloud sentence.
  const synced = await window.librarySyncAPI.listSyncedItemIds('media').catch(() => []);
  const inCloud = new Set(synced.map(({ localId }) => localId));
  const { getMediaById } = useUnifiedStore.getState().media;
  // One synced item with its file intact is enough for the warning to cover the whole batch.
  if (!ids.some((id) => inCloud.has(id) && !getMediaById(id)?.broken)) return undefined;

  const [subject, object] = ids.length === 1 ? ['It also leaves', 'it'] : ['They also leave', 'them'];
  return `${subject} your church's cloud, so computers that don't have ${object} can't get ${object} any more.`;
}

async function describeUse(ids: readonly string[]): Promise<string | undefined> {
  const { media, timeline } = useUnifiedStore.getState();
  const wanted = new Set(ids);
  const paths = media.items.filter(({ id }) => wanted.has(id)).map(({ relPath }) => relPath);
  // Ids that the media list does not know have no path to search for.
  if (paths.length === 0) return undefined;

  // A refused reply counts as no designs, so the question still names the slides and the screens.
  const reply = await window.trashAPI.presetsUsingMedia(paths);
  // The Set counts a design once even if it uses several of the files; the slides below are
  // counted the same way.
  const designs = new Set(reply.success ? Object.values(reply.usage).flat() : []).size;
  const slides = new Set(paths.flatMap((path) => slidesUsingMediaPath(path, timeline.slides))).size;

  // Uses that do not apply are false and drop out. A file on the screens and in two slides reads
  // "used by the slide on your screens and 2 slides in your service".
  const uses = [
    isOnScreens(wanted) && 'the slide on your screens',
    slides > 0 && `${countOf(slides, 'slide')} in your service`,
    designs > 0 && countOf(designs, 'design'),
  ].filter(Boolean);
  if (uses.length === 0) return undefined;

  const subject = ids.length === 1 ? 'This background is' : `These ${ids.length} items are`;
  return `${subject} used by ${uses.join(' and ')}.`;
}

/** A file can be shown straight from the library, where no slide of the service uses it. */
function isOnScreens(ids: ReadonlySet<string>): boolean {
  const state = useUnifiedStore.getState();
  // Looks through the frames of all outputs, as each may show something different; an output
  // without a frame adds no nodes.
  const nodes = Object.values(state.outputs.frames).flatMap((frame) => frame?.nodes ?? []);

  return (
    anyOutputLive(state) &&
    nodes.some((node) => ids.has(mediaIdFromLibraryRelPath(mediaSourceOf(node)) ?? ''))
  );
}

/**
 * Answers the staged ids, or undefined after it has reported the failure itself, so the caller
 * need not notify again.
 */
async function stageAllOrNothing(kind: LibraryKind, ids: string[]): Promise<string[] | undefined> {
  const reply = await window.trashAPI.stage(kind, ids);
  if (reply.success && reply.failed.length === 0) return reply.ok;

  if (reply.success) {
    // With `a` and `c` staged and `b` failed, this hands `a` and `c` back. When nothing was staged
    // there is nothing to hand back.
    if (reply.ok.length > 0) await window.trashAPI.unstage(kind, reply.ok);
    log.error('Stage partially failed — batch rolled back', {
      kind,
      failed: reply.failed.length,
      rolledBack: reply.ok.length,
    });
  } else {
    log.error('Stage rejected', { kind, count: ids.length });
  }

  notifyError('Delete failed', {
    description: 'Nothing was deleted. Please try again.',
    code: reply.success ? 'TRASH_STAGE_PARTIAL' : 'TRASH_STAGE_FAILED',
    source: SOURCE,
  });
  return undefined;
}

/**
 * Runs when Undo is pressed, with the ids that were staged. Those that cannot be unstaged go on to
 * Recently Deleted, the others return to the list.
 */
async function undo(kind: LibraryKind, ids: string[]): Promise<void> {
  const reply = await window.trashAPI.unstage(kind, ids);
  // A refused call names no ids, so the whole batch counts as stuck.
  const stuck = reply.success ? reply.failed.map(({ id }) => id) : ids;

  if (stuck.length > 0) {
    log.error('Unstage failed', { kind, count: stuck.length });
    // Staged items are listed nowhere, so they move on to where the notice says they are.
    await graduate(kind, stuck);
    notifyError('Undo failed', {
      description: 'The items are still in Recently Deleted — you can restore them there.',
      code: 'TRASH_UNSTAGE_FAILED',
      source: SOURCE,
    });
  }
  // Reloads only if something came back: with one of two stuck, 1 < 2 holds; with both stuck the
  // library has nothing new to pick up.
  if (stuck.length < ids.length) await LOCAL_LISTS[kind].restoreLocal();
}

/** Items that will not go to Recently Deleted are listed nowhere, so they come back to the library. */
async function keepDeleted(kind: LibraryKind, ids: string[]): Promise<void> {
  const stuck = await graduate(kind, ids);
  if (stuck.length === 0) return;

  // Must come before restoreLocal, which picks up only what is back in the library by then.
  await window.trashAPI.unstage(kind, stuck);
  await LOCAL_LISTS[kind].restoreLocal();
  notifyError('Delete failed', {
    description: `${countPhrase(kind, stuck.length)} could not be deleted. Please try again.`,
    code: 'TRASH_GRADUATE_FAILED',
    source: SOURCE,
  });
}

/** Answers the ids of those that stayed where they were. */
async function graduate(kind: LibraryKind, ids: string[]): Promise<string[]> {
  // Shows no notice of its own, because its two callers describe the failure differently.
  const reply = await window.trashAPI.graduate(kind, ids);
  const stuck = reply.success ? reply.failed.map(({ id }) => id) : ids;
  if (stuck.length > 0) log.error('Graduate to Recently Deleted failed', { kind, count: stuck.length });

  // Runs after a failure too, since part of the batch may have moved and changed the counts.
  await useRecentlyDeletedStore.getState().refreshCounts();
  return stuck;
}

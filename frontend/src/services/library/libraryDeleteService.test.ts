/*
 * Checks deleteFromLibrary from its question to the final outcome, against the real media and
 * timeline stores but with a mocked trashAPI and librarySyncAPI. The trash mocks move whatever
 * they are given unless a test overrides the reply, and the mocked notices let a test press Undo
 * or let the notice pass. Both of those go on after deleteFromLibrary has answered, so the tests
 * wait for a late step of that path before they look at the rest.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { outputs, startWithOutputs, testFrame } from '@/stores/live/testing/frames';
import { useNotificationStore } from '@/stores/notifications/notificationStore';
import { notify } from '@/stores/notifications/notify';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { deleteFromLibrary } from './libraryDeleteService';
import { LOCAL_LISTS } from './libraryKinds';

/**
 * A partial failure still has `success: true`; only the `failed` list tells it from a full move.
 */
const moved = (ok: string[], failed: string[] = []) => ({
  success: true,
  ok,
  failed: failed.map((id) => ({ id, error: '' })),
});

const transition = () => vi.fn(async (_kind: string, ids: string[]) => moved(ids));
let trash: Record<'stage' | 'unstage' | 'graduate', ReturnType<typeof transition>>;

/**
 * The options of the newest info notice. Calling its `action.onClick` or `onDismiss` plays the
 * operator's part, as the mocked notice shows no button.
 */
const undoNotice = () => vi.mocked(notify.info).mock.lastCall?.[1];
const errorCodes = () => vi.mocked(notify.error).mock.calls.map(([, options]) => options?.code);

beforeEach(() => {
  trash = { stage: transition(), unstage: transition(), graduate: transition() };
  // With this reply describeUse counts no designs, so the questions below speak only of screens,
  // slides and the cloud.
  const refused = async () => ({ success: false });
  vi.stubGlobal('trashAPI', { ...trash, counts: refused, usage: refused, presetsUsingMedia: refused });
  // Only the id `shared` counts as synced, so the other media items here get no sentence about the
  // cloud.
  vi.stubGlobal('librarySyncAPI', {
    listSyncedItemIds: async () => [{ localId: 'shared', itemId: 'cloud' }],
  });

  vi.spyOn(notify, 'info').mockReturnValue('');
  vi.spyOn(notify, 'error').mockReturnValue('');
  // These two spies still call through to the song library; they are there to show whether the
  // page's list was touched.
  vi.spyOn(LOCAL_LISTS.song, 'removeLocal');
  vi.spyOn(LOCAL_LISTS.song, 'restoreLocal');
});

afterEach(() => vi.restoreAllMocks());

it('asks from ten items on, and deletes nothing when declined', async () => {
  const confirm = vi.spyOn(notify, 'confirm').mockResolvedValue(false);

  // The string spreads into ten one-character ids, which reaches the threshold; the nine below
  // stay under it and are staged unasked. That is why `confirm` has a single call at the end.
  expect(await deleteFromLibrary('song', [...'0123456789'])).toEqual({ status: 'cancelled' });
  expect(trash.stage).not.toHaveBeenCalled();
  expect(await deleteFromLibrary('song', [...'012345678'])).toMatchObject({ status: 'staged' });
  expect(confirm.mock.calls).toMatchObject([[{ message: 'Delete 10 songs?' }]]);
});

it('asks before it deletes what is on the screens', async () => {
  const confirm = vi.spyOn(notify, 'confirm').mockResolvedValue(false);
  const relPath = 'media-library/0123456789abcdef/original.mp4';
  const item = {
    id: '0123456789abcdef',
    type: 'video',
    name: 'Film',
    ext: 'mp4',
    relPath,
    addedAt: 0,
  } as const;
  // An output has to be live, since a frame alone does not count as being on the screens.
  startWithOutputs('MAIN');
  useUnifiedStore.getState().media.addMedia(item);
  // The node leads back to the item through its path, whose folder is the item's id. No slide of
  // the service uses the file, so the screens are the only use named.
  const node = { id: 'film', type: 'video', videoSrc: relPath, x: 0, y: 0, width: 1, height: 1 } as const;
  outputs().directCommitAllFrames({ MAIN: testFrame('film', 'MAIN', { nodes: [node] }) });

  expect(await deleteFromLibrary('media', [item.id])).toEqual({ status: 'cancelled' });
  expect(confirm.mock.lastCall).toMatchObject([
    { message: 'This background is used by the slide on your screens. Delete anyway?' },
  ]);
});

it('says of a picture that it leaves the cloud as well, but not when only its file here was lost', async () => {
  const confirm = vi.spyOn(notify, 'confirm').mockResolvedValue(false);
  const { media } = useUnifiedStore.getState();
  const relPath = 'media-library/shared/original.jpg';
  media.addMedia({ id: 'shared', type: 'photo', name: 'Lilies.jpg', ext: 'jpg', relPath, addedAt: 1 });

  expect(await deleteFromLibrary('media', ['shared'])).toEqual({ status: 'cancelled' });
  expect(confirm.mock.lastCall).toMatchObject([
    {
      message:
        "Delete \"Lilies.jpg\"? It also leaves your church's cloud, so computers that don't have it can't get it any more.",
    },
  ]);
  // A broken item gives no cloud warning, and one item is below the count that asks, so the same
  // call now goes through without a question.
  media.setBroken('shared', true);
  expect(await deleteFromLibrary('media', ['shared'])).toMatchObject({ status: 'staged' });
});

it('deletes all or nothing', async () => {
  // `b` fails, so `a` and `c`, which were staged, must be handed back, and the page's list must
  // stay as it was.
  trash.stage.mockResolvedValue(moved(['a', 'c'], ['b']));

  expect(await deleteFromLibrary('song', ['a', 'b', 'c'])).toEqual({ status: 'noop' });
  expect(trash.unstage).toHaveBeenCalledWith('song', ['a', 'c']);
  expect(LOCAL_LISTS.song.removeLocal).not.toHaveBeenCalled();
  expect(errorCodes()).toEqual(['TRASH_STAGE_PARTIAL']);
});

it('an Undo that partly fails restores what it can, says so, and leaves the rest in Recently Deleted', async () => {
  trash.unstage.mockResolvedValue(moved(['a'], ['b']));
  await deleteFromLibrary('song', ['a', 'b']);

  undoNotice()?.action?.onClick();
  // The dismissal after the click must do nothing. If it ran the keep path too, graduate would
  // also be called with both ids, not just with `b`.
  undoNotice()?.onDismiss?.();

  // Restoring the list is the last step of an undo, so graduate and the error notice have had
  // their turn by then.
  await vi.waitFor(() => expect(LOCAL_LISTS.song.restoreLocal).toHaveBeenCalled());
  expect(trash.graduate.mock.calls).toEqual([['song', ['b']]]);
  expect(errorCodes()).toEqual(['TRASH_UNSTAGE_FAILED']);
});

it('brings back what will not go once its Undo has passed, and says so', async () => {
  trash.graduate.mockResolvedValue(moved(['a'], ['b']));
  await deleteFromLibrary('song', ['a', 'b']);
  undoNotice()?.onDismiss?.();

  // The error notice comes last on this path, after the unstage and the restore, so waiting for it
  // covers both checks below.
  await vi.waitFor(() => expect(errorCodes()).toEqual(['TRASH_GRADUATE_FAILED']));
  expect(trash.unstage.mock.calls).toEqual([['song', ['b']]]);
  expect(LOCAL_LISTS.song.restoreLocal).toHaveBeenCalled();
});

it('offers its Undo during a presentation, too', async () => {
  // The real notice is needed here, because the test looks at what reaches the notification store
  // while a presentation is live.
  vi.mocked(notify.info).mockRestore();
  const { setPresentationLive, clearAll } = useNotificationStore.getState();
  setPresentationLive(true);
  await deleteFromLibrary('song', ['a']);

  expect(useNotificationStore.getState().toasts).toMatchObject([{ action: { label: 'Undo' } }]);
  clearAll();
});

it('asks about a video of the service that has been converted since it was added', async () => {
  const confirm = vi.spyOn(notify, 'confirm').mockResolvedValue(false);
  const { media, timeline } = useUnifiedStore.getState();
  const relPath = 'media-library/clip/original.mp4';
  media.addMedia({ id: 'clip', type: 'video', name: 'Clip', ext: 'mp4', relPath, addedAt: 1 });
  // The slide still names the .mov that the item had before its conversion to .mp4, and must be
  // found all the same. The second slide uses another item's file with the same file name and must
  // not be counted, hence "1 slide".
  timeline.insertSlide(
    { id: '', kind: 'media', presetId: '', relPath: 'media-library/clip/original.mov' },
    0,
  );
  timeline.insertSlide(
    { id: '', kind: 'media', presetId: '', relPath: 'media-library/other/original.mp4' },
    0,
  );

  expect(await deleteFromLibrary('media', ['clip'])).toEqual({ status: 'cancelled' });
  expect(confirm.mock.calls).toMatchObject([
    [{ message: 'This background is used by 1 slide in your service. Delete anyway?' }],
  ]);
});

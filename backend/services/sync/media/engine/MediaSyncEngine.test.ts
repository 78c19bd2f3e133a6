/*
 * Runs whole sync engines against one simulated cloud and checks what ends up on each side. A test
 * starts a church, adds one or more computers to it, changes files, roles, limits or the state of
 * a show, and lets a computer sync. It then looks at the cloud's list, the computer's ledger and
 * index, the files on disk and the notices that the operator got. Computers of a test share
 * nothing but the cloud, so what one learns of another has come through it. The order of steps
 * matters: the engine must be told of a deletion or a changed rotation before the sync that is to
 * carry it.
 */
import { existsSync, readdirSync, readFileSync, rmSync, truncateSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { EditedCopyWriter } from '@backend/services/media/derivedMedia/EditedCopyWriter';
import { picture } from '@backend/services/media/testing/pictures';
import { MEDIA_MAX_PROXY_BYTES } from '@cloud/sync/limits';
import { adjustRecipeId } from '@shared/media/adjust/adjustRecipe';
import { normalizeAdjustValues } from '@shared/media/adjust/adjustValues';
import { expect, it, onTestFinished, vi } from 'vitest';
import { MediaFolderLedger } from '../../library/folders/MediaFolderLedger';
import { startMediaChurch } from '../testing/mediaChurch';
import { downloadMediaBlob } from '../transfer/downloadMediaBlob';

// With `spy`, the real download still runs and its calls can be watched. The test of the full disk
// puts an answer of its own in its place for a while.
vi.mock('../transfer/downloadMediaBlob', { spy: true });

/**
 * Matches the addresses to which the parts of an upload are put, so that requests for them can be
 * counted.
 */
const PART = /^\/storage\/uploads\//;

it('brings what the service shows to another computer, and the rest when it is asked for', async () => {
  const { addComputer, media } = await startMediaChurch();
  const booth = addComputer();
  const photo = await booth.addPhoto('Lilies.jpeg');
  const video = await booth.addVideo('Clouds.mp4', 3000);
  const other = await booth.addPhoto('Easter.jpg', 80);
  // The file has no id in the cloud yet, so no display change can be queued for it. The rotation
  // has to go up with the file itself, and the other computer must show it below.
  await booth.changes.updateDisplaySettings(photo.id, { rotation: 90 });
  await booth.sync();
  // Sorted, since the order in which files go up is not what is checked here. The title of the
  // first photo ends in ".jpg" although it was imported as ".jpeg".
  expect(
    media
      .list()
      .map(({ title }) => title)
      .sort(),
  ).toEqual(['Clouds.mp4', 'Easter.jpg', 'Lilies.jpg']);
  await booth.sync();

  const hall = addComputer();
  hall.pinned = [video.id, photo.id];
  await hall.sync();

  // The order of arrival is part of the check: the video is pinned first, yet the photo is told of
  // first. Ids and paths are the same as on the computer that sent them.
  expect(hall.arrived.map(({ id, relPath, name }) => [id, relPath, name])).toEqual([
    [photo.id, photo.relPath, 'Lilies.jpg'],
    [video.id, video.relPath, 'Clouds.mp4'],
  ]);
  expect(hall.index.get(photo.id)).toMatchObject({ rotation: 90, broken: false });
  const masterOf = ({ root }: typeof hall) => readFileSync(join(root, video.id, 'original.mp4'));
  expect(masterOf(hall).equals(masterOf(booth))).toBe(true);

  const { items } = hall.engine.getCloudOnlyMedia();
  expect(items).toEqual([expect.objectContaining({ title: 'Easter.jpg', isComing: false })]);
  // A file that somebody asks for comes even during a show, because `receive` asks whether the
  // computer is online and not whether a show is under way.
  hall.isShowUnderWay = true;
  hall.engine.downloadMediaNow(items[0]?.id);
  // `downloadMediaNow` starts its pass without handing back a promise, so the test has to wait
  // until the queues are empty.
  await hall.engine.whenIdle();
  expect(hall.index.get(other.id)?.broken).toBe(false);
  expect(hall.engine.getCloudOnlyMedia().items).toEqual([]);

  hall.isShowUnderWay = false;
  const palms = await booth.addPhoto('Palms.jpg', 90);
  await booth.sync();
  await hall.sync();
  // Four files are in the church by now, and the newest is not here: nothing pins it and nobody
  // has asked for it.
  expect(hall.engine.getLibraryTotals()).toMatchObject({ totalCount: 4, missingCount: 1 });
  hall.engine.setDownloadEverything(true);
  // The switch by itself only starts the burst timer, which waits for two quiet seconds. `syncNow`
  // cancels that timer and runs the passes at once.
  await hall.engine.syncNow();
  expect(hall.index.get(palms.id)?.broken).toBe(false);
  expect(hall.engine.getReadinessReport()).toMatchObject({ missingCount: 0, unavailableIds: [] });
});

it('goes on with an upload where it was cut off, and asks for new addresses when they run out', async () => {
  const { addComputer, asked, cloud, media, rules } = await startMediaChurch();
  // In parts of 1000 bytes, the video of 2500 bytes goes up as three: 1000, 1000 and 500.
  rules.mediaPartBytes = 1000;
  const booth = addComputer();
  // Starts the engine before there is a file, so that the video comes in during a run and not
  // ahead of it.
  booth.engine.syncScope();
  await booth.addVideo('Clouds.mp4', 2500);
  cloud.faults.add('PUT /storage/{key+}', { instead: { status: 503 } });
  const lift = cloud.faults.add('PUT /storage/{key+}', { times: 1 });

  await booth.sync();
  expect(media.list()).toEqual([]);
  lift();
  cloud.faults.clear();

  // Requests of the first attempt must not count, since the numbers below are about going on after
  // the relaunch.
  cloud.requests.length = 0;
  // One refusal stands for an upload address that has run out. The engine has to ask for new ones
  // and go on, not give the file up.
  cloud.faults.add('PUT /storage/{key+}', { instead: { status: 403 }, times: 1 });
  await booth.relaunch();
  // Ten minutes later, a wait after the failed attempt is over. Only the date is faked: with real
  // timers, whatever sleeps or polls during the sync still wakes up.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 10 * 60_000 });
  onTestFinished(() => void vi.useRealTimers());
  await booth.sync();

  expect(media.list()).toHaveLength(1);
  // One refused request and the two parts that were still owed make three. Had the upload begun
  // from the start, there would be four: the refused one and all three parts.
  expect(asked('PUT', PART)).toBe(3);
  expect(asked('POST', /media\/init$/)).toBe(2);
});

it('has a video of the service count as waiting until it is converted and has gone up', async () => {
  const { addComputer, media } = await startMediaChurch();
  const office = addComputer();
  office.engine.syncScope();
  const { id } = await office.addVideo('Film.mp4', 3000, 'pending');
  office.pinned = [id];
  await office.sync();
  // A video that is still to be converted is noted in the ledger as owed, but nothing of it goes
  // up.
  expect(office.state.getByLocalId('media', id)).toMatchObject({ state: 'dirty' });
  expect(media.list()).toEqual([]);

  // With a limit of 0 the deadline has passed at the first check, so the answer comes at once if
  // anything is owed.
  expect(await office.engine.sendService(0)).toBe('left-behind');
  // Not awaited: it looks every 100 ms whether the service's files have gone up, while the lines
  // below finish the conversion and send the video.
  const sent = office.engine.sendService(10_000);
  office.index.setNormalizeState(id, 'done');
  // The line above changes only the index, of which the engine hears nothing. This call queues the
  // upload.
  office.engine.notifyMediaImported(id);
  await office.engine.syncNow();
  expect(await sent).toBe('sent');
  expect(media.list()).toHaveLength(1);
});

it('says once that a video of the service stays behind unconverted, not at every quit', async () => {
  const { addComputer } = await startMediaChurch();
  const booth = addComputer();
  // Each call stands for a new launch with the given files in the service. The relaunch matters,
  // because an engine reads just once, at its first `sendService`, which videos an earlier launch
  // has told of.
  const startWith = async (ids: string[]) => {
    booth.pinned = ids;
    await booth.relaunch();
    await booth.sync();
  };
  const film = (await booth.addVideo('Film.mp4', 3000, 'pending')).id;
  const trailer = (await booth.addVideo('Trailer.mp4', 2000, 'pending')).id;

  await startWith([film]);
  expect(await booth.engine.sendService(0)).toBe('left-behind');
  // The first call has noted the film as told, but this launch goes by what it read before that.
  // Closing a second time therefore gives the same answer.
  expect(await booth.engine.sendService(0), 'tried again').toBe('left-behind');
  await startWith([film]);
  // Now the film counts as told before and is no longer waited for, although it has still not gone
  // up.
  expect(await booth.engine.sendService(0)).toBe('sent');
  await startWith([film, trailer]);
  // The trailer is new to the service and nobody has been told of it, so it counts even though the
  // film beside it does not.
  expect(await booth.engine.sendService(0)).toBe('left-behind');
});

it('parks a file that finds no room, and sends it once there is some', async () => {
  const { addComputer, media, rules } = await startMediaChurch();
  // Ten bytes are less than any photo needs, so the cloud refuses the upload for want of room.
  rules.mediaQuotaBytes = 10;
  const booth = addComputer();
  booth.engine.syncScope();
  const { id } = await booth.addPhoto('Lilies.jpg');

  await booth.sync();
  expect(booth.state.getByLocalId('media', id)).toMatchObject({ state: 'storage_full' });

  rules.mediaQuotaBytes = 10 ** 9;
  // Nobody imports the photo again or tells the engine of it in between. The sync itself has to
  // offer the parked file once more, and clear its old error when it has gone up.
  await booth.sync();
  expect(media.list()).toHaveLength(1);
  expect(booth.state.getByLocalId('media', id)).toMatchObject({ state: 'synced', lastError: null });
});

it('takes in no damaged file, and tries again', async () => {
  const { addComputer, cloud } = await startMediaChurch();
  const booth = addComputer();
  const { id } = await booth.addPhoto('Lilies.jpg');
  await booth.sync();

  const hall = addComputer();
  hall.pinned = [id];
  // The download succeeds as a request but brings other bytes, so only a check of the content can
  // find the damage.
  const heal = cloud.faults.add('GET /storage/{key+}', { instead: { bytes: 'not what was sent' } });
  await hall.sync();
  expect(hall.engine.getReadinessReport()).toMatchObject({ missingCount: 1 });
  // Neither the library nor the folder for unfinished downloads may keep anything of the damaged
  // file.
  expect(existsSync(join(hall.root, id))).toBe(false);
  expect(readdirSync(join(hall.root, '.downloading'))).toEqual([]);

  heal();
  await hall.sync();
  expect(hall.index.get(id)?.broken).toBe(false);
});

it('deletes in the cloud what was deleted here, and nothing on other computers', async () => {
  const { addComputer, media } = await startMediaChurch();
  const booth = addComputer();
  const { id } = await booth.addPhoto('Lilies.jpg');
  await booth.sync();
  const hall = addComputer();
  hall.pinned = [id];
  await hall.sync();

  // Also what is deleted while nobody is signed in.
  const { teamId } = booth;
  booth.teamId = '';
  // Without a team the engine stops and does not start again, so the deletion below is noted while
  // no run exists.
  booth.engine.syncScope();
  rmSync(join(booth.root, id), { recursive: true });
  // Works on the ledger and the outbox, which outlive a run. The deletion waits there with the
  // file's id in the cloud until the next start sends it.
  booth.engine.notifyMediaDeleted(id);
  booth.teamId = teamId;
  await booth.sync();
  expect(media.list()).toEqual([]);
  expect(existsSync(join(booth.root, id))).toBe(false);

  await hall.sync();
  // The file is still on this computer's disk, so a second round could offer it to the church
  // again. The row marked `cloud_deleted` prevents that.
  await hall.sync();
  expect(hall.state.getByLocalId('media', id)).toMatchObject({ state: 'cloud_deleted' });
  expect(existsSync(join(hall.root, id))).toBe(true);
  expect(media.list()).toEqual([]);
});

it('leaves the church what was only lost here, and fetches it again when it is needed', async () => {
  const { addComputer, media } = await startMediaChurch();
  const booth = addComputer();
  const { id } = await booth.addPhoto('Lilies.jpg');
  await booth.sync();
  const master = join(booth.root, id, 'original.jpg');

  rmSync(master);
  // Nobody has told the engine of the missing file: the pass itself checks the folders and finds
  // it gone. That counts as a loss and not as somebody's wish to delete.
  await booth.sync();
  expect(booth.engine.getCloudOnlyMedia().items).toMatchObject([{ title: 'Lilies.jpg' }]);
  booth.pinned = [id];
  await booth.sync();
  expect(existsSync(master)).toBe(true);
  expect(booth.index.get(id)?.broken).toBe(false);

  // No longer pinned, or the next sync would fetch the file straight back and the list of files
  // that are only in the cloud would be empty.
  booth.pinned = [];
  await booth.changes.deleteMedia(id);
  // Drops the row as `notifyMediaDeleted` does, but queues no deletion and notes none. The
  // church's copy therefore stays.
  booth.engine.notifyMediaLost(id);
  await booth.sync();
  expect(media.list()).toHaveLength(1);
  expect(booth.engine.getCloudOnlyMedia().items).toHaveLength(1);
});

it('has the folder of a file kept that was deleted, and leaves that of a lost one to the cloud', async () => {
  const { addComputer } = await startMediaChurch();
  const booth = addComputer();
  const [deleted, lost] = [await booth.addPhoto('Lilies.jpg'), await booth.addPhoto('Palms.jpg', 80)];
  await booth.sync();
  const keepPlaces = vi.fn();
  const mediaIds = new MediaFolderLedger(booth.state, keepPlaces);
  mediaIds.refresh();
  // Read while the file still has its row, since the deletion below takes the row away.
  const mediaId = mediaIds.mediaIdForLocal(deleted.id);

  booth.engine.notifyMediaDeleted(deleted.id);
  booth.engine.notifyMediaLost(lost.id);
  mediaIds.refresh();
  // One call with a list of one pair: the deleted file and its id in the cloud. The lost file is
  // left out, and the first refresh reported nothing.
  expect(keepPlaces.mock.calls).toEqual([[[[deleted.id, mediaId]]]]);
});

it('takes a file for deleted that the cloud has long forgotten, until somebody imports or restores it', async () => {
  const { addComputer, media } = await startMediaChurch();
  const office = addComputer();
  const { id } = await office.addPhoto('Lilies.jpg');
  // Keeps the cloud's list from becoming empty. With nothing in it at all, the other computer
  // would send its files again instead of taking them for deleted.
  await office.addPhoto('Palms.jpg', 80);
  await office.sync();
  const hall = addComputer();
  hall.pinned = [id];
  await hall.sync();
  const deleteAtOffice = async () => {
    await office.trash.stage([id]);
    await office.trash.graduate([id]);
    office.engine.notifyMediaDeleted(id);
    await office.sync();
    // The cloud no longer says that the file was deleted. The other computer can tell only from
    // its absence in the whole list, compared with what it knew at its relaunch.
    media.forgetDeleted();
    await hall.relaunch();
    await hall.sync();
    expect(hall.state.getByLocalId('media', id)).toMatchObject({ itemId: null, state: 'cloud_deleted' });
    expect(media.list()).toHaveLength(1);
  };
  // A file that is given anew may get another id in the cloud, so it is looked up by its local id,
  // which stays the same.
  const idInCloud = () => media.list().find(({ localId }) => localId === id)?.itemId;

  await deleteAtOffice();
  await office.trash.restore([id]);
  await office.sync();
  await hall.relaunch();
  await hall.sync();
  expect(hall.state.getByLocalId('media', id)).toMatchObject({ itemId: idInCloud(), state: 'synced' });

  await deleteAtOffice();
  // The same picture gets the same local id on every computer, so this import meets the row marked
  // `cloud_deleted` and has to lift it.
  await hall.addPhoto('Lilies.jpg');
  await hall.sync();
  expect(hall.state.getByLocalId('media', id)).toMatchObject({ itemId: idInCloud(), state: 'synced' });
});

it('fetches what was deleted here only once somebody has given it to the church anew', async () => {
  const { addComputer, media } = await startMediaChurch();
  const booth = addComputer();
  const { id } = await booth.addPhoto('Lilies.jpg');
  await booth.sync();
  booth.pinned = [id];
  const syncAndLook = async () => {
    await booth.sync();
    return [existsSync(join(booth.root, id)), booth.engine.getReadinessReport().unavailableIds];
  };

  // From the undo window through the final deletion to the engine's being told, the file stays
  // pinned. At none of the three steps may a sync fetch it back, though the service still misses
  // it.
  await booth.trash.stage([id]);
  expect(await syncAndLook()).toEqual([false, [id]]);
  await booth.trash.graduate([id]);
  expect(await syncAndLook()).toEqual([false, [id]]);
  booth.engine.notifyMediaDeleted(id);
  expect(await syncAndLook()).toEqual([false, [id]]);
  expect(media.list()).toEqual([]);

  const office = addComputer();
  await office.addPhoto('Lilies.jpg');
  await office.sync();
  // The import at the other computer makes it a file of the church again, and the earlier deletion
  // here no longer holds it back.
  expect(await syncAndLook()).toEqual([true, []]);
});

it('sends no deleted file again after its notes are lost, only what is new', async () => {
  const { addComputer, media } = await startMediaChurch();
  const hall = addComputer();
  await hall.addPhoto('Lilies.jpg');
  await hall.addPhoto('Palms.jpg', 80);
  await hall.sync();
  await hall.sync();

  const [deleted] = media.list();
  media.delete(deleted?.itemId ?? '');
  media.forgetDeleted();
  // Without its notes, the computer has a file on disk that the cloud lacks and no row to say that
  // it was once there.
  await hall.relaunch({ losesNotes: true });
  const added = await hall.addPhoto('Easter.jpg', 100);
  await hall.sync();
  expect(hall.state.getByLocalId('media', deleted?.localId ?? '')).toMatchObject({ state: 'cloud_deleted' });
  // Palms and Easter. If the deleted photo had been sent again, there would be three.
  expect(media.list()).toHaveLength(2);
  expect(media.list()).toContainEqual(expect.objectContaining({ localId: added.id }));
});

it('sends everything again to a cloud that has nothing at all', async () => {
  const { addComputer, media } = await startMediaChurch();
  const office = addComputer();
  await office.addPhoto('Lilies.jpg');
  await office.addPhoto('Palms.jpg', 80);
  await office.sync();

  for (const { itemId } of media.list()) media.delete(itemId);
  // Unlike a single absent file, an empty list is not read as a deletion of everything: both
  // photos go up again.
  media.forgetDeleted();
  await office.relaunch();
  await office.sync();
  expect(media.list()).toHaveLength(2);
});

it('deletes in the cloud what was in its undo window while sync was restarted', async () => {
  const { addComputer, media } = await startMediaChurch();
  const office = addComputer();
  const { id } = await office.addPhoto('Lilies.jpg');
  await office.sync();

  await office.trash.stage([id]);
  office.engine.stop();
  await office.sync();
  // The restart must leave the staged file in the cloud and keep its row here.
  // `notifyMediaDeleted` returns early when there is no row, and the deletion below would then
  // never be queued.
  expect(media.list()).toHaveLength(1);
  await office.trash.graduate([id]);
  office.engine.notifyMediaDeleted(id);
  await office.sync();
  expect(media.list()).toEqual([]);
});

it('lets uploads wait for the end of a show, but not what the show needs', async () => {
  const { addComputer, media } = await startMediaChurch();
  const booth = addComputer();
  const { id } = await booth.addPhoto('Lilies.jpg');
  await booth.sync();

  const hall = addComputer();
  hall.isShowUnderWay = true;
  hall.pinned = [id];
  hall.engine.syncScope();
  await hall.addPhoto('Own.jpg', 90);
  await hall.sync();
  expect(hall.index.get(id)?.broken).toBe(false);
  // Still only the first photo: the download went ahead during the show, while this computer's own
  // photo waits in the queue.
  expect(media.list()).toHaveLength(1);

  hall.isShowUnderWay = false;
  await hall.sync();
  expect(media.list()).toHaveLength(2);

  // From here on sync is switched off, and the third photo must stay on this computer.
  hall.isEnabled = false;
  await hall.addPhoto('Later.jpg', 100);
  await hall.sync();
  expect(hall.engine.isRunning()).toBe(false);
  expect(media.list()).toHaveLength(2);
});

it('follows names and rotation both ways, also those that were set while sync was off, but changes nothing during a show', async () => {
  const { addComputer, media, signInAs } = await startMediaChurch();
  const booth = addComputer();
  const { id } = await booth.addPhoto('Lilies.jpg');
  await booth.sync();
  const hall = addComputer();
  hall.pinned = [id];
  await hall.sync();

  hall.isEnabled = false;
  hall.engine.syncScope();
  await hall.changes.updateDisplaySettings(id, { rotation: 180 });
  // Sync is off, but the file has an id in the cloud, so the change is queued. Otherwise the
  // cloud's older rotation would replace it after the restart.
  hall.engine.notifyMediaDisplayChanged(id, { onlyIfUnset: false });
  hall.isEnabled = true;
  await hall.sync();
  expect(media.list()).toEqual([expect.objectContaining({ rotation: 180 })]);

  media.changeDisplay(media.list()[0]?.itemId ?? '', { teamId: '', name: 'White lilies' });
  await booth.sync();
  // The new name arrives without undoing the rotation that came from the other computer.
  expect(booth.index.get(id)).toMatchObject({ rotation: 180, name: 'White lilies' });

  // The file may be on the screens.
  booth.isShowUnderWay = true;
  media.changeDisplay(media.list()[0]?.itemId ?? '', { teamId: '', rotation: 90 });
  await booth.sync();
  expect(booth.index.get(id)).toMatchObject({ rotation: 180 });

  // Not even where the operator's role may not turn it for everybody.
  signInAs('operator');
  await booth.changes.updateDisplaySettings(id, { rotation: 270 });
  booth.engine.notifyMediaDisplayChanged(id, { onlyIfUnset: false });
  await booth.sync();
  // The refusal is told, but the picture stays at 270 as long as the show runs.
  expect(booth.told).toEqual([{ kinds: [], roleRefusedCount: 1 }]);
  expect(booth.index.get(id)).toMatchObject({ rotation: 270 });

  // With the show over, the display that was held back is applied: the church's 90, not the 270
  // that was refused.
  booth.isShowUnderWay = false;
  await booth.sync();
  expect(booth.index.get(id)).toMatchObject({ rotation: 90 });
});

it('owes the cloud no playing copy that is more than it takes', async () => {
  const { addComputer, media, asked } = await startMediaChurch();
  const booth = addComputer();
  const { id } = await booth.addVideo('Sermon.mp4', 3000);
  const put = (name: string, size: number) => {
    writeFileSync(join(booth.root, id, name), 'x');
    // Stretches the one-byte file to the wanted size, so that a very large playing copy need not
    // be written byte by byte.
    truncateSync(join(booth.root, id, name), size);
    return `media-library/${id}/${name}`;
  };
  booth.index.setThumb(id, put('thumb4.webp', 100));
  // One byte above the limit, so that the limit itself is what decides.
  booth.index.setProxy(id, put('proxy720.mp4', MEDIA_MAX_PROXY_BYTES + 1));

  await booth.sync();
  expect(media.list()).toMatchObject([{ title: 'Sermon.mp4', thumb: { byteSize: 100 } }]);
  expect(asked('POST', /proxy/)).toBe(0);
  // The oversized copy is not held as a debt: the file counts as synced without it, and the small
  // poster has gone up.
  expect(booth.state.getByLocalId('media', id)).toMatchObject({ state: 'synced' });
});

it('says once that the disk is full, and goes on when there is room', async () => {
  const { addComputer } = await startMediaChurch();
  const booth = addComputer();
  const { id } = await booth.addPhoto('Lilies.jpg');
  await booth.sync();

  const hall = addComputer();
  hall.pinned = [id];
  const full = { ok: false, reason: 'write_failed', code: 'ENOSPC' } as const;
  vi.mocked(downloadMediaBlob).mockResolvedValue(full);
  await hall.sync();
  await hall.sync();
  // Two passes met the full disk, but the operator hears of it once. The ledger keeps the error
  // all the same.
  expect(hall.told).toEqual([{ kinds: [], isDiskFull: true }]);
  expect(hall.state.getByLocalId('media', id)).toMatchObject({ state: 'error', lastError: 'DISK_FULL' });

  // Brings back the real download, as if room had been made on the disk.
  vi.mocked(downloadMediaBlob).mockRestore();
  await hall.sync();
  expect(hall.state.getByLocalId('media', id)).toMatchObject({ state: 'synced', lastError: null });
});

it('never sends again what support has taken down', async () => {
  const { addComputer, media } = await startMediaChurch();
  const booth = addComputer();
  const { id } = await booth.addPhoto('Lilies.jpg');
  await booth.sync();

  media.delete(media.list()[0]?.itemId ?? '', 'copyright');
  await booth.sync();
  await booth.sync();
  // The second sync neither tells of it again nor offers the file, which stays on this computer's
  // disk.
  expect(booth.told).toEqual([{ kinds: [], copyrightRemovedCount: 1 }]);
  expect(booth.state.getByLocalId('media', id)).toMatchObject({ state: 'removed' });
  expect(existsSync(join(booth.root, id))).toBe(true);

  // Another computer with the same file is told when it offers it.
  const hall = addComputer();
  await hall.addPhoto('Lilies.jpg');
  await hall.sync();
  expect(hall.state.getByLocalId('media', id)).toMatchObject({ state: 'removed' });
  expect(media.list()).toEqual([]);
});

it('brings an edited copy as the same edit, so that no other computer makes it again', async () => {
  const { addComputer } = await startMediaChurch();
  const booth = addComputer();
  const { id: sourceMediaId } = await booth.addPhoto('Lilies.jpg');
  const adjust = normalizeAdjustValues({ brightness: 0.5 });
  // The id follows from the original and the edit's values, and is also the local id of the copy.
  // That is how the other computer can pin it before it has the file.
  const recipe = await adjustRecipeId(sourceMediaId, adjust);
  const bytes = new Uint8Array(await picture(50).jpeg().toBuffer());
  await new EditedCopyWriter(booth).createDerivedPhoto({ sourceMediaId, recipe, adjust, bytes });
  await booth.sync();

  const hall = addComputer();
  hall.pinned = [recipe];
  // The engine has not started here, and without a run the answer is "absent". "unknown" is for a
  // run whose list has not arrived yet.
  expect(hall.engine.cloudDerivedCopyState(recipe)).toBe('absent');
  await hall.sync();
  expect(hall.engine.cloudDerivedCopyState(recipe)).toBe('present');
  expect(hall.arrived).toMatchObject([{ id: recipe, derivedFrom: { mediaId: sourceMediaId, recipe } }]);
  // Only the copy was pinned, so the original stays in the cloud: showing the edit here does not
  // need it.
  expect(hall.engine.getCloudOnlyMedia().items).toMatchObject([{ title: 'Lilies.jpg' }]);
});

it('brings back what the person’s role may not delete', async () => {
  const { addComputer, media, signInAs } = await startMediaChurch();
  const booth = addComputer();
  const { id } = await booth.addPhoto('Lilies.jpg');
  await booth.sync();
  // Kept from before the deletion, to compare with the id that the file has afterwards.
  const [{ itemId } = { itemId: '' }] = media.list();

  signInAs('operator');
  await booth.trash.stage([id]);
  await booth.trash.graduate([id]);
  booth.engine.notifyMediaDeleted(id);
  await booth.sync();

  expect(media.list()).toHaveLength(1);
  expect(existsSync(join(booth.root, id))).toBe(true);
  // The row that the deletion removed is back with the same id, so the file was tied to its old
  // place in the cloud and not sent as a new one.
  expect(booth.state.getByLocalId('media', id)).toMatchObject({ itemId, state: 'synced' });
  expect(booth.told).toEqual([{ kinds: [], roleRefusedCount: 1 }]);
});

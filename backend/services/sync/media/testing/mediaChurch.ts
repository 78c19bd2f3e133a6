/*
 * Sets a test cloud going and builds computers whose MediaSyncEngine talks to it, each with a
 * library, a sync database and upload sessions on disk. A computer is one object that the test and
 * the engine's callbacks share: the test assigns to fields such as isOnline or pinned, the
 * callbacks read them at the moment of the call, and arrived and told gather what the engine
 * reports. The cloud's list reaches an engine through takeInList, which both sync and the engine's
 * own request for a seed call. A relaunch closes the stores and puts newly opened ones into the
 * same object.
 */
import { rmSync } from 'node:fs';
import { join } from 'node:path';
import { setTokenProvider } from '@backend/services/cloud/tokenSource';
import { MediaImportService } from '@backend/services/media/MediaImportService';
import { MediaItemMutationService } from '@backend/services/media/MediaItemMutationService';
import { picture } from '@backend/services/media/testing/pictures';
import { testLibrary } from '@backend/services/media/testing/testLibrary';
import { MediaTrash } from '@backend/services/media/trash/MediaTrash';
import { OutboxQueue } from '@backend/services/outbox/OutboxQueue';
import { setAppPaths } from '@backend/utils/appPaths';
import { CHURCHES } from '@devcloud/churches';
import { startTestCloud } from '@devcloud/testing/startTestCloud';
import type { NormalizeState } from '@shared/media/manifest';
import type { MediaItem } from '@shared/media/mediaItem';
import type { LibraryChangedPayload } from '@shared/sync/library';
import { onTestFinished } from 'vitest';
import { LibrarySyncStateDb } from '../../ledger/LibrarySyncStateDb';
import { openSyncDatabase } from '../../ledger/syncDatabase';
import { onAuthTokenChanged } from '../../status/syncAuthLatch';
import { clientWithoutRetries } from '../../testing/clientWithoutRetries';
import { createMediaTransport } from '../../transport/mediaEndpoints';
import { toMediaManifestItem } from '../cloudList/CloudMedia';
import type { MediaDisplayOp, MediaOutboxOp } from '../engine/MediaContext';
import { MediaSyncEngine } from '../engine/MediaSyncEngine';
import { MEDIA_DISPLAY_OUTBOX_OPTIONS, MEDIA_OUTBOX_OPTIONS } from '../engine/mediaLedger';
import { UPLOAD_SESSIONS_DIRNAME, UploadSessions } from '../upload/UploadSessions';

const { grace } = CHURCHES;

/** The stand-in, and computers of Grace Chapel with a media library each. */
export async function startMediaChurch() {
  const { cloud, line, signIn } = await startTestCloud();
  const { media } = cloud.services.sync.libraryOf(grace.teamId);
  const transport = createMediaTransport(clientWithoutRetries(line.address));

  function signInAs(person: 'owner' | 'operator'): void {
    // Fetched once and then held, so the provider goes on giving this person's token until the
    // next signInAs. Neither call below names a computer: the sign-in belongs to the whole test.
    const token = signIn(person);
    setTokenProvider(async () => token);
    onAuthTokenChanged(token, () => {});
  }
  signInAs('owner');

  function addComputer() {
    const { userData, root, index, sourceFile } = testLibrary();
    setAppPaths({ appRoot: userData, userData, isPackaged: false });
    const importer = new MediaImportService({ root, index });
    const changes = new MediaItemMutationService({ root, index });
    const trash = new MediaTrash(root);
    // Set outside open(), so that a relaunch finds the same file. The state and the two queues
    // each open it for themselves.
    const dbPath = join(userData, 'sync.db');

    const computer = {
      root,
      index,
      changes,
      trash,
      /** What the service shows. */
      pinned: [] as string[],
      isOnline: true,
      isShowUnderWay: false,
      isEnabled: true,
      teamId: grace.teamId as string,
      arrived: [] as MediaItem[],
      told: [] as LibraryChangedPayload[],
      ...open(),

      async addPhoto(name: string, width = 64): Promise<MediaItem> {
        const item = await importer.importFromPath(sourceFile(name, await picture(width).jpeg().toBuffer()));
        computer.engine.notifyMediaChosen(item.id);
        computer.engine.notifyMediaImported(item.id);
        return item;
      },
      /** Nobody looks into it, but for its first bytes. */
      async addVideo(name: string, bytes: number, state: NormalizeState = 'compliant'): Promise<MediaItem> {
        // The text is repeated up to the wanted size: 20 bytes for "a.mp4" hold its 17 characters
        // once and three more dots. With the name in it, videos of equal size but different names
        // differ in their bytes, as long as the size goes beyond the first 12.
        const item = await importer.importFromPath(
          sourceFile(name, Buffer.alloc(bytes, `....ftypisom${name}`)),
        );
        // Set before the engine is told, so that it finds the state in the index when it looks.
        index.setNormalizeState(item.id, state);
        computer.engine.notifyMediaImported(item.id);
        return item;
      },
      /** Takes in what the cloud has, then moves what is to be moved. */
      async sync(): Promise<void> {
        computer.engine.syncScope();
        takeInList();
        computer.engine.notePullCycle();
        // What the list has set off comes to rest first, so that syncNow starts from a settled
        // state.
        await computer.engine.whenIdle();
        await computer.engine.syncNow();
      },
      async relaunch({ losesNotes = false } = {}): Promise<void> {
        await close();
        // SQLite keeps recent writes in the -wal file, so all three have to go together, and only
        // after close() has let go of them. The library and the upload sessions stay, as they lie
        // outside the database.
        if (losesNotes) for (const suffix of ['', '-wal', '-shm']) rmSync(dbPath + suffix, { force: true });
        // Only what open() returns is replaced; pinned, arrived, told and the switches keep their
        // values. A test that has taken engine or state out of the object before still holds the
        // stopped one.
        Object.assign(computer, open());
      },
    };
    onTestFinished(close);

    function takeInList(): void {
      // Read straight from the cloud's service and not over the line, so it also works while
      // isOnline is false. It is the list of Grace's team even when a test has changed teamId.
      // Rows that toMediaManifestItem gives nothing for are dropped.
      const rows = cloud.services.sync.libraryOf(grace.teamId).manifest(0, 0).items;
      computer.engine.notifyMediaManifest(rows.flatMap((row) => toMediaManifestItem(row) ?? []));
    }

    // The order matters: work that is still running may write to the stores, so they close only
    // once the engine is idle. The fields are read here and not earlier, so after a relaunch the
    // present stores are the ones closed.
    async function close(): Promise<void> {
      computer.engine.stop();
      await computer.engine.whenIdle();
      for (const store of [computer.state, computer.outbox, computer.displayOutbox]) store.close();
    }

    // Runs for the first time while the computer object is still being built. The callbacks may
    // therefore name computer, but would throw if the engine called them from its constructor.
    function open() {
      const state = new LibrarySyncStateDb(dbPath);
      const outbox = new OutboxQueue<MediaOutboxOp>({
        db: openSyncDatabase(dbPath),
        ...MEDIA_OUTBOX_OPTIONS,
      });
      const displayOutbox = new OutboxQueue<MediaDisplayOp>({
        db: openSyncDatabase(dbPath),
        ...MEDIA_DISPLAY_OUTBOX_OPTIONS,
      });
      const sessions = new UploadSessions(join(userData, UPLOAD_SESSIONS_DIRNAME));
      const engine = new MediaSyncEngine({
        state,
        outbox,
        displayOutbox,
        transport,
        sessions,
        library: { root, index },
        // The right to edit stays true after signInAs('operator') too, so the engine's scope does
        // not tell the two persons apart.
        getScope: () => ({ teamId: computer.teamId, canEditLibrary: true }),
        hasAuthToken: () => true,
        isOnline: () => computer.isOnline,
        isShowUnderWay: () => computer.isShowUnderWay,
        isMediaSyncEnabled: () => computer.isEnabled,
        getServiceMediaIds: () => computer.pinned,
        getLibraryMediaIds: () => [],
        // The trash reports a failure in its answer; it is turned into an error here, so that the
        // engine does not take the file for restored.
        async restoreLocalMedia(localId) {
          const { failed } = await trash.restore([localId]);
          if (failed.length > 0) throw new Error('Not in Recently Deleted');
        },
        async applyCloudMeta(localId, meta) {
          await changes.applyCloudMeta(localId, meta);
        },
        showArrived: (item) => computer.arrived.push(item),
        showChanged() {},
        onMediaCloudIdsChanged() {},
        // The list is handed over before onSeeded is called, all in one go and without waiting.
        requestManifestSeed(onSeeded) {
          takeInList();
          onSeeded();
        },
        broadcast: (payload) => computer.told.push(payload),
      });
      return { state, outbox, displayOutbox, sessions, engine };
    }

    return computer;
  }

  // Counts the requests of all computers together, as far as they are still in cloud.requests. The
  // pattern must not carry the g flag, as test() would then begin the next path where the last
  // match ended.
  const asked = (method: string, path: RegExp) =>
    cloud.requests.filter((request) => request.method === method && path.test(request.path)).length;

  return { cloud, media, rules: cloud.services.sync.rules, signInAs, addComputer, asked };
}

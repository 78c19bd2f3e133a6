/*
 * Moves one large video up to the cloud or down from it with the real sync engine, and prints the
 * time, memory growth and longest pause as JSON. The order comes as JSON in the first argument.
 * Paths, token and certificate are set first, then the index is opened and, for an upload, the
 * video is put in the library before the engine exists. The cloud's list is handed to the engine
 * by seed, both before the measurement and whenever the engine asks for it. Sampling starts before
 * the engine does and stops once nothing is missing.
 */
import { appendFileSync, mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { monitorEventLoopDelay } from 'node:perf_hooks';
import { setDefaultCACertificates } from 'node:tls';
import { openWalConnection } from '@backend/db/sqliteSafety/connection';
import { createApiClient } from '@backend/services/cloud/apiClient';
import { setTokenProvider } from '@backend/services/cloud/tokenSource';
import { indexNewItem } from '@backend/services/media/item/indexNewItem';
import { writeManifest } from '@backend/services/media/item/mediaPackage';
import { MediaIndex } from '@backend/services/media/mediaIndex/MediaIndex';
import { OutboxQueue } from '@backend/services/outbox/OutboxQueue';
import { LibrarySyncStateDb } from '@backend/services/sync/ledger/LibrarySyncStateDb';
import { openSyncDatabase } from '@backend/services/sync/ledger/syncDatabase';
import { toMediaManifestItem } from '@backend/services/sync/media/cloudList/CloudMedia';
import type { MediaDisplayOp, MediaOutboxOp } from '@backend/services/sync/media/engine/MediaContext';
import { MediaSyncEngine } from '@backend/services/sync/media/engine/MediaSyncEngine';
import {
  MEDIA_DISPLAY_OUTBOX_OPTIONS,
  MEDIA_OUTBOX_OPTIONS,
} from '@backend/services/sync/media/engine/mediaLedger';
import { UploadSessions } from '@backend/services/sync/media/upload/UploadSessions';
import { createMediaTransport } from '@backend/services/sync/transport/mediaEndpoints';
import { createSyncTransport } from '@backend/services/sync/transport/SyncTransport';
import { setAppPaths } from '@backend/utils/appPaths';
import { placeholderVideoInfo } from '@shared/media/manifest';
import { sleep } from '@shared/utils/sleep';
import { z } from 'zod';

// The main process's part in moving one large video, alone in a process so that only its own memory and pauses count.

const MIB = 1024 ** 2;
const VIDEO_ID = '0123456789abcdef';

/**
 * An order that does not fit this shape throws here, before any folder or database is made.
 */
const order = z
  .object({
    direction: z.enum(['up', 'down']),
    mebibytes: z.number(),
    folder: z.string(),
    address: z.string(),
    token: z.string(),
    certificate: z.string(),
    teamId: z.string(),
  })
  .parse(JSON.parse(process.argv[2] ?? ''));
const { direction, mebibytes, folder, address, token, certificate, teamId } = order;

setDefaultCACertificates([certificate]);
setTokenProvider(async () => token);
setAppPaths({ appRoot: folder, userData: folder, isPackaged: false });

const root = join(folder, 'media-library');
mkdirSync(root, { recursive: true });
const index = new MediaIndex(openWalConnection(join(folder, 'library.db')));
// The function is declared further down but uses `root` and `index`, so it can be called only
// after both are set.
if (direction === 'up') await putVideoInLibrary();

const client = createApiClient(address);
const dbPath = join(folder, 'sync.db');
/**
 * The ledger and both outboxes live in one database file, each opened by the same path.
 */
const engine = new MediaSyncEngine({
  state: new LibrarySyncStateDb(dbPath),
  outbox: new OutboxQueue<MediaOutboxOp>({ db: openSyncDatabase(dbPath), ...MEDIA_OUTBOX_OPTIONS }),
  displayOutbox: new OutboxQueue<MediaDisplayOp>({
    db: openSyncDatabase(dbPath),
    ...MEDIA_DISPLAY_OUTBOX_OPTIONS,
  }),
  transport: createMediaTransport(client),
  sessions: new UploadSessions(join(folder, 'sessions')),
  library: { root, index },
  // Fixed answers stand in for the state of a whole program: signed in, online, allowed to edit
  // and with no show under way, so that none of these holds the transfer back.
  getScope: () => ({ teamId, canEditLibrary: true }),
  hasAuthToken: () => true,
  isOnline: () => true,
  isShowUnderWay: () => false,
  isMediaSyncEnabled: () => true,
  // The service names the one video, and the library's own list stays empty.
  getServiceMediaIds: () => [VIDEO_ID],
  getLibraryMediaIds: () => [],
  restoreLocalMedia: async () => {},
  applyCloudMeta: async () => {},
  showArrived() {},
  showChanged() {},
  onMediaCloudIdsChanged() {},
  broadcast() {},
  requestManifestSeed: (onSeeded) => void seed(onSeeded),
});

async function seed(onSeeded: () => void): Promise<void> {
  // Counting from 0 asks for the whole list, not just what changed since an earlier one.
  const answer = await createSyncTransport(client).fetchLibraryManifest({ teamId, since: 0 });
  // A failed or unchanged answer becomes an empty list, and the engine is still told and
  // `onSeeded` still called, so no caller is left waiting.
  const rows = answer.ok && !answer.notModified ? answer.manifest.items : [];
  // Rows that give no media item are dropped.
  engine.notifyMediaManifest(rows.flatMap((row) => toMediaManifestItem(row) ?? []));
  onSeeded();
}

async function putVideoInLibrary(): Promise<void> {
  const itemDir = join(root, VIDEO_ID);
  const file = 'original.mp4';
  mkdirSync(itemDir);
  // An MP4 file names its type with "ftyp" after its first four bytes. What follows is filler, not
  // playable video.
  writeFileSync(join(itemDir, file), '....ftypisom');
  const frames = Buffer.alloc(MIB, 'frames');
  // One buffer of a mebibyte is written again and again, so even a long video does not swell this
  // process before it is measured.
  for (let written = 0; written < mebibytes; written++) appendFileSync(join(itemDir, file), frames);

  await writeManifest(itemDir, {
    schemaVersion: 1,
    name: 'Long.mp4',
    parts: { master: { file, bytes: mebibytes * MIB, sha256: null } },
    video: placeholderVideoInfo('compliant'),
  });
  await indexNewItem({ root, index }, VIDEO_ID);
}

// By the time a video moves, the program has long spoken with the cloud.
await seed(() => {});
// Node offers gc only when it is started with the flag for it. Otherwise this does nothing, and
// the baseline may include garbage.
globalThis.gc?.();
await sleep(500);
const before = process.memoryUsage().rss;
let most = before;
/**
 * Resident memory is looked at every 50 ms, so a shorter peak can go unseen.
 */
const sampler = setInterval(() => {
  most = Math.max(most, process.memoryUsage().rss);
}, 50);
const delay = monitorEventLoopDelay({ resolution: 1 });
delay.enable();
const startedAt = performance.now();

engine.start();
// Nothing missing is not enough by itself: with a total of 0, the engine does not yet know of the
// video.
while (engine.getReadinessReport().missingCount > 0 || engine.getLibraryTotals().totalCount === 0) {
  if (direction === 'up') {
    // On the way up, each round lets the engine finish and then fetches the cloud's list anew, so
    // that the engine can learn what has arrived there.
    await engine.whenIdle();
    await seed(() => {});
  }
  // The state is looked at between pauses, so the time can come out about 100 ms too long.
  await sleep(100);
}

const seconds = (performance.now() - startedAt) / 1000;
clearInterval(sampler);
delay.disable();
engine.stop();
// Growth is the peak less the baseline: from 150 MiB to 210 MiB gives 60. The delay is in
// nanoseconds, hence the division for milliseconds.
process.stdout.write(
  JSON.stringify({ seconds, grownMib: (most - before) / MIB, longestPauseMs: delay.max / 1e6 }),
);
// Ends the process at once, whatever connections or timers are still open.
process.exit();

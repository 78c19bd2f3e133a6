/*
 * Measures what sync adds to the work of the main process: to each save of a long service, at
 * rest, and while a large video moves. Saves and engine run in this process and share one
 * temporary folder and one cloud; each video moves in a child process. The certificate and the app
 * paths are set first, because the timeline database and the engine's connection depend on them.
 * The engine is stopped before the videos start, so its work is not part of their figures.
 */
import { execFile } from 'node:child_process';
import { mkdtempSync, readdirSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setDefaultCACertificates } from 'node:tls';
import { promisify } from 'node:util';
import { TimelineDatabase } from '@backend/db/timelineDb/TimelineDatabase';
import { createApiClient } from '@backend/services/cloud/apiClient';
import { setTokenProvider } from '@backend/services/cloud/tokenSource';
import { OutboxQueue } from '@backend/services/outbox/OutboxQueue';
import { openSyncDatabase } from '@backend/services/sync/ledger/syncDatabase';
import { TimelineSyncStateDb } from '@backend/services/sync/ledger/TimelineSyncStateDb';
import { TIMELINE_OUTBOX_OPTIONS, type TimelinePushOp } from '@backend/services/sync/timeline/pushOp';
import { TimelineSyncEngine } from '@backend/services/sync/timeline/TimelineSyncEngine';
import { createSyncTransport } from '@backend/services/sync/transport/SyncTransport';
import { setAppPaths } from '@backend/utils/appPaths';
import { seatClaimedSchema } from '@cloud/seats';
import { CHURCHES } from '@devcloud/churches';
import { DevCloud } from '@devcloud/DevCloud';
import type { SlideV3 } from '@shared/timeline/slide';
import { aSlide } from '@shared/timeline/testing/timelineOf';
import type { TimelineV3 } from '@shared/timeline/timeline';
import { sleep } from '@shared/utils/sleep';
import { z } from 'zod';
import { median, report, timeMs } from './harness/measure';

const SAVES = 60;
/** Longer than every timer of the engine. */
const IDLE_MS = 70_000;
const VIDEO_MIB = 1024;

const { teamId, people } = CHURCHES.grace;

/** 1,000 slides of four lines each, with a first one that says which edit this is. */
function serviceOf(edit: number): TimelineV3 {
  const lines = [
    'Amazing grace, how sweet the sound',
    'That saved a wretch like me',
    'I once was lost',
    'Was blind',
  ];
  const text = lines.join('\n');

  // Only `slide-0` differs between edits: in edit 3 its content reads `Edit 3`, while the other
  // 999 slides stay equal to those of edit 2.
  const slides = Array.from(
    { length: 1000 },
    (_, index): SlideV3 =>
      aSlide(`slide-${index}`, {
        kind: 'songLyrics',
        content: index === 0 ? `Edit ${edit}` : text,
        payload: { type: 'song', layout: 'lyrics', fields: [{ role: 'song-lyrics', text }] },
        metadata: { sectionName: 'Verse', lyricLines: lines },
      }),
  );
  return {
    timelineOrder: slides.map(({ id }) => id),
    slides: new Map(slides.map((slide) => [slide.id, slide])),
    groups: new Map(),
  };
}

/**
 * Claims a seat as the church's owner and finishes a first sync before it answers, which keeps the
 * connecting and the first exchange out of the timed saves.
 */
async function startEngine(cloud: DevCloud, folder: string) {
  const { address } = await cloud.openLine();
  const account = cloud.state.accounts.find(people.owner.uid);
  const token = account ? cloud.state.accounts.issue('id', account) : null;
  // The same token serves the whole run; without an account the provider gives null.
  setTokenProvider(async () => token);

  const client = createApiClient(address);
  const claim = await client.post('/api/companion/connect', {
    teamId,
    seatId: 'hall',
    deviceName: 'Booth',
    deviceType: 'desktop',
  });
  // A failed claim passes `false` to the schema, which throws here instead of letting the engine
  // start without a connection.
  const { connectionId } = seatClaimedSchema.parse(claim.ok && claim.data);

  // The sync state and the outbox share this file, and `fileTimes` finds it by its name.
  const dbPath = join(folder, 'sync.db');
  const engine = new TimelineSyncEngine({
    state: new TimelineSyncStateDb(dbPath),
    outbox: new OutboxQueue<TimelinePushOp>({ db: openSyncDatabase(dbPath), ...TIMELINE_OUTBOX_OPTIONS }),
    transport: createSyncTransport(client),
    getScope: () => ({ teamId, seatId: 'hall', connectionId }),
    hasAuthToken: () => true,
    isOnline: () => true,
    isServiceRecovered: () => false,
    // Reads from the same instance that the timed saves write to, so the engine sees each edit.
    readLocalTimeline: () => TimelineDatabase.getInstance().loadTimeline(),
    readLocalChecklist: () => [],
    // There is no page in this process, so what the engine would tell one goes nowhere.
    replacePageTimeline() {},
    tellClaimLost() {},
    showStatus() {},
  });
  engine.start();
  await engine.syncNow();
  return engine;
}

const transferFigures = z.object({ seconds: z.number(), grownMib: z.number(), longestPauseMs: z.number() });

/** In a process of its own, since the stand-in keeps the whole video in the memory of this one. */
async function moveVideo(cloud: DevCloud, direction: 'up' | 'down'): Promise<void> {
  // Each transfer opens a line of its own and gets a fresh token, since the child process shares
  // nothing with this one but the order in its argument.
  const { address } = await cloud.openLine();
  const account = cloud.state.accounts.find(people.owner.uid);
  const order = {
    direction,
    mebibytes: VIDEO_MIB,
    folder: join(folder, direction),
    address,
    token: account && cloud.state.accounts.issue('id', account),
    certificate: cloud.certificate.cert,
    teamId,
  };

  const program = join(import.meta.dirname, 'media-sync', 'transferVideo.ts');
  // `--expose-gc` lets the child call the garbage collector itself, and `tsx` lets Node run the
  // TypeScript file.
  const args = ['--expose-gc', '--import', 'tsx', program, JSON.stringify(order)];
  const { stdout } = await promisify(execFile)(process.execPath, args);
  // Only the last line of the output is read, so the child may print others before it. It must not
  // end with a line break, as the last piece would then be empty and the parsing would throw.
  const { seconds, grownMib, longestPauseMs } = transferFigures.parse(
    JSON.parse(stdout.split('\n').at(-1) ?? ''),
  );

  const what = `a ${VIDEO_MIB} MiB video going ${direction}`;
  report(what, seconds, 's');
  report(`${what}: memory that it takes`, grownMib, 'MiB', { atMost: 100 });
  report(`${what}: longest pause of the main process`, longestPauseMs, 'ms', { atMost: 50 });
}

/**
 * One text for each file whose name starts with `sync.db`, which takes in side files that a
 * database keeps under a longer name.
 */
const fileTimes = (folder: string) =>
  readdirSync(folder)
    .filter((name) => name.startsWith('sync.db'))
    .map((name) => `${name} ${statSync(join(folder, name)).mtimeMs}`);

const folder = mkdtempSync(join(tmpdir(), 'orvane-bench-'));
const cloud = await DevCloud.start();
try {
  setDefaultCACertificates([cloud.certificate.cert]);
  setAppPaths({ appRoot: folder, userData: folder, isPackaged: false });
  const db = TimelineDatabase.getInstance();
  // Saved before the engine starts, so that its first sync already finds a timeline.
  db.saveTimeline(serviceOf(0));
  const engine = await startEngine(cloud, folder);

  // Taken in turn, so that whatever else the machine does falls on both.
  const alone: number[] = [];
  const synced: number[] = [];
  for (let save = 1; save <= SAVES; save++) {
    // Built outside both clocks, so that making 1,000 slides counts for neither.
    const service = serviceOf(save);
    alone.push(await timeMs(() => db.saveTimeline(service)));
    synced.push(
      await timeMs(() => {
        // `noteSaved` is inside the clock but the sending is not waited for: this is the delay
        // that a save itself would feel.
        db.saveTimeline(service);
        engine.noteSaved();
      }),
    );
  }
  report('saving 1,000 slides, median', median(alone), 'ms');
  report('the same with sync, median', median(synced), 'ms');
  // If a save alone takes 20 ms, one with sync may take 26 ms.
  report('with sync, compared to without', median(synced) / median(alone), 'times', { atMost: 1.3 });
  report('sending them once the edits are over', await timeMs(() => engine.syncNow()), 'ms');

  // Another round before the first look at the files, so that leftovers of the edits don't count
  // as writing at rest.
  await engine.syncNow();
  const before = fileTimes(folder);
  await sleep(IDLE_MS);
  // A file that was touched has a new time and so a new text: `sync.db 1000` turning into `sync.db
  // 2000` counts as one. A new file counts too, a removed one doesn't.
  const written = fileTimes(folder).filter((time) => !before.includes(time));
  report('files written while idle', written.length, 'files', { atMost: 0 });
  engine.stop();
  db.close();

  // In turn, so that neither transfer slows the other.
  for (const direction of ['up', 'down'] as const) await moveVideo(cloud, direction);
} finally {
  // The folder goes last, once the cloud is closed; `force` keeps a missing one from raising an
  // error.
  await cloud.close();
  rmSync(folder, { recursive: true, force: true });
}

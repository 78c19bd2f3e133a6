/*
 * Plays out a church's work from one seed against a given cloud and reports what went wrong.
 * `simulateChurch` sets up folder and clock; `Simulation.run` starts the computers, takes random
 * steps, then settles and compares. The computers reach the cloud through `lineOf`, whose requests
 * fail at random and let people act while they wait. Writes that reach the cloud add to
 * `pushedItems`, by which `settle` sees that nothing moves any more. The checks after it hold the
 * computers to the cloud's list, to the words the operators still miss, and to having no twins.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setAppPaths } from '@backend/utils/appPaths';
import type {
  LibraryLabels,
  LibraryManifestPage,
  LibraryPullAnswer,
  LibraryPushItem,
  LibraryPushResult,
  MediaFolderList,
} from '@cloud/sync/library';
import { LIBRARY_BODY_KINDS, type LibraryBodyKind } from '@cloud/sync/limits';
import { diffToOps } from '@shared/mediaFolders/diffToOps';
import type { MediaFolderOp } from '@shared/mediaFolders/types';
import { cloudStateFromWire } from '@shared/mediaFolders/wire';
import type { SyncTransport } from '../../transport/SyncTransport';
import { canonicalizeLibraryItem } from '../body/canonicalizeLibraryItem';
import { hashWithoutIds } from '../body/sameLibraryContent';
import { isBodyStateRow } from '../engine/EngineContext';
import { Operators, pick, type Random, randomFrom, wordsIn } from './operator';
import { TestComputer } from './TestComputer';

/** The cloud's side, as the stand-in keeps it. */
export interface CloudLibrary {
  readonly etag: string;
  readonly labels: LibraryLabels;
  list(): { itemId: string; contentHash: string }[];
  manifest(since: number, cursor: number): LibraryManifestPage;
  pull(ids: readonly string[]): LibraryPullAnswer;
  push(item: LibraryPushItem, isFull: boolean): LibraryPushResult;
  delete(itemId: string): void;
  folders(): MediaFolderList;
  changeFolders(ops: readonly MediaFolderOp[]): MediaFolderList;
}

export interface SimulationOutcome {
  /** What went wrong, or nothing. */
  faults: string[];
  items: number;
  /** Conflicted copies, and items that came about twice. */
  copies: number;
}

const STEPS = 100;
/** What one request can carry before a slow line cuts it off: a few of the large decks, never all. */
const LINE_BYTES = 300 * 1024;
const QUIET_ROUNDS = 15;
const NAMES = ['a', 'b', 'c'];

/**
 * Three computers of one church, each with people who create, edit and delete while requests fail, answers get lost and
 * programs are ended. Then all is quiet, and they must agree without having lost a word.
 */
export async function simulateChurch(
  seed: number,
  cloud: CloudLibrary,
  /** Told of each step as it happens. */
  note: (line: string) => void = () => {},
): Promise<SimulationOutcome> {
  const folder = mkdtempSync(join(tmpdir(), 'orvane-converge-'));
  setAppPaths({ appRoot: folder, userData: folder, isPackaged: false });
  const realNow = Date.now;
  // Simulation and operators draw from this one generator, so an added or dropped draw shifts what
  // follows for a given seed.
  const simulation = new Simulation(randomFrom(seed), cloud, folder, note);

  // Reads the offset at each call, so a jump takes effect at once. `new Date()` does not go
  // through this function and keeps real time.
  Date.now = () => realNow() + simulation.clockOffsetMs;
  try {
    return await simulation.run();
  } finally {
    // The computers quit first, while their folders still exist and the shifted clock is in place.
    await simulation.end();
    Date.now = realNow;
    rmSync(folder, { recursive: true, force: true, maxRetries: 10 });
  }
}

class Simulation {
  clockOffsetMs = 0;
  private readonly computers: TestComputer[] = [];
  private readonly operators: Operators;
  private isTroubled = true;
  private isCloudAway = false;
  private isPaused = false;
  /**
   * Items, deletes and folder changes that reached the cloud, counted even when the answer is then
   * lost.
   */
  private pushedItems = 0;

  constructor(
    private readonly random: Random,
    private readonly cloud: CloudLibrary,
    private readonly folder: string,
    private readonly note: (line: string) => void,
  ) {
    this.operators = new Operators(random);
  }

  async run(): Promise<SimulationOutcome> {
    for (const name of NAMES) {
      const setup = { name, folder: join(this.folder, name), transport: this.lineOf(name), teamId: '' };
      const computer = await TestComputer.start(setup);
      await this.operators.importHymnal(computer);
      // Listed only after its import, so `meanwhile` does not find the computer before then and
      // nobody types there during the import.
      this.computers.push(computer);
    }
    // Joining waits until the three hymnals exist, so the engines meet the same songs under
    // different ids.
    for (const computer of this.computers) {
      computer.scope.teamId = 'church';
      computer.engine.syncScope();
    }
    for (let step = 0; step < STEPS; step++) await this.step();

    // `settle` has to come first: the other checks read the stores as it leaves them.
    const faults = [
      ...(await this.settle()),
      ...this.disagreements(),
      ...this.lostWords(),
      ...this.doubled(),
    ];
    const titles = this.computers[0]?.songs.getAll().map(({ title }) => title) ?? [];
    return {
      faults,
      items: this.cloud.list().length,
      copies: titles.filter((title) => title.includes('conflicted copy')).length,
    };
  }

  async end(): Promise<void> {
    for (const computer of this.computers) await computer.quit();
  }

  private async step(): Promise<void> {
    const computer = pick(this.random, this.computers);
    if (!computer) return;

    const chance = this.random();
    // Pull and drain are not awaited, so they can overlap with later steps; `syncNow` is. Out of
    // 100 steps, about 55 are something a person does, 4 move the clock by 20 seconds, and 2 or 3
    // toggle the cloud's absence.
    if (chance < 0.55) this.tell(computer, await this.operators.act(computer));
    else if (chance < 0.7) void computer.engine.requestPullNow();
    else if (chance < 0.8) await computer.engine.syncNow();
    else if (chance < 0.86) void computer.engine.drainNow();
    else if (chance < 0.9) this.clockOffsetMs += 20_000;
    else if (chance < 0.925) this.isCloudAway = !this.isCloudAway;
    else if (chance < 0.93) this.isPaused = !this.isPaused;
    else if (chance < 0.945) {
      this.tell(computer, 'is relaunched');
      await computer.relaunch();
    } else if (chance < 0.96) {
      this.tell(computer, 'crashes');
      await computer.crash();
    } else if (chance < 0.965) {
      this.tell(computer, 'loses its ledger');
      await computer.relaunch({ withoutLedger: true });
    } else {
      computer.isSignedIn = !computer.isSignedIn;
      this.tell(computer, computer.isSignedIn ? 'signs in' : 'signs out');
      if (computer.isSignedIn) computer.engine.syncScope();
      else computer.engine.stop();
    }
  }

  /** A line to the cloud. Whatever a request waits for, people go on working. */
  private lineOf(name: string): SyncTransport {
    const { cloud } = this;
    const ask = async <Data>(
      what: string,
      work: () => Data,
      bodiesOf: (data: Data) => readonly { body: string }[] = () => [],
    ): Promise<{ ok: true; data: Data } | typeof NO_ANSWER> => {
      await this.meanwhile(name);
      // Lost on the way there: the cloud has done nothing.
      if (this.isTroubled && (this.isCloudAway || this.random() < 0.08)) return NO_ANSWER;

      const data = work();
      // Holds in quiet times too, so repeating the same oversized pull does not help; it takes a
      // smaller one.
      if (isTooMuch(bodiesOf(data))) return NO_ANSWER;
      await this.meanwhile(name);
      // Lost on the way back: the cloud has already done the work, so a repeated push or delete
      // meets its own result.
      if (this.isTroubled && this.random() < 0.08) {
        this.note(`${name} gets no answer to its ${what}`);
        return NO_ANSWER;
      }
      // A copy, so that neither side can change the other's objects.
      return { ok: true, data: structuredClone(data) };
    };
    const unused = () => Promise.reject(new Error('not part of this simulation'));

    return {
      async fetchLibraryManifest({ since = 0, cursor, etag }) {
        // Manifest and etag are read in one go, with no wait between them, so they describe the
        // same state. Null stands for an etag the computer already has.
        const answer = await ask('manifest', () =>
          cloud.etag === etag
            ? null
            : { manifest: cloud.manifest(since, Number(cursor ?? 0)), etag: cloud.etag },
        );
        if (!answer.ok) return answer;
        if (!answer.data) return { ok: true, notModified: true };
        return { ok: true, notModified: false, ...answer.data };
      },
      pullLibraryItems: ({ ids }) =>
        ask(
          'pull',
          () => cloud.pull(ids),
          ({ items }) => items,
        ),
      pushLibraryItems: async ({ items }) => {
        // These three checks turn a push down before `ask`, so the cloud sees none of it and
        // nobody acts meanwhile. Pause and rate limit end with the trouble; the size limit does
        // not.
        if (isTooMuch(items)) return NO_ANSWER;
        if (this.isTroubled && this.isPaused) return refusal('paused', 403);
        if (this.isTroubled && this.random() < 0.1) return refusal('rate_limited', 429);
        return ask('push', () => {
          this.pushedItems += items.length;
          return { results: items.map((item) => cloud.push(item, false)) };
        });
      },
      deleteLibraryItems: ({ ids }) =>
        ask('delete', () => {
          this.pushedItems += ids.length;
          for (const id of ids) cloud.delete(id);
          return { results: ids.map((itemId) => ({ itemId, status: 'deleted' })) };
        }),
      getLibraryLabels: () => ask('labels', () => cloud.labels),
      getMediaFolders: () => ask('folders', () => cloud.folders()),
      pushMediaFolders: ({ ops }) =>
        ask('folder push', () => {
          this.pushedItems += ops.length;
          return cloud.changeFolders(ops);
        }),
      fetchTimelineManifest: unused,
      pullTimeline: unused,
      pushTimeline: unused,
    };
  }

  /**
   * Gives other pending work a turn, then sometimes has someone act at the same computer, both
   * before the cloud does its work and before the answer arrives. Thus an item may change between
   * being sent and being confirmed.
   */
  private async meanwhile(name: string): Promise<void> {
    await new Promise((resolve) => setImmediate(resolve));
    const computer = this.computers.find((each) => each.name === name);
    if (this.isTroubled && computer?.isRunning && this.random() < 0.15) {
      this.tell(computer, `(during a request) ${await this.operators.act(computer)}`);
    }
  }

  /** All is well from here on. Answers what is still moving at the end. */
  private async settle(): Promise<string[]> {
    this.isTroubled = false;
    this.note('quiet');
    // Staged deletions are taken back, since the operators still miss their words.
    for (const { songs, slides } of this.computers) {
      songs.trash.restoreAllStaged();
      slides.trash.restoreAllStaged();
    }

    for (let round = 0; round < QUIET_ROUNDS; round++) {
      const before = this.pushedItems;
      for (const computer of this.computers) {
        computer.isSignedIn = true;
        computer.engine.syncScope();
        // Ten minutes for each computer, so half an hour per round, to get past waits that run on
        // the clock.
        this.clockOffsetMs += 10 * 60_000;
        await computer.engine.whenIdle();
        await computer.engine.syncNow();
      }
      // Rounds 0 to 2 run in any case, so the earliest end is after the fourth. A round counts as
      // still only if none of the computers pushed in it.
      if (round > 2 && this.pushedItems === before) return [];
    }
    return ['the computers never stop pushing'];
  }

  private disagreements(): string[] {
    const inCloud = this.cloud.list().map(({ itemId, contentHash }) => `${itemId} ${contentHash}`);
    const expected = new Set(inCloud);

    // Compares id and hash together. An item with the right id but old content shows up twice, as
    // lacking in the cloud's form and as extra in its own.
    return this.computers.flatMap((computer) => {
      const here = new Set(this.itemsOf(computer));
      const lacks = expected.difference(here);
      const extra = here.difference(expected);
      const folders = cloudStateFromWire(this.cloud.folders());
      return [
        ...diffToOps(computer.folders.getState(), folders).map(
          (op) => `${computer.name} would ${JSON.stringify(op)}`,
        ),
        ...[...lacks].map((item) => `${computer.name} lacks ${item} ${this.placeOf(computer, item)}`),
        ...[...extra].map((item) => `${computer.name} has ${item} ${this.placeOf(computer, item)}`),
      ];
    });
  }

  private placeOf(computer: TestComputer, item: string): string {
    const row = computer.state.getByItemId(item.split(' ')[0] ?? '');
    if (!row || !isBodyStateRow(row)) return '(no row)';
    const { kind, localId, state } = row;
    return `(${kind} ${localId}, ${state}, ${computer.stores.of(kind).whereIs(localId)})`;
  }

  private itemsOf(computer: TestComputer): string[] {
    return LIBRARY_BODY_KINDS.flatMap((kind) => {
      const store = computer.stores.of(kind);
      return store.listLocalIds().map((localId) => {
        const row = computer.state.getByLocalId(kind, localId);
        // Hashed afresh from the stored content rather than taken from the row, so a ledger that
        // wrongly believes itself up to date is found out.
        const hash = canonicalizeLibraryItem(kind, store.readLocal(localId)?.data).contentHash;
        return `${row?.itemId ?? `${kind} ${localId} (${row?.state ?? 'no row'})`} ${hash}`;
      });
    });
  }

  /** Nobody types the same twice, so two items that say the same came from one. */
  private doubled(): string[] {
    return this.computers.flatMap((computer) =>
      LIBRARY_BODY_KINDS.flatMap((kind) => {
        const store = computer.stores.of(kind);
        const items = store
          .listLocalIds()
          .flatMap((localId) => store.readLocal(localId) ?? [])
          .filter(({ title, data }) => this.isToldApart(kind, title, data));
        // Ids are left out of the hash, so the hymnal's songs, imported three times under
        // different ids, show up here unless they were merged into one.
        const same = Map.groupBy(items, ({ data }) => hashWithoutIds(kind, data));
        return [...same.values()]
          .filter(({ length }) => length > 1)
          .map(({ length, 0: item }) => `${computer.name} has ${length} of ${kind} ${item?.title}`);
      }),
    );
  }

  /** Two clashes may leave the same copy, and decks whose words stay at home look alike. */
  private isToldApart(kind: LibraryBodyKind, title: string, data: Record<string, unknown>): boolean {
    // A single word from `broughtBack` is enough to exempt an item.
    return (
      !title.includes('conflicted copy') &&
      !canonicalizeLibraryItem(kind, data).hasOmittedScripture &&
      this.operators.broughtBack.isDisjointFrom(new Set(wordsIn(data)))
    );
  }

  private lostWords(): string[] {
    // One computer holding a word is enough here; whether all of them hold it is for
    // `disagreements` to tell.
    const kept = new Set(
      this.computers.flatMap((computer) => [
        ...wordsIn(computer.songs.readEveryRecord().records),
        ...wordsIn(computer.slides.readEveryRecord().records),
        ...wordsIn(computer.presets.getEveryPresetDocument().documents),
      ]),
    );
    return [...this.operators.missed.difference(kept)].map((word) => `${word} is lost`);
  }

  private tell(computer: TestComputer, what: string): void {
    if (what !== 'nothing') this.note(`${computer.name} ${what}`);
  }
}

const NO_ANSWER = {
  ok: false,
  error: { kind: 'network', retryable: true, message: 'no answer' },
} as const;

const refusal = (kind: 'paused' | 'rate_limited', status: number) => ({
  ok: false as const,
  error: { kind, status, retryable: true, message: 'not now' },
});

/**
 * A single item passes whatever its size, or a huge deck could never travel. Three bodies of
 * 100,000 characters make 300,000 and fit under 307,200; a fourth is too much. `length` counts
 * UTF-16 units, not bytes.
 */
const isTooMuch = (items: readonly { body: string }[]) =>
  items.length > 1 && items.reduce((sum, { body }) => sum + body.length, 0) > LINE_BYTES;

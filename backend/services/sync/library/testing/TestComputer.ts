/*
 * Runs a whole sync engine over real files in one folder, so that tests can act as an operator and
 * can quit, relaunch or crash the program. launch opens the stores, the ledger and the queue, and
 * builds a new engine on them; quit stops the engine and closes them again. The folder is what
 * carries over between launches, along with the fields that launch does not assign. Edits and
 * deletes change the store first and tell the engine second.
 */
import { cpSync, mkdirSync, renameSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { libraryDatabasePath, openLibraryDatabase } from '@backend/db/libraryDb/libraryDatabase';
import { UnifiedPresetDatabase } from '@backend/db/presetDb/UnifiedPresetDatabase';
import { SlideLibrary } from '@backend/services/library/SlideLibrary';
import { SongLibrary } from '@backend/services/library/SongLibrary';
import { MediaFolderStore } from '@backend/services/media/mediaFolders/MediaFolderStore';
import { MediaIndex } from '@backend/services/media/mediaIndex/MediaIndex';
import { OutboxQueue } from '@backend/services/outbox/OutboxQueue';
import type { LibraryBodyKind } from '@cloud/sync/limits';
import { asSaved } from '@shared/sync/cloudVersion';
import type { LibraryChangedPayload } from '@shared/sync/library';
import { LibrarySyncStateDb } from '../../ledger/LibrarySyncStateDb';
import { openSyncDatabase } from '../../ledger/syncDatabase';
import type { SyncTransport } from '../../transport/SyncTransport';
import type { LibraryOutboxOp } from '../engine/EngineContext';
import { LIBRARY_OUTBOX_OPTIONS, LibrarySyncEngine } from '../engine/LibrarySyncEngine';
import { FolderSync } from '../folders/FolderSync';
import { MediaFolderLedger } from '../folders/MediaFolderLedger';
import { createLibraryStoreAccess, type LibraryStoreAccess } from '../store/LibraryStoreAccess';

interface Setup {
  name: string;
  folder: string;
  transport: SyncTransport;
  teamId: string;
  /** How many changes its queue holds; as many as in the program, unless told. */
  queueCap?: number;
}

type Fields = Record<string, unknown> & { id: string; title: string };

/** A computer of a church: real stores and a real engine over real files. The operator's actions are those of the page. */
export class TestComputer {
  /**
   * The engine asks for this object through getScope, so a test can change the team or the right
   * to edit while it runs.
   */
  readonly scope = { teamId: '', seatName: '', canEditLibrary: true };
  /**
   * Made once for each computer, so it goes on collecting over relaunches and crashes.
   */
  readonly told: LibraryChangedPayload[] = [];
  isSignedIn = true;
  isRunning = false;
  /**
   * These are set by launch and replaced at every relaunch, so a reference kept from before points
   * at a closed store.
   */
  songs!: SongLibrary;
  slides!: SlideLibrary;
  presets!: UnifiedPresetDatabase;
  state!: LibrarySyncStateDb;
  outbox!: OutboxQueue<LibraryOutboxOp>;
  folders!: MediaFolderStore;
  engine!: LibrarySyncEngine;
  stores!: LibraryStoreAccess;

  private media!: MediaIndex;

  /**
   * Private, so that start is the way in and nobody gets a computer whose stores are not open.
   */
  private constructor(private readonly setup: Setup) {
    Object.assign(this.scope, { teamId: setup.teamId, seatName: setup.name });
  }

  static async start(setup: Setup): Promise<TestComputer> {
    const computer = new TestComputer(setup);
    await computer.launch();
    return computer;
  }

  get name(): string {
    return this.setup.name;
  }

  private get syncDbPath(): string {
    return join(this.setup.folder, 'sync.db');
  }

  async launch(): Promise<void> {
    const { folder, transport, queueCap = LIBRARY_OUTBOX_OPTIONS.cap } = this.setup;
    mkdirSync(folder, { recursive: true });

    // Songs, decks and the media index share one database path, each through a connection owner of
    // its own that quit closes.
    this.songs = new SongLibrary(libraryDatabasePath(folder));
    this.slides = new SlideLibrary(libraryDatabasePath(folder));
    this.presets = new UnifiedPresetDatabase(folder);
    await this.presets.initialize();
    await this.presets.syncFromFileSystemOnce();

    this.media = new MediaIndex(openLibraryDatabase(libraryDatabasePath(folder)));
    this.folders = new MediaFolderStore(this.media.database);
    this.state = new LibrarySyncStateDb(this.syncDbPath);
    // The queue lives in the same file as the ledger, so losing that file loses both. The cap
    // stands after the spread to win: a queueCap of 2 replaces the default.
    this.outbox = new OutboxQueue({
      db: openSyncDatabase(this.syncDbPath),
      ...LIBRARY_OUTBOX_OPTIONS,
      cap: queueCap,
    });
    // Held as locals, so the callbacks of this engine keep to the stores of its own launch. Scope
    // and sign-in are read through the computer instead, to follow what a test sets.
    const { songs, slides, presets, outbox } = this;
    this.stores = createLibraryStoreAccess({
      getSongLibrary: () => songs,
      getSlideLibrary: () => slides,
      getPresetDb: () => presets,
      invalidateContentVariants: async () => {},
    });
    this.engine = new LibrarySyncEngine({
      state: this.state,
      outbox,
      stores: this.stores,
      folders: new FolderSync(this.folders, new MediaFolderLedger(this.state)),
      transport,
      getScope: () => this.scope,
      hasAuthToken: () => this.isSignedIn,
      isOnline: () => true,
      isShowUnderWay: () => false,
      onMediaManifestItems: () => {},
      readQueuedChanges: () => ({ count: outbox.size(), oldestCreatedAtMs: outbox.oldestCreatedAt() }),
      broadcastChanged: (payload) => this.told.push(payload),
      broadcastStatus: () => {},
      broadcastLabels: () => {},
    });
    this.engine.syncScope();
    this.isRunning = true;
  }

  /** Ends at once, whatever is going on. */
  async quit(): Promise<void> {
    // Stop comes before the wait, so that the pass in flight ends early instead of running to its
    // end.
    this.engine.stop();
    // A pass in flight must find out that it is over before its files are closed.
    await this.engine.whenIdle();
    const { songs, slides, presets, media, state, outbox } = this;
    for (const store of [songs, slides, presets, media, state, outbox]) store.close();
  }

  async relaunch({ withoutLedger = false } = {}): Promise<void> {
    await this.quit();
    // The write-ahead files go too, or SQLite could find leftovers of the old database beside the
    // new one. Songs, decks and presets stay, while the ledger and all queued changes are gone.
    if (withoutLedger) for (const end of ['', '-wal', '-shm']) rmSync(this.syncDbPath + end, { force: true });
    await this.launch();
  }

  /** The program is killed: what its files say at this moment is all that is left of it. */
  async crash(): Promise<void> {
    const { folder } = this.setup;
    const left = `${folder}-left`;
    // Taking the preset turn keeps the copy from falling between a preset's file and its row. The
    // copy itself is synchronous, so nothing else in this process runs during it.
    await this.inTurn('preset', async () => {
      this.isRunning = false;
      cpSync(folder, left, { recursive: true });
    });

    // Whatever the engine still writes while it stops lands in the old folder, which is then
    // deleted. The copy takes over the same path, so launch finds the files as they were at the
    // crash.
    await this.quit();
    rmSync(folder, { recursive: true });
    renameSync(left, folder);
    await this.launch();
  }

  /** What the operator does with a preset takes its turn, from the look at it to the last write. */
  inTurn<Value>(kind: LibraryBodyKind, act: () => Promise<Value>): Promise<Value> {
    // Song and deck writes here are synchronous upserts and need no turn.
    return kind === 'preset' ? this.presets.inTurn(act) : act();
  }

  async save(kind: LibraryBodyKind, record: Fields): Promise<void> {
    // Read before the write, since asSaved needs the record as it was stored. It is null for a new
    // item or one that is not live.
    const stored = this.stores.of(kind).readLocal(record.id)?.data ?? null;
    await this.write(kind, asSaved(stored, record));
    this.engine.notifyLocalChange(kind, record.id);
  }

  /** As it is, and without telling sync. */
  async write(kind: LibraryBodyKind, record: Fields): Promise<void> {
    if (kind === 'preset') {
      // Presets keep their title under name, so the field is renamed for both the file and the
      // row.
      const { title, ...document } = record;
      await this.presets.files.writePresetFile(record.id, { ...document, name: title });
      this.presets.rows.upsertMetadata(record.id, { ...document, name: title });
    } else if (kind === 'song') {
      // The empty list is only a default: slides in the record replace it.
      this.songs.upsert({ slides: [], ...record });
    } else {
      this.slides.upsert(record);
    }
  }

  async delete(kind: LibraryBodyKind, localId: string): Promise<void> {
    // A preset is then 'gone' to sync, while a song or deck is 'deleted' and can be restored if
    // the cloud refuses.
    if (kind === 'preset') {
      await this.presets.permanentDelete(localId);
    } else {
      this.trashOf(kind).stage([localId]);
      this.trashOf(kind).graduate([localId]);
    }
    // Told last, because prepareDelete drops a queued delete whose item is still live.
    this.engine.notifyLocalDelete(kind, localId);
  }

  trashOf(kind: 'song' | 'slide') {
    return (kind === 'song' ? this.songs : this.slides).trash;
  }
}

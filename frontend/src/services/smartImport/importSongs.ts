import { type ImportedSong, isSongItem } from '@shared/import/importedSong';
import type { SharedItem } from '@shared/sync/sharedId';
import { chunk } from '@shared/utils/collections/chunk';
import { createPacer } from '@shared/utils/createPacer';
import type { LibraryCache } from '@/stores/library/LibraryCache';
import { SlideLibraryClient } from '@/stores/library/SlideLibraryClient';
import { SongLibraryClient } from '@/stores/library/SongLibraryClient';
import { createRendererLogger } from '@/utils/logger';
import { toDeck } from './deckFromImport';
import { DeckPlanner } from './deckPlan';
import { toSongData } from './songFromImport';
import { type Decision, indexSongs, type SongIndex, SongPlanner } from './songPlan';

const logger = createRendererLogger('SmartImport');

/** Each write makes the library sort and redraw itself, so items are written many at a time. */
const BATCH_SIZE = 100;

export interface ImportSongsResult {
  imported: number;
  slidesImported: number;
  /** Songs and decks brought up to date with their source. */
  updated: number;
  duplicates: string[];
  failedTitles: string[];
}

export interface ImportProgress {
  current: number;
  total: number;
  title: string;
}

export type ImportPreview = Record<Decision<unknown>['outcome'], number>;

/** How one kind of item gets into its library. */
interface Destination<Stored extends SharedItem> {
  library: LibraryCache<Stored>;
  planner: { decide(item: ImportedSong): Decision<Stored> };
  convert(item: ImportedSong, existing?: Stored, isCorrection?: boolean): Stored;
  countNewAs: 'imported' | 'slidesImported';
}

/** Rejects when the library did not load: every song would then look new, and arrive a second time. */
export async function prepareImportPreview(): Promise<SongIndex> {
  await SongLibraryClient.whenReady();
  if (SongLibraryClient.loadFailed()) await SongLibraryClient.refresh();
  return indexSongs(SongLibraryClient.getAllSongs());
}

async function existingDecks() {
  await SlideLibraryClient.whenReady();
  if (SlideLibraryClient.loadFailed()) {
    await SlideLibraryClient.refresh().catch((error: unknown) =>
      logger.error('Failed to load existing slides for dedup', error),
    );
  }
  return SlideLibraryClient.getAll();
}

/** What importing these songs would do. Saves nothing. */
export async function previewImport(
  songs: readonly ImportedSong[],
  library: SongIndex,
  signal: AbortSignal,
): Promise<ImportPreview> {
  const planner = await SongPlanner.create(library, songs);
  const pace = createPacer();
  const preview = { new: 0, 'already-have': 0, refresh: 0 };

  for (const song of songs) {
    signal.throwIfAborted();
    preview[planner.decide(song).outcome]++;
    await pace();
  }
  return preview;
}

/** Saves songs and decks to their libraries. Nothing is added twice, and nothing the church edited is overwritten. */
export async function importSongs(
  items: readonly ImportedSong[],
  onProgress?: (progress: ImportProgress) => void,
): Promise<ImportSongsResult> {
  const songs = items.filter(isSongItem);
  const decks = items.filter((item) => !isSongItem(item));
  const result: ImportSongsResult = {
    imported: 0,
    slidesImported: 0,
    updated: 0,
    duplicates: [],
    failedTitles: [],
  };
  let current = 0;

  async function importInto<Stored extends SharedItem>(
    destination: Destination<Stored>,
    list: ImportedSong[],
  ) {
    for (const batch of chunk(list, BATCH_SIZE)) {
      await importBatch(batch, destination, result);
      current += batch.length;
      onProgress?.({ current, total: items.length, title: batch.at(-1)?.title ?? '' });
    }
  }

  const songPlanner = await SongPlanner.create(await prepareImportPreview(), songs);
  await importInto(
    { library: SongLibraryClient, planner: songPlanner, convert: toSongData, countNewAs: 'imported' },
    songs,
  );

  await importInto(
    {
      library: SlideLibraryClient,
      planner: new DeckPlanner(await existingDecks(), decks),
      // The slides of another week's deck have no tie to those that the service shows.
      convert: (item, existing = { id: SlideLibraryClient.generateId(), title: '' }, isCorrection = false) =>
        toDeck(item, { ...existing, slides: isCorrection ? existing.slides : undefined }),
      countNewAs: 'slidesImported',
    },
    decks,
  );
  return result;
}

async function importBatch<Stored extends SharedItem>(
  batch: ImportedSong[],
  { library, planner, convert, countNewAs }: Destination<Stored>,
  result: ImportSongsResult,
): Promise<void> {
  const pace = createPacer();
  const writes: { record: Stored; countAs: typeof countNewAs | 'updated'; isCorrection?: boolean }[] = [];

  for (const item of batch) {
    const decision = planner.decide(item);
    if (decision.outcome === 'already-have') result.duplicates.push(item.title);
    else if (decision.outcome === 'new') writes.push({ record: convert(item), countAs: countNewAs });
    else {
      const { existing, isCorrection = true } = decision;
      writes.push({ record: convert(item, existing, isCorrection), countAs: 'updated', isCorrection });
    }
    await pace();
  }

  // A batch is written whole or not at all, so after a failure each item gets a try of its own.
  async function save(group: typeof writes): Promise<void> {
    try {
      await library.saveAll(
        group.map(({ record }) => record),
        new Set(group.flatMap(({ record, isCorrection }) => (isCorrection ? record.id : []))),
      );
      for (const { countAs } of group) result[countAs]++;
    } catch (error) {
      if (group.length > 1) {
        for (const write of group) await save([write]);
        return;
      }
      logger.error(countNewAs === 'imported' ? 'Failed to import song' : 'Failed to import slide', error);
      result.failedTitles.push(...group.map(({ record }) => record.title));
    }
  }
  if (writes.length > 0) await save(writes);
}

import type { ImportedSong } from '@shared/import/importedSong';
import type { SongData } from '@shared/song/song';
import { createPacer } from '@shared/utils/createPacer';
import { Lyrics } from './Lyrics';
import { contentFingerprint, importTagOf, isEditedSinceImport, toSongData } from './songFromImport';
import { comparableTitle, TitleIndex } from './TitleIndex';

const SAME_SONG_SIMILARITY = 0.5;
const RETITLED_SONG_SIMILARITY = 0.8;

export type Decision<Existing> =
  { outcome: 'new' } | { outcome: 'already-have' } | { outcome: 'refresh'; existing: Existing };

interface Identity {
  ccli: string;
  lyrics: Lyrics;
}

interface LibraryEntry extends Identity {
  song: SongData;
  normTitle: string;
}

export interface SongIndex {
  entries: LibraryEntry[];
  byTitle: TitleIndex<LibraryEntry>;
}

function identityOf(ccli: string | undefined, lines: string[]): Identity {
  return { ccli: ccli?.replace(/\D/g, '').replace(/^0+/, '') ?? '', lyrics: new Lyrics(lines) };
}

function hasCcliConflict(a: Identity, b: Identity): boolean {
  return a.ccli !== '' && b.ccli !== '' && a.ccli !== b.ccli;
}

/** For two songs whose titles match. */
function isSameSong(a: Identity, b: Identity): boolean {
  return a.ccli && b.ccli ? a.ccli === b.ccli : a.lyrics.similarityTo(b.lyrics) >= SAME_SONG_SIMILARITY;
}

/** Hidden songs belong in it too: hiding a song must not bring it back at the next import. */
export async function indexSongs(songs: readonly SongData[]): Promise<SongIndex> {
  const pace = createPacer();
  const index: SongIndex = { entries: [], byTitle: new TitleIndex() };

  for (const song of songs) {
    const entry = {
      song,
      normTitle: comparableTitle(song.title),
      ...identityOf(
        song.ccli,
        song.slides.flatMap(({ lines }) => lines),
      ),
    };
    index.entries.push(entry);
    index.byTitle.add(song.title, entry);
    await pace();
  }
  return index;
}

/** Decides, item by item, what one import does with each song. */
export class SongPlanner {
  private readonly seen = new TitleIndex<Identity>();
  private readonly claimed = new Set<LibraryEntry>();
  /** Earlier imports that no incoming title accounts for, by each of their lines. */
  private readonly orphansByLine = new Map<string, LibraryEntry[]>();

  private constructor(private readonly library: SongIndex) {}

  static async create(library: SongIndex, items: readonly ImportedSong[]): Promise<SongPlanner> {
    const planner = new SongPlanner(library);
    const pace = createPacer();
    const incomingTitles = new Set(items.map(({ title }) => comparableTitle(title)));
    const incomingTags = new Set(items.map(importTagOf));

    for (const entry of library.entries) {
      if (
        !incomingTitles.has(entry.normTitle) &&
        entry.song.metadata?.tags?.some((tag) => incomingTags.has(tag))
      )
        planner.addOrphan(entry);
      await pace();
    }
    return planner;
  }

  decide(item: ImportedSong): Decision<SongData> {
    const identity = identityOf(item.ccli, item.slides.flat());

    // Remembered whatever becomes of it: else two copies at the source would overwrite each other at every import.
    if (this.seen.matching(item.title).some((earlier) => isSameSong(earlier, identity)))
      return { outcome: 'already-have' };
    this.seen.add(item.title, identity);

    const namesakes = this.library.byTitle
      .matching(item.title)
      .filter((entry) => !hasCcliConflict(entry, identity));
    const match =
      namesakes.length > 0
        ? namesakes.find((entry) => isSameSong(entry, identity))
        : this.findRetitled(item, identity);
    if (!match) return { outcome: 'new' };

    const { song } = match;
    const isSettled =
      this.claimed.has(match) ||
      isEditedSinceImport(song) ||
      contentFingerprint(toSongData(item)) === song.metadata?.importFingerprint;
    this.claimed.add(match);
    return isSettled ? { outcome: 'already-have' } : { outcome: 'refresh', existing: song };
  }

  private addOrphan(entry: LibraryEntry): void {
    for (const line of new Set(entry.lyrics.lines)) {
      const entries = this.orphansByLine.get(line);
      if (entries) entries.push(entry);
      else this.orphansByLine.set(line, [entry]);
    }
  }

  /** A song that was renamed at the source since it was imported from there. */
  private findRetitled(item: ImportedSong, identity: Identity): LibraryEntry | undefined {
    if (this.orphansByLine.size === 0) return undefined;
    const sharingALine = new Set(identity.lyrics.lines.flatMap((line) => this.orphansByLine.get(line) ?? []));

    return [...sharingALine]
      .filter(
        (entry) =>
          !this.claimed.has(entry) &&
          !hasCcliConflict(entry, identity) &&
          entry.song.metadata?.tags?.includes(importTagOf(item)),
      )
      .map((entry) => ({ entry, similarity: entry.lyrics.similarityTo(identity.lyrics) }))
      .filter(({ similarity }) => similarity >= RETITLED_SONG_SIMILARITY)
      .sort((a, b) => b.similarity - a.similarity)[0]?.entry;
  }
}

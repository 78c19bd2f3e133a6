import type { ImportedSong } from '@shared/import/importedSong';
import type { SongData } from '@shared/song/song';
import { createPacer } from '@shared/utils/createPacer';
import { Lyrics } from './Lyrics';
import { contentFingerprint, importTagOf, isEditedSinceImport, toSongData } from './songFromImport';
import { comparableTitle, TitleIndex } from './TitleIndex';

const SAME_SONG_SIMILARITY = 0.5;
const REPEATED_SONG_SHARE = 0.9;
const RETITLED_SONG_SIMILARITY = 0.8;

export type Decision<Existing> =
  | { outcome: 'new' }
  | { outcome: 'already-have' }
  /** What replaces another week's deck of the same name corrects nothing that the service shows. */
  | { outcome: 'refresh'; existing: Existing; isCorrection?: boolean };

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

const identityOfItem = ({ ccli, slides }: ImportedSong) => identityOf(ccli, slides.flat());

function hasCcliConflict(a: Identity, b: Identity): boolean {
  return a.ccli !== '' && b.ccli !== '' && a.ccli !== b.ccli;
}

/** For two songs whose titles match. */
function isSameSong(a: Identity, b: Identity): boolean {
  return a.ccli && b.ccli ? a.ccli === b.ccli : a.lyrics.similarityTo(b.lyrics) >= SAME_SONG_SIMILARITY;
}

/** Whether the other lyrics would add next to nothing. */
function holdsAll(lyrics: Lyrics, others: Lyrics): boolean {
  return others.shareHeldBy(lyrics) >= REPEATED_SONG_SHARE;
}

function mostAlike(entries: readonly LibraryEntry[], { lyrics }: Identity): LibraryEntry | undefined {
  return entries.toSorted((a, b) => b.lyrics.similarityTo(lyrics) - a.lyrics.similarityTo(lyrics))[0];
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
  private readonly kept = new TitleIndex<Identity>();
  /** Items that are as they were at an earlier import. */
  private readonly unchanged = new Set<ImportedSong>();
  private readonly claimed = new Set<LibraryEntry>();
  /** Earlier imports that no incoming title accounts for, by each of their lines. */
  private readonly orphansByLine = new Map<string, LibraryEntry[]>();

  private constructor(private readonly library: SongIndex) {}

  static async create(library: SongIndex, items: readonly ImportedSong[]): Promise<SongPlanner> {
    const planner = new SongPlanner(library);
    const pace = createPacer();
    const incomingTitles = new Set(items.map(({ title }) => comparableTitle(title)));
    const incomingTags = new Set(items.map(importTagOf));
    const byFingerprint = Map.groupBy(library.entries, ({ song }) => song.metadata?.importFingerprint);
    byFingerprint.delete(undefined);

    for (const entry of library.entries) {
      if (
        !incomingTitles.has(entry.normTitle) &&
        entry.song.metadata?.tags?.some((tag) => incomingTags.has(tag))
      )
        planner.addOrphan(entry);
      await pace();
    }

    // First of all, so that a changed version of a song never takes the copy of an unchanged one.
    for (const item of byFingerprint.size > 0 ? items : []) {
      const copy = byFingerprint.get(contentFingerprint(toSongData(item)))?.shift();
      if (copy) {
        planner.claimed.add(copy);
        planner.unchanged.add(item);
        planner.kept.add(item.title, identityOfItem(item));
      }
      await pace();
    }
    return planner;
  }

  decide(item: ImportedSong): Decision<SongData> {
    const identity = identityOfItem(item);
    if (this.unchanged.has(item) || this.isRepeated(item, identity)) return { outcome: 'already-have' };
    this.kept.add(item.title, identity);

    const namesakes = this.library.byTitle
      .matching(item.title)
      .filter((entry) => !hasCcliConflict(entry, identity));
    const match =
      namesakes.length > 0
        ? this.findEarlierVersion(namesakes, item, identity)
        : this.findRetitled(item, identity);
    if (!match) {
      const isHeld = namesakes.some(({ lyrics }) => holdsAll(lyrics, identity.lyrics));
      return { outcome: isHeld ? 'already-have' : 'new' };
    }

    this.claimed.add(match);
    const { song } = match;
    return isEditedSinceImport(song) ||
      contentFingerprint(toSongData(item, song)) === contentFingerprint(song)
      ? { outcome: 'already-have' }
      : { outcome: 'refresh', existing: song };
  }

  /** Sources hold one song several times over. Only a copy that adds next to nothing is left out. */
  private isRepeated({ title }: ImportedSong, identity: Identity): boolean {
    return this.kept
      .matching(title)
      .some((earlier) => isSameSong(earlier, identity) && holdsAll(earlier.lyrics, identity.lyrics));
  }

  /**
   * The most alike. The church's own songs stand for every version of a song, but an import is replaced only by
   * its own later version: a translation has the same title and even the same CCLI number.
   */
  private findEarlierVersion(
    namesakes: readonly LibraryEntry[],
    item: ImportedSong,
    identity: Identity,
  ): LibraryEntry | undefined {
    return mostAlike(
      namesakes.filter((entry) =>
        isEditedSinceImport(entry.song)
          ? isSameSong(entry, identity)
          : entry.lyrics.similarityTo(identity.lyrics) >= SAME_SONG_SIMILARITY &&
            this.isRefreshedBy(entry, item, identity),
      ),
      identity,
    );
  }

  /** A song is refreshed only from where it came, and never from a copy that merely lacks some of its words. */
  private isRefreshedBy(entry: LibraryEntry, item: ImportedSong, { lyrics }: Identity): boolean {
    return (
      !this.claimed.has(entry) &&
      Boolean(entry.song.metadata?.tags?.includes(importTagOf(item))) &&
      !lyrics.isCutFrom(entry.lyrics)
    );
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

    return mostAlike(
      [...sharingALine].filter(
        (entry) =>
          !hasCcliConflict(entry, identity) &&
          entry.lyrics.similarityTo(identity.lyrics) >= RETITLED_SONG_SIMILARITY &&
          this.isRefreshedBy(entry, item, identity),
      ),
      identity,
    );
  }
}

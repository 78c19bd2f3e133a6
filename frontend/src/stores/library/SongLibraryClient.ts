import { completeSong } from '@shared/song/completeSong';
import { learnSectionProfile } from '@shared/song/labelling/learnProfile';
import { registerSectionProfileSource, type SectionProfile } from '@shared/song/labelling/sectionProfile';
import type { LyricSlide, SongBackground, SongData } from '@shared/song/song';
import { type SongDetail, songDetails } from '@shared/song/songDetails';
import { withoutUndefined } from '@shared/utils/withoutUndefined';
import { createRendererLogger } from '@/utils/logger';
import { LibraryCache } from './LibraryCache';

const SONGS_CHANGED_EVENT = 'songs-changed';

const UNTITLED = 'Untitled Song';

const log = createRendererLogger('SongLibrary');

/** What the lyric editor hands over. */
interface LyricImport {
  slides: LyricSlide[];
  metadata: Partial<Pick<SongData, 'title' | SongDetail>> & {
    smartSplitApplied?: boolean;
  };
  /** Null follows the default preset. Left out, an edited song keeps its own. */
  presetId?: string | null;
  background?: SongBackground | null;
  editingSongId?: string | null;
  /** The `cloudVersion` of the song that was edited. */
  cloudVersion?: string;
}

interface LyricImportResult {
  success: boolean;
  songTitle: string;
  mode: 'create' | 'update';
  /** The id under which the song is stored: its duplicate's, when it was merged into one. */
  songId: string;
}

const wordsOf = (slide: LyricSlide | undefined) => slide?.lines.join('\n').trim();

function areSlidesSimilar(a: readonly LyricSlide[], b: readonly LyricSlide[]): boolean {
  return a.length === b.length && a.every((slide, index) => wordsOf(slide) === wordsOf(b[index]));
}

/** Writes answer whether they succeeded, and never reject. */
class SongLibrary extends LibraryCache<SongData> {
  /** Keyed by the list of songs, which every change replaces. */
  private readonly profiles = new WeakMap<readonly SongData[], SectionProfile>();

  getSong(id: string): SongData | null {
    return this.find(id);
  }

  getAllSongs(): readonly SongData[] {
    return this.getAll();
  }

  getVisibleSongs(): SongData[] {
    return this.getAll().filter((song) => !song.hidden);
  }

  /** How this church names sections, learned from the songs that were stored first. */
  getSectionProfile(): SectionProfile {
    const profile = this.profiles.get(this.getAll()) ?? learnSectionProfile(this.items.values());
    this.profiles.set(this.getAll(), profile);
    return profile;
  }

  /** A new record, not yet stored. */
  createSong(slides: LyricSlide[], title?: string, artist?: string): SongData {
    const now = Date.now();

    return {
      id: this.generateId(),
      title: title || slides[0]?.lines[0] || UNTITLED,
      ...(artist && { artist }),
      slides,
      formatVersion: '2.0',
      metadata: { createdAt: now, updatedAt: now, tags: [] },
    };
  }

  findDuplicateSong({ title, slides }: Pick<SongData, 'title' | 'slides'>): SongData | undefined {
    const wanted = title.toLowerCase();
    return this.items
      .values()
      .find((song) => song.title.toLowerCase() === wanted && areSlidesSimilar(song.slides, slides));
  }

  /** A song that the library already has is merged into that one, which keeps its id and comes out of hiding. */
  addSong(song: SongData): Promise<boolean> {
    const duplicate = this.findDuplicateSong(song);
    if (!duplicate) return this.tryWrite(song.id, song);

    log.warn('Duplicate song detected:', song.title);
    const createdAt = duplicate.metadata?.createdAt ?? song.metadata?.createdAt;
    return this.updateSong(duplicate.id, {
      ...song,
      hidden: song.hidden,
      metadata: { ...song.metadata, createdAt },
    });
  }

  /** A field that the patch holds as undefined is removed. */
  async updateSong(id: string, patch: Partial<SongData>): Promise<boolean> {
    const stored = this.items.get(id);
    if (!stored) {
      log.error('Song not found:', id);
      return false;
    }

    const now = Date.now();
    const metadata = { createdAt: now, ...stored.metadata, ...patch.metadata, updatedAt: now };
    const edited = withoutUndefined({ ...stored, ...patch, id, metadata });
    const isSaved = await this.tryWrite(id, edited);
    if (isSaved) this.announceEdit(stored, edited);
    return isSaved;
  }

  /** For good, not through Recently Deleted. */
  async deleteSong(id: string): Promise<boolean> {
    return this.items.has(id) && this.tryWrite(id, undefined);
  }

  async saveLyricImport(request: LyricImport): Promise<LyricImportResult> {
    const { slides, metadata, presetId, background, editingSongId } = request;
    const songTitle = metadata.title || UNTITLED;

    const fields: Partial<SongData> = {
      title: songTitle,
      slides,
      ...songDetails((detail) => metadata[detail] || undefined),
      smartSplitApplied: metadata.smartSplitApplied || undefined,
      ...(presetId !== undefined && { defaultPreset: presetId || undefined }),
      ...(background && { defaultBackground: background }),
    };
    if (editingSongId) {
      const success = await this.updateSong(editingSongId, { ...fields, cloudVersion: request.cloudVersion });
      return { success, songTitle, mode: 'update', songId: editingSongId };
    }

    const song = { ...this.createSong(slides, songTitle), ...withoutUndefined(fields) };
    const songId = (this.findDuplicateSong(song) ?? song).id;
    return { success: await this.addSong(song), songTitle, mode: 'create', songId };
  }

  private tryWrite(id: string, song: SongData | undefined): Promise<boolean> {
    return this.write(id, song).then(
      () => true,
      () => false,
    );
  }
}

const api = window.songLibraryAPI;

export const SongLibraryClient = new SongLibrary(
  'Song',
  SONGS_CHANGED_EVENT,
  api && {
    ...api,
    async readAll() {
      const reply = await api.getAll();
      if (!reply.ok) throw new Error(reply.error);
      return reply.songs.map(completeSong);
    },
  },
);

registerSectionProfileSource(() => SongLibraryClient.getSectionProfile());

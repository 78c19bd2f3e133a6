import type { LyricSlide, SongData } from '@shared/song/song';
import { songDetails } from '@shared/song/songDetails';
import { flattenVersion, ORIGINAL_VERSION_ID } from '@shared/song/versions';
import { sharedIdOf } from '@shared/sync/sharedId';
import { checkDiskForSaving } from '@/services/saving/timelineSaving';
import { SongLibraryClient } from '@/stores/library/SongLibraryClient';
import { notifyError, notifyWarning } from '@/stores/notifications/notify';
import {
  commitTyping,
  detailsOfSong,
  type SongDetails,
  useLyricEditorStore,
} from '@/stores/songs/lyricEditorStore';
import { runWithoutTimelineHistory } from '@/stores/timelineHistory';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';
import { documentOfSlides, haveSameContent, slidesOfDocument } from '@/utils/songs/lyricDocument';
import { saveVersionSlides } from './songVersions';

const logger = createRendererLogger('LyricEditor');

/** The details as the library stores them. */
export function storedDetailsOf(details: SongDetails) {
  return {
    title: details.title.trim() || 'Untitled Song',
    ...songDetails((detail) => details[detail].trim() || undefined),
    defaultPreset: details.presetId ?? undefined,
  };
}

/** Nothing, and a warning, when the editor holds no slide. */
export function slidesToSave(): LyricSlide[] | undefined {
  commitTyping();
  const slides = slidesOfDocument(useLyricEditorStore.getState().document);
  if (slides.length > 0) return slides;

  notifyWarning('Add a section before you save.');
  return undefined;
}

export function hasUnsavedChanges(): boolean {
  commitTyping();
  const { songId, source, versionId, document, details } = useLyricEditorStore.getState();
  const song = SongLibraryClient.getSong(songId ?? '') ?? source;
  if (!song) return slidesOfDocument(document).length > 0;

  const [typed, stored] = [details, detailsOfSong(song)].map((each) => JSON.stringify(storedDetailsOf(each)));
  const haveDetailsChanged = versionId === ORIGINAL_VERSION_ID && typed !== stored;
  return haveDetailsChanged || !haveSameContent(document, documentOfSlides(flattenVersion(song, versionId)));
}

/** An edit that arrived while the editor was open counts as seen when it changed nothing that is saved here. */
function versionEdited(source: SongData | null, stored: SongData | null): string | undefined {
  if (!source || !stored) return undefined;

  const contentOf = (song: SongData) => JSON.stringify([detailsOfSong(song), song.slides]);
  return contentOf(source) === contentOf(stored) ? stored.cloudVersion : source.cloudVersion;
}

/** Or no correction of the song would reach the service any more. */
function followInService(old: SongData, newId: string): void {
  const { timeline } = useUnifiedStore.getState();
  const oldIds = [old.id, sharedIdOf(old)];
  runWithoutTimelineHistory(() => {
    for (const { id, songMetadata: { songId = '' } = {} } of timeline.groups.values())
      if (oldIds.includes(songId) && !SongLibraryClient.getSong(songId)) timeline.repointSongGroup(id, newId);
  });
}

/** A song that another computer deleted while it was open comes back under a new id, with all its versions. */
async function bringBackDeleted(): Promise<void> {
  const { songId, source } = useLyricEditorStore.getState();
  if (!songId || !source || SongLibraryClient.getSong(songId)) return;

  const song = {
    ...source,
    id: SongLibraryClient.generateId(),
    sharedId: undefined,
    cloudVersion: undefined,
  };
  await SongLibraryClient.saveAll([song]);
  followInService(source, song.id);
  // The operator may have gone on to another song meanwhile.
  if (useLyricEditorStore.getState().songId === songId)
    useLyricEditorStore.setState({ songId: song.id, source: song });
}

/** Stores the open version. A failure is shown to the operator and answers false; the editor keeps its text. */
export async function saveOpenVersion(): Promise<boolean> {
  const slides = slidesToSave();
  if (!slides) return false;
  // Without it the save fails below, which is told there.
  await bringBackDeleted().catch((error: unknown) => logger.error('Could not bring the song back', error));

  const { songId, source, versionId, details, document } = useLyricEditorStore.getState();
  if (songId && versionId !== ORIGINAL_VERSION_ID) {
    const isSaved = await saveVersionSlides(songId, versionId, slides);
    if (!isSaved) void checkDiskForSaving();
    return isSaved;
  }

  const { defaultPreset = null, ...metadata } = storedDetailsOf(details);
  const { success } = await SongLibraryClient.saveLyricImport({
    slides,
    metadata: { ...metadata, smartSplitApplied: document.smartSplitApplied },
    presetId: defaultPreset,
    editingSongId: songId,
    cloudVersion: versionEdited(source, songId ? SongLibraryClient.getSong(songId) : null),
  });

  if (!success) {
    void checkDiskForSaving();
    // The operator is waiting for this answer, so a presentation does not hold it back.
    notifyError("Couldn't save the song.", {
      description: 'Your lyrics are still here. Try again.',
      mustBeSeen: true,
    });
  }
  return success;
}

/*
 * Turns a song into a group record and its slides: a title slide first, then a slide for each
 * lyric slide that is played. Library facts and the slides of one version are first merged into a
 * song input, so a song from the library and one given as loose fields take the same path. The
 * preset is resolved once per group and then decides how the words of its lyric slides are divided
 * into payload fields. Group and children are returned together, for the caller to place.
 */
import { buildSongFields } from '@shared/presets/content/contentFactories';
import { lyricLayoutOf, splitLyricsIntoLineFields } from '@shared/presets/content/lyricLines';
import { buildSongCopyrightText } from '@shared/presets/content/songCopyright';
import type { PresetDocument } from '@shared/presets/document';
import { needsLabelWarning } from '@shared/song/labelWarning';
import { playedSlides, visibleLines } from '@shared/song/lyricSlides';
import { formatSectionLabel } from '@shared/song/sectionLabels';
import type { LyricSlide, SongData } from '@shared/song/song';
import { type SongDetail, songDetails } from '@shared/song/songDetails';
import { flattenVersion, ORIGINAL_VERSION_ID, songVersionsOf } from '@shared/song/versions';
import { titleOnScreens } from '@shared/timeline/copyMark';
import type { GroupV3 } from '@shared/timeline/group';
import type { PayloadField } from '@shared/timeline/payload';
import type { SlideV3 } from '@shared/timeline/slide';
import { withoutUndefined } from '@shared/utils/withoutUndefined';
import { churchCcliLicenseNumber } from '@/stores/account/accountStore';
import { SongLibraryClient } from '@/stores/library/SongLibraryClient';
import { getEffectivePresetId, presetIdToStore } from '@/stores/presets/effectivePreset';
import { usePresetStore } from '@/stores/presets/presetStore';
import type { PlacedGroup } from '@/utils/library/editPlacedGroup';
import { createRendererLogger } from '@/utils/logger';
import { newGroup, ownPresetIdOf } from '@/utils/timeline/groups/groupRecords';

const log = createRendererLogger('SongGroup');

export interface SongInput extends Partial<Pick<SongData, 'id' | 'title' | 'slides' | SongDetail>> {
  presetId?: string;
  songNumber?: string;
  smartSplitApplied?: boolean;
  versionId?: string;
  versionName?: string;
}

/** The input as the library completes it: its facts, and the slides of the version asked for. */
export function completeFromLibrary(input: SongInput, song: SongData): SongInput {
  const versions = songVersionsOf(song);
  // The version asked for wins over the song's default. An id that matches no version finds
  // nothing, and the original version is used instead.
  const version = versions.find(({ id }) => id === (input.versionId ?? song.defaultVersionId));
  const versionId = version?.id ?? ORIGINAL_VERSION_ID;
  const hasChoice = versions.length > 1;

  return {
    ...input,
    id: SongLibraryClient.sharedIdOf(song.id),
    title: input.title || song.title,
    ...songDetails((detail) => song[detail]),
    copyright: input.copyright || song.copyright,
    smartSplitApplied: song.smartSplitApplied,
    presetId: input.presetId || song.defaultPreset,
    slides: flattenVersion(song, versionId),
    versionId: hasChoice ? versionId : undefined,
    versionName: hasChoice ? (version ?? versions[0])?.name : undefined,
  };
}

/** A group of the service anew, from a version of its library song. */
export function buildSongVersion(group: GroupV3, song: SongData, versionId: string): Promise<PlacedGroup> {
  // Only the song number and the group's own preset are carried over. Title, credits and words
  // come from the library again.
  const { songNumber } = group.songMetadata ?? {};
  const presetId = ownPresetIdOf(group);
  return buildSongGroup(completeFromLibrary({ versionId, songNumber, presetId }, song));
}

/** A title slide, then one slide for each that is played. */
export async function buildSongGroup(song: SongInput): Promise<PlacedGroup> {
  // Two ids: this one is stored on the group and its slides, while the effective one below only
  // serves to load the preset that shapes the lyrics.
  const presetId = presetIdToStore('song', song.presetId);
  const shownPresetId = getEffectivePresetId('song', presetId);
  const preset = await usePresetStore.getState().getPreset(shownPresetId);
  if (!preset)
    log.warn(
      `Preset ${shownPresetId} could not be resolved; lyric slides will use a single-line indexed fallback`,
    );

  const title = song.title || 'Untitled Song';
  // An input without slides still gives a group, holding just the title slide.
  const played = playedSlides(song.slides ?? []);
  const children = [
    titleSlideOf(song, title, presetId),
    ...played.map((slide, position) => lyricSlideOf(slide, position, presetId, preset)),
  ];

  const { id: songId, songNumber, versionId, versionName } = song;
  // Undefined keys are dropped, so a false label warning leaves no key at all. The version id is
  // recorded only along with a version name.
  const songMetadata = withoutUndefined({
    songId,
    songNumber,
    ...songDetails((detail) => song[detail]),
    ...(versionName !== undefined && { versionId, versionName }),
    needsLabelWarning: needsLabelWarning(played, song.smartSplitApplied) || undefined,
  });

  const childIds = children.map((child) => child.id);
  return { group: newGroup('SONG', title, { presetId, childIds, songMetadata }), children };
}

function titleSlideOf(
  { copyright, ccli, artist, songNumber }: SongInput,
  title: string,
  presetId: string,
): SlideV3 {
  // The church's licence number is read when the group is built and becomes part of the slide's
  // text.
  const credits = buildSongCopyrightText({
    copyright,
    ccli,
    artist,
    churchCcliLicenseNumber: churchCcliLicenseNumber(),
  });
  const fields = buildSongFields({
    title: titleOnScreens(title),
    copyright: credits,
    songNumber,
    guardLyricsAndTitle: true,
  });

  return withoutUndefined<SlideV3>({
    id: crypto.randomUUID(),
    kind: 'songTitle',
    presetId,
    layout: 'song-title',
    title,
    subtitle: artist,
    songNumber,
    payload: { type: 'song', layout: 'song-title', fields },
    metadata: { isTitleSlide: true, slideIndex: 0 },
  });
}

export function lyricSlideOf(
  slide: LyricSlide,
  position: number,
  presetId: string,
  preset: PresetDocument | null,
): SlideV3 {
  const content = visibleLines(slide).join('\n');
  // A formatted section comes first, then the trimmed custom label. A label of nothing but blanks
  // ends as an empty string.
  const sectionLabel =
    formatSectionLabel(slide.section, slide.sectionNumber) || slide.customLabel?.trim() || '';
  const fields: PayloadField[] = [
    ...lyricFields(content, preset),
    { role: 'song-section', text: sectionLabel },
  ];

  // The title slide holds index 0, so lyric slides count from 1: the third played slide has
  // position 2 and slideIndex 3. An empty label adds no sectionLabel key to the metadata.
  return {
    id: crypto.randomUUID(),
    kind: 'songLyrics',
    presetId,
    layout: 'lyrics',
    content,
    payload: { type: 'song', layout: 'lyrics', fields },
    metadata: { isTitleSlide: false, slideIndex: position + 1, ...(sectionLabel && { sectionLabel }) },
  };
}

function lyricFields(text: string, preset: PresetDocument | null): PayloadField[] {
  // Without a preset the number of lines is unknown, so the whole text, line breaks included, goes
  // into the first line's field.
  if (!preset) return [{ role: 'song-lyric-line-1', text }];

  const { mode, lineCount } = lyricLayoutOf(preset);
  return mode === 'multi' ? splitLyricsIntoLineFields(text, lineCount) : [{ role: 'song-lyrics', text }];
}

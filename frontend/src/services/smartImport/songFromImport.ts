import type { ImportedSong } from '@shared/import/importedSong';
import { mintSlideId } from '@shared/song/lyricSlides';
import { IMPORT_TAG_PREFIX } from '@shared/song/provenance';
import { parseSectionLabel } from '@shared/song/sectionLabels';
import type { LyricSlide, SongData } from '@shared/song/song';
import { songDetails } from '@shared/song/songDetails';
import { randomTag } from '@shared/utils/randomTag';
import { contentDigest } from './contentDigest';

export function importTagOf({ sourceApp }: ImportedSong): string {
  return IMPORT_TAG_PREFIX + sourceApp;
}

/**
 * The item as a library song. Given the song that it refreshes, it keeps that one's id and the church's settings, and
 * the credits that the item lacks.
 */
export function toSongData(item: ImportedSong, existing?: SongData): SongData {
  const now = Date.now();
  const labels =
    item.sections?.flatMap(({ label, slideCount }) => Array<string>(slideCount).fill(label)) ?? [];

  const song: SongData = {
    ...existing,
    id: existing?.id ?? `song-${now}-${randomTag()}`,
    title: item.title,
    ...songDetails((detail) => item[detail] || existing?.[detail]),
    formatVersion: '2.0',
    slides: item.slides.map((lines, index) => ({
      id: existing?.slides[index]?.id ?? mintSlideId(index),
      lines,
      ...sectionOf(labels[index]),
    })),
  };

  const tags = [...new Set([...(existing?.metadata?.tags ?? []), importTagOf(item)])];
  const createdAt = existing?.metadata?.createdAt ?? now;
  return {
    ...song,
    metadata: { createdAt, updatedAt: now, tags, importFingerprint: contentFingerprint(song) },
  };
}

function sectionOf(label = ''): Pick<LyricSlide, 'section' | 'sectionNumber' | 'customLabel'> {
  const parsed = parseSectionLabel(label);
  return parsed.section || label === '' ? parsed : { customLabel: label };
}

/**
 * Whether a refresh would overwrite someone's work. It goes by content rather than by dates, so that it holds
 * however the song was saved, and choosing a preset is not mistaken for an edit. A song of the church's own
 * has no fingerprint, and so always counts as edited.
 */
export function isEditedSinceImport(song: SongData): boolean {
  return song.metadata?.importFingerprint !== contentFingerprint(song);
}

/** Of everything that an import writes, and of the marks that it would wipe. */
export function contentFingerprint({ title, artist, ccli, copyright, slides }: SongData): string {
  return contentDigest([
    [title, artist, ccli, copyright].map((text) => text ?? ''),
    slides.map(({ lines, section, sectionNumber, customLabel, hidden, adLibs, notes }) => [
      lines,
      section,
      sectionNumber,
      customLabel,
      Boolean(hidden),
      adLibs?.filter((mark) => mark.hidden) ?? [],
      notes ?? '',
    ]),
  ]);
}

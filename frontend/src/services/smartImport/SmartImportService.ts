/*
 * Sends the three import requests to window.smartImportAPI and treats every reply alike. A song
 * that carries tagged lyric text gets its slides and section runs rebuilt from that text; other
 * songs pass through as they came. The order of the songs and the other fields of the reply are
 * kept.
 */
import type { ImportedSong, ImportSource } from '@shared/import/importedSong';
import { buildSectionRuns } from '@shared/import/sectionRuns';
import { ensurePronunciations } from '@shared/song/phonetics/pronunciation';
import { formatSectionLabel } from '@shared/song/sectionLabels';
import { chunkBlockIntoSlides } from '@shared/song/text/blocksToSlides';
import { createPacer } from '@shared/utils/createPacer';

export const autoDetect = () => rechunkSongSelectSongs(window.smartImportAPI.autoDetect());

export const scanFromPicker = () => rechunkSongSelectSongs(window.smartImportAPI.scanFromPicker());

export const resolveSource = ({ app, libraryPath }: ImportSource) =>
  rechunkSongSelectSongs(window.smartImportAPI.resolveSource({ app, libraryPath }));

/** Lyrics that came without slide breaks are split as the lyric editor splits them when they are pasted. */
async function rechunkSongSelectSongs<Reply extends { songs: ImportedSong[] }>(
  pending: Promise<Reply>,
): Promise<Reply> {
  const reply = await pending;
  // An empty tagged text counts as none, here and in the loop. A reply without tagged songs goes
  // back as the same object.
  if (!reply.songs.some((song) => song.taggedLyricText)) return reply;

  await ensurePronunciations();
  const pace = createPacer();
  const songs: ImportedSong[] = [];

  for (const song of reply.songs) {
    songs.push(song.taggedLyricText ? rechunk(song, song.taggedLyricText) : song);
    await pace();
  }
  return { ...reply, songs };
}

function rechunk(song: ImportedSong, text: string): ImportedSong {
  const slides = chunkBlockIntoSlides(text);
  // One label for each slide, even an empty one, so that the labels stay in step with the slides.
  const labels = slides.map(
    ({ section, sectionNumber, customLabel = '' }) =>
      formatSectionLabel(section, sectionNumber) || customLabel,
  );
  return { ...song, slides: slides.map(({ lines }) => lines), sections: buildSectionRuns(labels) };
}

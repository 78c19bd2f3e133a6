/*
 * Builds the song and scripture designs of a new library from the ingested photos, without saving
 * anything itself. The sample service installs them and refers to them by their fixed ids.
 */
import type { SamplePhoto } from '@shared/bridge/media';
import { MEDIA_URL_PREFIX } from '@shared/media/libraryLayout';
import { buildPreset } from '@shared/presets/builtIn/builtInPresets';
import type { PresetDocument } from '@shared/presets/document';
import type { NodeTemplate } from '@shared/presets/layouts/layoutTemplates';

/**
 * Installing skips a design whose id the catalog has, so a changed id would count as a new design.
 */
export const STARTER_SONG_PRESET_ID = 'starter-night-sky';
export const STARTER_SCRIPTURE_PRESET_ID = 'starter-deep-valley';

/** The designs that a new library starts with. Unlike the built-in ones, they are the church's to change. */
export function buildStarterPresets(photos: readonly SamplePhoto[]): PresetDocument[] {
  // Gives an empty list when the photo is not there, so the design is still built, only without
  // its picture.
  const backdrop = (file: string): NodeTemplate[] =>
    photos
      .filter((photo) => photo.file === file)
      .map(({ relPath }) => ({
        type: 'image',
        x: 0,
        y: 0,
        width: 1,
        height: 1,
        fit: 'cover',
        src: MEDIA_URL_PREFIX + relPath,
      }));

  // A darker band can fail the brightness test beside this file, which asks for more than 0.24. By
  // its formula #21525F has about 0.28.
  return [
    buildPreset(STARTER_SONG_PRESET_ID, 'song', {
      name: 'Night Sky',
      background: backdrop('night-sky.jpg'),
      type: {
        heading: { fontFamily: 'Outfit', fontWeight: '600' },
        body: { fontFamily: 'Outfit', fontWeight: '500' },
        accent: '#FFC9B0',
        band: '#3B4587',
      },
    }),
    buildPreset(STARTER_SCRIPTURE_PRESET_ID, 'scripture', {
      name: 'Deep Valley',
      background: backdrop('deep-valley.jpg'),
      type: {
        heading: { fontFamily: 'Lora', fontWeight: '600' },
        body: { fontFamily: 'Lora', fontWeight: '500' },
        accent: '#F4DFA6',
        band: '#21525F',
      },
    }),
  ];
}

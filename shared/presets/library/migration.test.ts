/*
 * Pins how an old stored preset is recognised, converted and classed. The version is read from the
 * document's shape alone, and the conversion is then told that version. The last table derives a
 * type from the category or, failing that, from roles.
 */
import { expect, it } from 'vitest';
import { PRESET_SCHEMA_ID } from '../document';
import { detectPresetVersion, inferPresetType, migrateToV3 } from './migration';

// The number 2 marks the second format but the string '2' does not, so that row falls through to
// its styles list. An empty role still means 3.0, since only the key's presence counts.
it.each([
  [{ $schema: PRESET_SCHEMA_ID, styles: [] }, '3.0'],
  [{ formatVersion: 2, styles: [] }, '2.0'],
  [{ formatVersion: '2', styles: [] }, '1.0'],
  [{ nodes: [{ role: '' }] }, '3.0'],
  [{ nodes: [{ textType: 'verse' }] }, '2.0'],
  [{}, 'unknown'],
])('detects the version of %j', (document, version) => {
  expect(detectPresetVersion(document)).toBe(version);
});

it('turns boxes in pixels into fractions, and leaves fractions alone', () => {
  // One side above 4 puts the whole box in pixels, so y: 1 becomes 1/1080. The zero width below
  // counts as not given and takes the default, 400/1920.
  const styles = [
    { role: 'verse', x: 192, y: 1, width: 960, height: 540 },
    { x: 0.25, y: 0.5, width: 0, height: 0.2 },
  ];
  const old = { nodes: [{ type: 'text', textType: 'lyrics', x: 0, y: 108, width: 1920, height: 270 }] };

  expect(migrateToV3({ styles }, '1.0')).toMatchObject({
    category: 'scripture',
    nodes: [
      { x: 0.1, y: 1 / 1080, width: 0.5, height: 0.5 },
      { id: 'text-1', role: 'body', x: 0.25, y: 0.5, width: 400 / 1920, height: 0.2 },
    ],
  });
  expect(migrateToV3(old, '2.0')).toMatchObject({
    category: 'song',
    nodes: [{ role: 'lyrics', x: 0, y: 0.1, width: 1, height: 0.25 }],
  });
});

it.each([
  [{ category: 'scripture', nodes: [{ type: 'text', role: 'song-title' }] }, 'verse'],
  [{ category: 'worship', nodes: [{ type: 'text', role: 'Song-Title' }] }, 'song'],
  [{ nodes: [{ type: 'image', role: 'verse' }] }, 'unknown'],
])('infers the type of %j', (document, type) => {
  expect(inferPresetType(document)).toBe(type);
});

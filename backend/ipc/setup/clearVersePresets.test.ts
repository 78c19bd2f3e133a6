/*
 * Runs the clean-up twice on a temporary folder and checks which presets stay, which one is moved,
 * and that the second run moves nothing.
 */
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it, vi } from 'vitest';
import { tempFolder } from '../../testing/tempFolder';
import { clearVersePresets } from './clearVersePresets';

it('sets aside only the verse presets without a copyright node, and only once', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const userData = tempFolder();
  const folder = join(userData, 'presets');
  const save = (name: string, preset: object) => writeFileSync(join(folder, name), JSON.stringify(preset));
  // `verse` beside another content type is enough to make this a verse preset.
  const outdated = { contentTypes: ['song', 'verse'], nodes: [{ role: 'verse-text' }] };

  mkdirSync(folder);
  writeFileSync(join(folder, 'broken.json'), '{');
  save('outdated.json', outdated);
  save('song.json', { contentTypes: ['song'], nodes: [] });
  save('verse.json', { ...outdated, layouts: { verse: { mainNodes: [{ role: 'verse-copyright' }] } } });

  await clearVersePresets(userData);
  // Just as outdated as the moved one, but it arrives after the first run. It stays because the
  // migration does its work only once per data folder.
  save('later.json', outdated);
  await clearVersePresets(userData);

  expect(readdirSync(folder)).toEqual(['broken.json', 'later.json', 'song.json', 'verse.json']);
  expect(readFileSync(join(userData, 'presets_legacy', 'outdated.json'), 'utf8')).toBe(
    JSON.stringify(outdated),
  );
});

/*
 * Feeds small manifests to parseBackgroundsManifest and checks which are refused whole, and which
 * entries are left out and named in `rejected`.
 */
import { describe, expect, it } from 'vitest';
import { parseBackgroundsManifest } from './backgroundsManifest';
import { POST_SIZES, type PostSizeId } from './postPicture';

/**
 * A grid of 1 by 1 needs exactly one value in each list.
 */
const luma = { cols: 1, rows: 1, mean: [0.2], p90: [0.3] };
const fileOf = (size: PostSizeId) => ({
  path: `${size}.jpg`,
  ...POST_SIZES[size],
  light: 'dark',
  saturation: 0.4,
  luma,
});
const background = (id: string, changes: object = {}) => ({
  id,
  family: 'hills',
  tags: [],
  files: { square: fileOf('square'), tall: fileOf('tall'), story: fileOf('story') },
  ...changes,
});
const style = (key: string, cover: string) => ({ key, name: 'Hills', look: 'classic', cover });
const parse = (changes: object) =>
  parseBackgroundsManifest({ version: 1, generatedAt: '', backgrounds: [], ...changes });

describe('the manifest of backgrounds', () => {
  // An empty list of backgrounds would be accepted. The second case is refused because its list
  // has an entry but no good one.
  it.each([
    ['of another version', { version: 2 }],
    ['without one good background', { backgrounds: [{ id: 'a' }] }],
  ])('%s is refused whole', (_case, changes) => expect(parse(changes)).toBeNull());

  it('leaves out only what is bad, and names it', () => {
    // The story file has the tall picture's measurements, which do not match those required of a
    // story.
    const short = { ...background('short').files, story: fileOf('tall') };
    // The first 'a' stays and the second is rejected for its repeated id. The empty object has no
    // id, so it is named by its position counted from zero, '#3'.
    const backgrounds = [
      background('a', { style: 'gone' }),
      background('a'),
      background('short', { files: short }),
      {},
    ];
    // The style 'gone' falls because its cover, 'short', was itself rejected.
    const read = parse({ backgrounds, styles: [style('hills', 'a'), style('gone', 'short')] });

    expect(read?.rejected).toEqual(['a', 'short', '#3', 'style:gone']);
    expect(read?.manifest.backgrounds).toMatchObject([{ id: 'a' }]);
    // A style that does not exist costs the background only that field, not its place in the list.
    expect(read?.manifest.backgrounds[0]).not.toHaveProperty('style');
    expect(read?.manifest.styles).toMatchObject([{ key: 'hills' }]);
  });
});

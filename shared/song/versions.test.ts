/*
 * Checks how a version's slides are looked up and how a new version is copied from them. Both
 * tests read one shared song, and the second changes only its own copy.
 */
import { expect, it } from 'vitest';
import { sameSlideWords } from './lyricSlides';
import type { SongData } from './song';
import { flattenVersion, newVersionFrom } from './versions';

const song: SongData = {
  id: 'song',
  title: 'Amazing Grace',
  slides: [{ id: 'a', lines: ['Amazing grace', 'oh'], adLibs: [{ line: 1, group: 'manual', hidden: true }] }],
  versions: [
    { id: 'original', name: 'Original' },
    { id: 'silent', name: 'Silent', slides: [] },
  ],
  defaultVersionId: 'silent',
};

it('plays the default version, and Original when the version asked for is gone', () => {
  // Without an id the default `silent` applies. Its empty list is not nullish, so `??` does not
  // fall back to the song's slides.
  expect(flattenVersion(song)).toEqual([]);
  expect(flattenVersion(song, 'original')).toBe(song.slides);
  expect(flattenVersion(song, 'deleted')).toBe(song.slides);
});

it('makes a version that has the same words and shares nothing with its source', () => {
  const { slides = [] } = newVersionFrom(song, 'original', 'Acoustic');
  const [copy, source] = [slides[0], song.slides[0]];

  expect(sameSlideWords(slides, song.slides)).toBe(true);
  expect(copy?.id).not.toBe(source?.id);
  expect(copy?.adLibs).toEqual(source?.adLibs);
  expect(copy?.adLibs?.[0]).not.toBe(source?.adLibs?.[0]);

  // Were the `lines` array shared, this push would reach the source too and the words would still
  // match.
  copy?.lines.push('');
  expect(sameSlideWords(slides, song.slides)).toBe(false);
});

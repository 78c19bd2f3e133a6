/*
 * Pins down the import rules for song numbers, authors, section labels and SongSelect downloads.
 * One sample download is parsed whole, then altered piece by piece to show which parts the parser
 * insists on.
 */
import { expect, it } from 'vitest';
import { dropPlaceholderAuthor, parseCcliNumber } from './ccliNumber';
import { buildSectionRuns, inferSectionRuns } from './sectionRuns';
import { parseSongSelectText } from './songSelectText';

it('accepts only what plainly is a song number, or an author', () => {
  // A number is turned into a string first, and the leading zero of the last entry is dropped.
  expect(['CCLI Song # 7032263', 7032263, 'ccli no. 7032263', ' #07032263'].map(parseCcliNumber)).toEqual(
    Array(4).fill('7032263'),
  );
  // In turn these fail for a foreign word, a hyphen, nothing left after the zeros, a template
  // number behind zeros, nine digits where eight is the limit, and no value.
  expect(['Hymn 312', '123-456', '0', '00001234', '012345679', null].filter(parseCcliNumber)).toEqual([]);
  expect(['Auther  NAME here', ' Fanny Crosby '].map(dropPlaceholderAuthor)).toEqual([
    undefined,
    'Fanny Crosby',
  ]);
});

it('carries a label over the slides that follow it', () => {
  // Item 2 has no label and inherits Verse 1, while item 0 has nothing before it and keeps the
  // empty label.
  const entries = ['', 'Verse 1', '', 'Chorus', 'Chorus'].map((rawLabel, item) => ({ rawLabel, item }));

  expect(inferSectionRuns(entries)).toEqual([
    { label: '', items: [0] },
    { label: 'Verse 1', items: [1, 2] },
    { label: 'Chorus', items: [3, 4] },
  ]);
  // Here an empty label is not filled from its neighbour but forms a run of its own.
  expect(buildSectionRuns(['Tag', 'Tag', ''])).toEqual([
    { label: 'Tag', slideCount: 2 },
    { label: '', slideCount: 1 },
  ]);
});

const DOWNLOAD = `Amazing Grace

Verse 1
Amazing grace
Chorus

Hook
How sweet the sound
CCLI License # 12345

John Newton | Edwin Excell
CCLI License # 555001
CCLI Song # 22025
© Words: Public Domain

© Music: Public Domain
For use solely with the SongSelect® Terms of Use.`;

it('reads a SongSelect download, with either line ending', () => {
  for (const text of [DOWNLOAD, DOWNLOAD.replaceAll('\n', '\r\n')]) {
    expect(parseSongSelectText(text)).toEqual({
      title: 'Amazing Grace',
      lyricText: '[Verse 1]\nAmazing grace\nChorus\n\nHow sweet the sound',
      artist: 'John Newton, Edwin Excell',
      ccli: '22025',
      copyright: '© Music: Public Domain',
      churchCcliLicense: '555001',
    });
  }
});

it.each<[string, string, string | undefined, string]>([
  [
    'a copyright over two lines',
    'Ann Ray | Bo Li\n© 2019 Fern Hill\nRiver Stone (Admin. by\n\nField House)',
    'Ann Ray, Bo Li',
    '© 2019 Fern Hill River Stone (Admin. by Field House)',
  ],
  [
    'authors below the copyright',
    '© 2019 Fern Hill\nStone Publishing\nAnn Ray | Bo Li',
    'Ann Ray, Bo Li',
    '© 2019 Fern Hill Stone Publishing',
  ],
])('keeps %s out of the lyrics', (_, credits, artist, copyright) => {
  const text = `River Song\n\nVerse 1\nOne\n\nCCLI Song # 22025\n${credits}\nFor use solely with the SongSelect® Terms of Use.\nAll rights reserved.`;
  expect(parseSongSelectText(text)).toMatchObject({ lyricText: '[Verse 1]\nOne', artist, copyright });
});

it('reads headings in the language of the song', () => {
  const text = DOWNLOAD.replace('Verse 1', 'Verso 1').replace('\nHook\n', '\nRefrão\n');
  expect(parseSongSelectText(text)?.lyricText).toBe(
    '[Verse 1]\nAmazing grace\nChorus\n\n[Chorus]\nHow sweet the sound',
  );
});

// Each pattern removes one required mark: the terms line, the song number, or the blank line under
// the title.
it.each([/For use.*/, /CCLI Song.*/, /\n(?=\nVerse 1)/])(
  'takes a text without %s for plain lyrics',
  (part) => {
    expect(parseSongSelectText(DOWNLOAD.replace(part, ''))).toBeNull();
  },
);

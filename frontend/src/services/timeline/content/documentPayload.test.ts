/*
 * Table-driven checks of payloadFromContentDocument, with a label, a slide and the expected texts
 * in each row. The payload's list of fields is flattened into one object keyed by role, with the
 * layout beside it, so that a row can state the whole result. The rows pin down which layout a
 * slide gets, when a repeated title leaves the body, and which emphasis marks survive.
 */
import { expect, it } from 'vitest';
import type { DocumentSource } from './contentDocument';
import { payloadFromContentDocument } from './documentPayload';

it.each<[string, DocumentSource, object | undefined]>([
  [
    'a verse, under the label of its translation',
    {
      kind: 'verse',
      content: 'Words',
      ref: 'John 3:16',
      version: 'NIV',
      versionLabel: 'NIV (2011)',
      copyright: 'Notice',
    },
    {
      layout: 'verse',
      verse: 'Words',
      'verse-address': 'John 3:16',
      'verse-version': 'NIV (2011)',
      'verse-copyright': 'Notice',
    },
  ],
  [
    'a verse that was typed as a slide',
    { kind: 'verse', originalType: 'TEXT', content: 'Words', ref: 'John 3:16', version: 'KJV' },
    { layout: 'passage', 'passage-text': 'Words', 'passage-address': 'John 3:16 KJV' },
  ],
  [
    'every line of a lyric slide',
    { kind: 'songLyrics', content: 'One\nTwo' },
    { layout: 'lyrics', 'song-lyrics': 'One\nTwo' },
  ],
  [
    'a body that repeats its title',
    { kind: 'slide', title: 'Love', content: 'Love\n\nis patient' },
    { layout: 'body', 'slide-title': 'Love', 'slide-body': 'is patient' },
  ],
  [
    'a body that merely begins like its title',
    { kind: 'slide', title: 'Love', content: 'Lovely day, 2 * 3' },
    { layout: 'body', 'slide-title': 'Love', 'slide-body': 'Lovely day, 2 * 3' },
  ],
  [
    'sermon points, with their emphasis',
    {
      kind: 'slide',
      metadata: {
        elements: [
          { type: 'main_point', text: 'Be **still**' },
          { type: 'story', text: 'Old', userText: '*New*' },
        ],
      },
    },
    { layout: 'body', 'slide-title': 'Be **still**', 'slide-body': '*New*' },
  ],
  ['nothing for a photo', { kind: 'media' }, undefined],
])('shows %s', (_, slide, expected) => {
  const payload = payloadFromContentDocument(slide);
  // Keyed by role, the texts compare without regard to field order, and a repeated role would keep
  // its last text. An undefined payload passes straight through, which is what the photo row
  // expects.
  const texts = payload && {
    layout: payload.layout,
    ...Object.fromEntries(payload.fields.map(({ role, text }) => [role, text])),
  };

  // A role that the row doesn't list fails it, unless its text is undefined, which toEqual treats
  // as absent.
  expect(texts).toEqual(expected);
});

/*
 * Feeds `completeSong` a song as another client may store it, with nulls and absent lists.
 */
import { expect, it } from 'vitest';
import { completeSong } from './completeSong';

it('reads what another client left out or set to null', () => {
  const stored = `{ "id": "a", "title": "Grace", "artist": null, "slides": [{ "id": "1" }, null, { "id": "2", "lines": ["One", null] }],
    "versions": [{ "id": "original", "name": "Original" }, { "id": "b", "name": "B", "slides": [{ "id": "3" }] }] }`;

  // Null slides and lines are dropped and missing `lines` become empty, but a version without
  // slides is not given an empty list.
  expect(completeSong(JSON.parse(stored))).toEqual({
    id: 'a',
    title: 'Grace',
    slides: [
      { id: '1', lines: [] },
      { id: '2', lines: ['One'] },
    ],
    versions: [
      { id: 'original', name: 'Original' },
      { id: 'b', name: 'B', slides: [{ id: '3', lines: [] }] },
    ],
  });
});

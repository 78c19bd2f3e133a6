/*
 * Checks three rules of groups in tables: which selections may form a group and of what kind, how
 * a scripture group is titled, and where a drag may land. The last runs checkDrag on a small
 * timeline built from a text sketch.
 */
import type { SlideKind } from '@shared/timeline/slide';
import { aSlide, timelineOf } from '@shared/timeline/testing/timelineOf';
import { expect, it } from 'vitest';
import { checkDrag } from '../dragValidation';
import { defaultGroupTitle } from './defaultGroupTitle';
import { groupKindForSlides, slidesCanFormGroup } from './groupRules';

// The rows of 30 and 31 verses lie on either side of the scripture limit. One verse fails although
// that kind allows a single child, because a selection needs two slides.
it.each<[SlideKind[], string | false]>([
  [['verse'], false],
  [Array(30).fill('verse'), 'SCRIPTURE'],
  [Array(31).fill('verse'), false],
  [['media', 'media'], 'MEDIA'],
  [['verse', 'media', 'slide'], 'MIXED'],
  [['songLyrics', 'songLyrics'], false],
  [['songLyrics', 'verse'], false],
])('selection %# forms the group it should', (kinds, expected) => {
  const slides = kinds.map((kind, index) => aSlide(`${index}`, { kind }));
  // The && passes on false for a refused selection and the kind for an accepted one, so one
  // expected value covers both.
  expect(slidesCanFormGroup(slides) && groupKindForSlides(slides)).toBe(expected);
});

// 'Psalms' comes back as 'Psalm' only when a range is formatted; titles that span chapters join
// the references as written.
it.each([
  ['1 John 1:1', '1 John 1:9', '1 John 1:1-9'],
  ['John 3:14-15', 'John 3:16-18', 'John 3:14-18'],
  ['Psalms 23:1', 'Psalms 23:4', 'Psalm 23:1-4'],
  ['John 3:16', 'John 4:1', 'John 3:16 - John 4:1'],
  ['John 3:16', 'Mark 1:1', '2 Verses'],
  ['John 3:16', 'John 3:16', '2 Verses'],
])('calls %s with %s "%s"', (first, last, title) => {
  expect(defaultGroupTitle([aSlide('a', { ref: first }), aSlide('b', { ref: last })], 'SCRIPTURE')).toBe(
    title,
  );
});

it.each([
  ['timeline', 'timeline:verse', 'mini:Reading:a', true],
  ['timeline', 'timeline:photo', 'mini:Reading:a', false],
  ['timeline', 'timeline:photo', 'mini:Mixed:c', true],
  ['timeline', 'timeline:verse', 'mini:Song:b', false],
  ['timeline', 'timeline:Song', 'mini:Mixed:c', false],
  ['timeline', 'timeline:Song', 'delete-zone', true],
  ['sidebar', 'a photo', 'mini:Reading:a', false],
  ['sidebar', 'a photo', 'mini:Mixed:c', true],
  ['mini-timeline', 'mini:Mixed:c', 'timeline-end', false],
])('a drag from the %s of %s onto %s is valid: %s', (activeSourceType, activeId, overId, valid) => {
  const records = timelineOf('verse photo Reading(a) Song(b) Mixed(c)', {
    slides: { verse: { kind: 'verse' }, photo: { kind: 'media' } },
    groups: { Reading: { kind: 'SCRIPTURE' }, Song: { kind: 'SONG' } },
  });

  // activeItemKind is 'media' in every row, yet the verse may enter Reading and the photo may not.
  // For a drag from the timeline, the slide's own record has to decide.
  expect(checkDrag({ activeSourceType, activeId, activeItemKind: 'media', overId }, records).valid).toBe(
    valid,
  );
});

/*
 * Checks that a slide which came without its verse text gets it back from the local copy of the
 * same passage, and that it stays untouched when that copy cannot help.
 */
import type { SlideV3 } from '@shared/timeline/slide';
import { aSlide } from '@shared/timeline/testing/timelineOf';
import { expect, it } from 'vitest';
import { refillOmittedSlideText } from './refillOmittedSlideText';

const passage: Partial<SlideV3> = { kind: 'verse', ref: 'John 3:16', version: 'NIV' };
const payloadOf = (text: string): SlideV3['payload'] => ({
  type: 'verse',
  layout: 'verse',
  fields: [
    { role: 'verse', text },
    { role: 'verse-address', text: 'John 3:16' },
  ],
});

const arrived = aSlide('a', { ...passage, textOmitted: true, payload: payloadOf('') });
const own = aSlide('a', {
  ...passage,
  content: 'For God',
  payload: payloadOf('For God'),
  metadata: { scriptureFetchedAt: '2026-09-06' },
});

it('takes the words of the same passage from this computer', () => {
  // The whole slide must match, so the date in the metadata has to come over along with the words.
  expect(refillOmittedSlideText(arrived, own)).toEqual(own);
});

it.each<[string, SlideV3 | undefined]>([
  ['nothing', undefined],
  ['another translation', { ...own, version: 'ESV' }],
  ['no words either', { ...own, textOmitted: true }],
])('leaves the slide as it came when this computer has %s', (_case, local) => {
  // toBe asks for the very same object, so a slide that cannot be refilled must not even be
  // copied.
  expect(refillOmittedSlideText(arrived, local)).toBe(arrived);
});

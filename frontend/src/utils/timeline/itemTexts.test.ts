/*
 * Checks on one shared timeline how a reference finds its slide and how the service is outlined.
 */
import { timelineOf } from '@shared/timeline/testing/timelineOf';
import { expect, it } from 'vitest';
import { findTimelineSlideForReference } from './findSlideForReference';
import { buildTimelineSnapshot } from './timelineSnapshot';

const timeline = timelineOf('opening notes words clip G[range,short] Talk[point]', {
  slides: {
    opening: { kind: 'slide', layout: 'title', title: 'Living Water', subtitle: 'John 3:16-21' },
    notes: { kind: 'passage', subtitle: 'John 3:16', metadata: { reference: 'Romans 8:1' } },
    words: { kind: 'songLyrics', title: 'The first line' },
    clip: { kind: 'media', mediaType: 'video', title: 'Welcome' },
    range: { kind: 'verse', ref: 'John 3:16-18' },
    short: { kind: 'verse', ref: 'John 3:1' },
  },
  groups: { Talk: { kind: 'SERMON', customTitle: 'Hope' } },
});

// The lookup ignores case and must not match by prefix: 'John 3:1' skips the earlier 'John
// 3:16-18'. 'john 3:16' goes to the verse, though two earlier slides carry it in their subtitles,
// and 'Rom 8:1' is found through metadata.
it.each([
  ['john 3:16', 'child:G:range'],
  ['John 3:1', 'child:G:short'],
  ['Rom 8:1', 'slide:notes'],
  ['John 3:2', undefined],
])('finds %s at %s', (reference, key) => {
  expect(findTimelineSlideForReference(reference, timeline)?.navigationKey).toBe(key);
});

// The song's title is null, so its first line does not leak into the outline. The passage has only
// a subtitle and metadata, hence 'Untitled slide'.
it('outlines a service without its lyrics', () => {
  expect(
    buildTimelineSnapshot(timeline, 0).items.map(({ kind, title, slideCount }) => [kind, title, slideCount]),
  ).toEqual([
    ['slide', 'Living Water', 1],
    ['scripture', 'Untitled slide', 1],
    ['song', null, 1],
    ['media', 'Welcome', 1],
    ['slides', 'G', 2],
    ['sermon', 'Hope', 1],
  ]);
});

/*
 * Checks two card actions against the real stores: the answer for a song without versions to
 * choose from, and the loop switch of a video that is live.
 */
import { aGroup } from '@shared/timeline/testing/timelineOf';
import { expect, it } from 'vitest';
import { useNotificationStore } from '@/stores/notifications/notificationStore';
import { useVideoControlStore } from '@/stores/playback/videoControlStore';
import { shownToast } from '@/stores/timeline/testing/service';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { chooseSongVersion, setSlideVideoLoop } from './cardActions';

it('answers the version chip of a song that the library has lost, also while presenting', () => {
  useNotificationStore.getState().setPresentationLive(true);

  chooseSongVersion(aGroup('Hymn', [], { kind: 'SONG', songMetadata: { songId: 'gone' } }));

  expect(shownToast()?.message).toBe('This song has no other versions in your library.');
});

// The clip has to be the live slide, since setSlideVideoLoop otherwise returns before it touches
// the video controls. The operator's choice is kept by path, so forgetting 'clip.mp4' leaves the
// record empty instead of holding false.
it('lets "Loop video" replace what the operator chose in the controls of the video that plays', () => {
  const clip = { id: 'clip', kind: 'media', presetId: '', relPath: 'clip.mp4' } as const;
  useUnifiedStore.getState().live.setCurrent(clip);
  useVideoControlStore.setState({ loopChoices: { 'clip.mp4': true } });

  setSlideVideoLoop(clip, false);
  expect(useVideoControlStore.getState().loopChoices).toEqual({});
});

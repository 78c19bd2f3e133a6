import { aGroup } from '@shared/timeline/testing/timelineOf';
import { expect, it } from 'vitest';
import { useNotificationStore } from '@/stores/notifications/notificationStore';
import { shownToast } from '@/stores/timeline/testing/service';
import { chooseSongVersion } from './cardActions';

it('answers the version chip of a song that the library has lost, also while presenting', () => {
  useNotificationStore.getState().setPresentationLive(true);

  chooseSongVersion(aGroup('Hymn', [], { kind: 'SONG', songMetadata: { songId: 'gone' } }));

  expect(shownToast()?.message).toBe('This song has no other versions in your library.');
});

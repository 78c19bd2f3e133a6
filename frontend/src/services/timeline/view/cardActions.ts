import type { SongData } from '@shared/song/song';
import { songVersionsOf } from '@shared/song/versions';
import type { GroupV3 } from '@shared/timeline/group';
import { slidesOf } from '@shared/timeline/queries';
import type { SlideV3 } from '@shared/timeline/slide';
import { librarySongOf } from '@/stores/library/librarySongOf';
import { currentOperator } from '@/stores/live/operator';
import { notifyInfo } from '@/stores/notifications/notify';
import { useVideoControlStore } from '@/stores/playback/videoControlStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { isGroupTitleEditable } from '@/utils/timeline/groups/groupKinds';
import { isEditableDeckSlide } from '@/utils/timeline/groups/groupRules';
import { presentKeyOfSlide } from '@/utils/timeline/navigation/keys';

const state = useUnifiedStore.getState;

export function presentCard(slide: SlideV3): void {
  const { timeline, navigation } = state();

  // The grid shows the cards of closed groups too, but the navigation only goes to rows of open ones.
  const group = timeline.groups.get(slide.parentId ?? '');
  if (group && !group.isExpanded) timeline.expandGroup(group.id);

  void navigation.goToKey(presentKeyOfSlide(slide), currentOperator(), 'mouse');
}

export function firstEditableSlideOf(group: GroupV3): SlideV3 | undefined {
  return slidesOf(group.childIds, state().timeline.slides).find((slide) => isEditableDeckSlide(slide, group));
}

/** The library song behind a group, when it has versions to choose from. */
export function versionedSongOf(group: GroupV3): SongData | undefined {
  const song = librarySongOf(group);
  return song && songVersionsOf(song).length > 1 ? song : undefined;
}

/** A group keeps the name of its version after the library has lost the song, or its other versions. */
export function chooseSongVersion(group: GroupV3): void {
  if (versionedSongOf(group)) state().modals.openSongVersionPicker(group.id);
  else notifyInfo('This song has no other versions in your library.');
}

/** A double click on a header: a deck opens in the slide editor, any other group lets its title be typed. */
export function editGroup(group: GroupV3): void {
  const slide = firstEditableSlideOf(group);

  if (slide) state().modals.openSlideEditor({ kind: 'timeline', slideId: slide.id });
  else if (isGroupTitleEditable(group.kind)) state().gridView.startItemRename(group.id);
}

/** Stores the choice, and applies it to the video at once if that is on the screens. */
export function setSlideVideoLoop({ id, relPath = '' }: SlideV3, loop: boolean): void {
  const { timeline, live } = state();
  timeline.setVideoLoop(id, loop);
  if (live.current?.id !== id) return;

  const { hasClipEnded, restartClip, forgetLoopChoice } = useVideoControlStore.getState();
  const restarts = loop && hasClipEnded(relPath);
  live.updateCurrentLoopVideo(loop);
  forgetLoopChoice(relPath);
  if (restarts) restartClip(relPath);
}

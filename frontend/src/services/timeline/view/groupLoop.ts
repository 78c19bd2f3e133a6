import type { GroupV3 } from '@shared/timeline/group';
import { presentProjectionKey } from '@/services/live/navigationPresenter';
import { useVideoControlStore } from '@/stores/playback/videoControlStore';
import { NO_LOOP, useGroupLoopStore } from '@/stores/timeline/view/groupLoopStore';
import type { UnifiedState } from '@/stores/unifiedState';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';
import { nextIndexAfter, waitsForVideos } from '@/utils/timeline/groups/loopOrder';
import { childKey, parseChildKey, parseSlideKey } from '@/utils/timeline/navigation/keys';

const log = createRendererLogger('GroupLoop');

const DEFAULT_DURATION_MS = 5_000;
const MIN_DURATION_MS = 2_000;
const TICK_MS = 100;
/** A video's clock and the page's may differ by as much. */
const NEAR_END_SECONDS = 0.25;

const state = useUnifiedStore.getState;
const loop = useGroupLoopStore.getState;
const loopedGroup = () => state().timeline.groups.get(loop().activeGroupId ?? '');

/** The slide that the loop last put up. */
let shownId: string | undefined;
let stopPlaying: (() => void) | undefined;

export function loopDurationOf({ loopSettings }: GroupV3, childId = ''): number {
  const own = loopSettings?.childOverrides?.[childId]?.durationMs;
  return Math.max(MIN_DURATION_MS, own ?? loopSettings?.durationMs ?? DEFAULT_DURATION_MS);
}

/** Starts from the live slide when that is one of the group's. */
export function startGroupLoop(groupId: string): void {
  endGroupLoop();
  useGroupLoopStore.setState({ activeGroupId: groupId });
  resumeGroupLoop();
}

/** The operator has asked for the slide with which it goes on, as by a click on its card. */
export function resumeGroupLoop(): void {
  const group = loopedGroup();
  if (!group) return;

  const liveId = state().live.current?.id ?? '';
  const liveIndex = group.childIds.indexOf(liveId);
  if (liveId === shownId && liveIndex >= 0) play(group, liveIndex, { remainingMs: loop().remainingTimeMs });
  else play(group, liveIndex >= 0 ? liveIndex : loop().currentChildIndex % group.childIds.length);

  const slide = state().timeline.slides.get(shownId ?? '');
  if (slide) state().live.setPicked(slide);
}

export function pauseGroupLoop(): void {
  stopPlaying?.();
  useGroupLoopStore.setState({ playbackState: 'paused', waitingForVideo: false });
}

export function endGroupLoop(): void {
  stopPlaying?.();
  shownId = undefined;
  useGroupLoopStore.setState(NO_LOOP);
}

export function setGroupLoopDuration(groupId: string, durationMs: number): void {
  state().timeline.updateGroupLoopSettings(groupId, { durationMs });

  const group = loopedGroup();
  if (group?.id !== groupId) return;
  if (loop().playbackState === 'playing') play(group, loop().currentChildIndex);
  else useGroupLoopStore.setState({ remainingTimeMs: loopDurationOf(group, shownId) });
}

/** Pauses the loop when anyone else changes the slide, and ends it when its group goes. */
export function guardGroupLoop(): () => void {
  return useUnifiedStore.subscribe((now, before) => {
    if (!loop().activeGroupId) return;

    if (!loopedGroup()) endGroupLoop();
    else if (loop().playbackState === 'playing' && wasTakenOver(now, before)) pauseGroupLoop();
  });
}

function wasTakenOver({ live, navigation }: UnifiedState, before: UnifiedState): boolean {
  if (live.current?.id !== before.live.current?.id) return live.current?.id !== shownId;

  // An item that is only cued takes nothing off the screens.
  if (navigation.cuedItemId) return false;

  // The position moves before the slide is live; pausing only then could let the loop overtake the operator.
  const { currentKey, cuedItemId } = before.navigation;
  const key = (cuedItemId || navigation.currentKey !== currentKey) && navigation.currentKey;
  const slideId = key && (parseChildKey(key)?.childId ?? parseSlideKey(key));
  return Boolean(slideId) && slideId !== shownId;
}

function play(
  group: GroupV3,
  index: number,
  { remainingMs, isByItself }: { remainingMs?: number; isByItself?: boolean } = {},
): void {
  stopPlaying?.();
  const childId = group.childIds[index] ?? '';
  const dueAt = performance.now() + (remainingMs ?? loopDurationOf(group, childId));
  const isVideo = state().timeline.slides.get(childId)?.mediaType === 'video';
  const videoState = isVideo && waitsForVideos(group) ? watchVideo() : undefined;

  function tick(): void {
    const video = videoState?.();
    const remainingTimeMs = Math.max(0, dueAt - performance.now());
    const waitingForVideo = video === 'playing';

    // A video that never starts gets the time of any other slide.
    if (video === 'over' || (remainingTimeMs === 0 && !waitingForVideo)) advance();
    else useGroupLoopStore.setState({ remainingTimeMs, waitingForVideo });
  }

  const timer = setInterval(tick, TICK_MS);
  stopPlaying = () => clearInterval(timer);
  shownId = childId;
  useGroupLoopStore.setState({
    playbackState: 'playing',
    currentChildIndex: index,
    remainingTimeMs: dueAt - performance.now(),
    waitingForVideo: false,
  });

  if (state().live.current?.id === childId) return;
  presentProjectionKey(childKey(group.id, childId), 'loop', { isByItself }).catch((error: unknown) =>
    log.error('The loop could not present a slide', error),
  );
}

function advance(): void {
  const group = loopedGroup();
  if (!group) return;

  // The slides may have been reordered, or this one removed, while it was up.
  const shownIndex = group.childIds.indexOf(shownId ?? '');
  const next = nextIndexAfter(shownIndex >= 0 ? shownIndex : loop().currentChildIndex - 1, group);

  if (next === undefined) endGroupLoop();
  else play(group, next, { isByItself: true });
}

/** A video that repeats never ends, so its jump from the end back to the start counts as one. Being rewound doesn't. */
function watchVideo(): () => 'not-started' | 'playing' | 'over' {
  let last: { time: number; at: number } | undefined;

  return () => {
    const { live } = state();
    const video =
      live.current?.id === shownId && !live.isPresenting && useVideoControlStore.getState().activeVideo;
    if (!video || video.error || (!last && video.paused)) return 'not-started';

    const { currentTime: time, duration, playbackRate, ended } = video;
    const at = performance.now();
    const reached = last ? last.time + ((at - last.at) / 1000) * playbackRate : 0;
    const hasWrapped = last !== undefined && time < last.time && reached > duration - NEAR_END_SECONDS;
    last = { time, at };
    return ended || hasWrapped ? 'over' : 'playing';
  };
}

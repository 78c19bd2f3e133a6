/*
 * Collects what the stage monitor shows from the stores and hands it to the preset renderer. The
 * live slide, its group and what comes next are selected together and kept in a held copy, which
 * is only renewed while the output follows live. Content is worked out from that copy, and its
 * type picks the preset. Video position and play state are laid over it separately, straight from
 * the video store.
 */
import type { GroupV3 } from '@shared/timeline/group';
import { useMemo, useState } from 'react';
import { useShallow } from 'zustand/react/shallow';
import { useConfidencePreset } from '@/hooks/stage/useConfidencePreset';
import { useHiddenTypes } from '@/stores/live/hiddenLayersStore';
import { useVideoControlStore } from '@/stores/playback/videoControlStore';
import { selectLiveCard, selectReachedSlide } from '@/stores/timeline/view/liveCard';
import type { UnifiedState } from '@/stores/unifiedState';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { contentFromSlide, type Upcoming } from '@/utils/stage/contentFromSlide';
import { presentKeyOfSlide } from '@/utils/timeline/navigation/keys';
import { peekNextUnit } from '@/utils/timeline/navigation/stepping';
import { ConfidenceFallbackScreen } from './ConfidenceFallbackScreen';
import { ConfidencePresetRenderer } from './ConfidencePresetRenderer';

interface ConfidenceOutputBridgeProps {
  width: number;
  height: number;
  /** Off while the next slide waits for the barrier, so that the stage changes together with the other screens. */
  followsLive: boolean;
}

/**
 * Looks for the next thing in order of precedence: a cued item, then the next slide in the reached
 * slide's own group, then the next unit in the projection. An empty result means that nothing
 * follows.
 */
function selectUpcoming(state: UnifiedState): Upcoming {
  const { timeline } = state;
  const { projection, currentKey, cuedItemId } = state.navigation;
  const cuedGroup = timeline.groups.get(cuedItemId ?? '');
  const cuedSlide = timeline.slides.get(cuedItemId ?? '');
  if (cuedGroup) return { group: cuedGroup };
  if (cuedSlide) return { slide: cuedSlide };

  const slide = selectReachedSlide(state);
  const key = slide ? presentKeyOfSlide(slide) : currentKey;
  if (!projection) return {};

  const siblings = slide && timeline.groups.get(slide.parentId ?? '')?.childIds;
  // For the last slide of a group the index runs past the end, as with "b" in [a, b], and the
  // search goes on outside the group.
  const nextSibling = siblings && timeline.slides.get(siblings[siblings.indexOf(slide.id) + 1] ?? '');
  if (nextSibling) return { slide: nextSibling };

  // A child hidden in the projection has no row of its own to step from, so stepping starts at its
  // header's key. Other slides start from their own key.
  const headerIndex = projection.hiddenChildren.get(key ?? '')?.headerIndex;
  const next = peekNextUnit(projection.items[headerIndex ?? -1]?.key ?? key, projection, timeline.groups);
  if (next?.group) return { group: next.group };
  return next && !next.item.isGroupHeader ? { slide: next.item.originalSlide } : {};
}

function selectLiveGroup(state: UnifiedState): GroupV3 | undefined {
  return state.timeline.groups.get(selectLiveCard(state)?.parentId ?? '');
}

/** The stage monitor: the live slide and what follows it, in the stage display for its kind. */
export function ConfidenceOutputBridge({ followsLive, ...size }: ConfidenceOutputBridgeProps) {
  const latest = useUnifiedStore(
    useShallow((state) => ({
      live: state.live.current,
      liveGroup: selectLiveGroup(state),
      ...selectUpcoming(state),
    })),
  );
  const [held, setHeld] = useState(latest);
  // Setting state while rendering makes React render again at once, before the old slide is
  // painted. This ends because useShallow returns the same object until one of its fields changes.
  if (followsLive && held !== latest) setHeld(latest);

  const still = useMemo(() => contentFromSlide(held.live, held, held.liveGroup), [held]);
  const followsVideo = still.activeType === 'media' && still.type === 'video';
  // Gives null unless the held slide is a video, so the ticking time causes no renders for other
  // slides. Spreading null below adds nothing.
  const playback = useVideoControlStore(
    useShallow(({ activeVideo, currentTime, duration, paused }) =>
      followsVideo && activeVideo
        ? { positionSeconds: currentTime, durationSeconds: duration, isPlaying: !paused }
        : null,
    ),
  );

  const preset = useConfidencePreset(still.activeType);
  const hiddenLayers = useHiddenTypes('CONFIDENCE');

  // Drawing nothing while loading keeps the plain screen from flashing up before the preset.
  if (preset === 'loading') return null;
  if (!preset) return <ConfidenceFallbackScreen slide={held.live} hiddenLayers={hiddenLayers} {...size} />;

  return (
    <ConfidencePresetRenderer
      preset={preset}
      content={{ ...still, ...playback }}
      hiddenLayers={hiddenLayers}
      {...size}
    />
  );
}

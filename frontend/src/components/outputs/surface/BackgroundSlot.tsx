/*
 * Draws the background of one slot, with whatever lies beneath it, and keeps it in step with the
 * file's current settings. A backdrop is either a plain background or a slide that is itself a
 * video, and that choice settles its sound and its mode. Settings are merged into the node first,
 * so the drawing below sees only the result.
 */
import { isMediaSlideNode, mediaSourceOf } from '@shared/frames/backgroundNode';
import type { PresetNode } from '@shared/presets/node';
import { useLayoutEffect, useMemo, useRef } from 'react';
import { useShallow } from 'zustand/react/shallow';
import { useSurface } from '@/hooks/outputs/surfaceContext';
import type { Slot } from '@/services/outputs/background/BackgroundSlots';
import { isSlideVideo } from '@/services/outputs/background/backdrop';
import { joinRunningCopies } from '@/services/outputs/background/slideVideo';
import { useLiveVideoLoops } from '@/stores/playback/liveVideoLoops';
import { mediaDisplaySettingsOf } from '@/stores/playback/renditions';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { SurfaceNodes } from './SurfaceNodes';

/** One id for whatever node is the background, so that its element outlasts a change of design. */
const BACKGROUND_ID = '__background__';

interface BackgroundSlotProps {
  slot: Slot;
  isShown: boolean;
  /** Whether it is the visible frame's background. */
  isVisible: boolean;
}

export function BackgroundSlot({ slot, isShown, isVisible }: BackgroundSlotProps) {
  const { kind, role, groupId, videoMode, hasSound } = useSurface();
  const { backdrop, groupSuffix, rendition } = slot;
  const node = useCurrentSettings(backdrop.node);
  // The order is numbered afresh: with two nodes beneath, they get 0 and 1 and the background gets
  // 2, whatever they had before.
  const nodes = useMemo(
    () => (node ? [...backdrop.beneath, node].map((each, zIndex) => ({ ...each, zIndex })) : []),
    [backdrop.beneath, node],
  );
  const videoSurface = useMemo(() => ({ kind, outputType: role, rendition }), [kind, role, rendition]);

  const ref = useRef<HTMLDivElement>(null);
  const isSlide = isSlideVideo(backdrop);
  // Set only for a slide's video on a live surface. The effect below and the choice of mode both
  // hang on it.
  const slideSource = isSlide && videoMode === 'live' ? node?.videoSrc : undefined;

  // A layout effect runs once the video element exists and before the browser paints.
  useLayoutEffect(() => {
    const video = ref.current?.querySelector('video');
    if (video && slideSource) joinRunningCopies(video, slideSource);
  }, [slideSource]);

  // On a live surface a slide's video stays in preview mode until its slot is shown, and it has no
  // sound before that. A plain background is muted throughout.
  return (
    <div
      ref={ref}
      data-bg-color={backdrop.color ?? 'transparent'}
      className="absolute inset-0"
      style={{ background: backdrop.color ?? undefined }}
    >
      <SurfaceNodes
        nodes={nodes}
        canvasSize={backdrop.canvasSize}
        isVisible={isVisible}
        videoIsBackground={!isSlide}
        videoMode={slideSource && !isShown ? 'preview' : videoMode}
        videoGroupId={groupId + groupSuffix}
        videoSurface={videoSurface}
        audioMuted={!(isSlide && isShown && hasSound)}
      />
    </div>
  );
}

/** A media slide follows what the operator changes about its file while it is on screen. */
function useCurrentSettings(node: PresetNode | null): PresetNode | null {
  const source = node && isMediaSlideNode(node) ? mediaSourceOf(node) : undefined;
  // The selector ignores the state it is given and asks again at every change of the store. The
  // shallow comparison prevents a render when the fields are equal, even if the object is new.
  const { fit, rotation } = useUnifiedStore(useShallow(() => mediaDisplaySettingsOf(source)));
  const loop = useLiveVideoLoops(source);

  // A setting of 0 or false still counts. With a rotation of 0 set and 90 in the node, the result
  // is 0; only null or undefined falls back to the node.
  return useMemo(() => {
    // Without a media source there are no settings to follow, and the node just takes the shared
    // id. A media slide keeps its own.
    if (!node || !source) return node && { ...node, id: BACKGROUND_ID };
    return {
      ...node,
      fit: fit ?? node.fit,
      rotation: rotation ?? node.rotation,
      autoLoop: loop ?? node.autoLoop,
    };
  }, [node, source, fit, rotation, loop]);
}

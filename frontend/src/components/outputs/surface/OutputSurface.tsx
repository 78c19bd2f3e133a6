/*
 * Turns the props of one output or preview into a single surface object and shares it with the
 * stacked layers through context. Role, size and the `LayerSync` travel in that object, so the
 * background, the gate and the curtain coordinate without passing props to each other. The same
 * object and the root element also feed the playback quality hook, which takes the caller's
 * verdict callback.
 */
import { memo, useMemo, useRef, useState } from 'react';
import { type Surface, SurfaceContext } from '@/hooks/outputs/surfaceContext';
import { usePlaybackQuality } from '@/hooks/outputs/usePlaybackQuality';
import type { PlaybackVerdict } from '@/services/outputs/background/playbackQuality';
import { LayerSync } from '@/services/outputs/surface/LayerSync';
import { roleBackgroundColor } from '@/services/outputs/surface/surfaceColor';
import { useVideoControlStore } from '@/stores/playback/videoControlStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { multiviewGroupId } from '@/utils/playback/videoSurface';
import { FrameGate } from './FrameGate';
import { PersistentBackground } from './PersistentBackground';
import { PersistentForeground } from './PersistentForeground';
import { StartupCurtain } from './StartupCurtain';

interface OutputSurfaceProps extends Pick<Surface, 'kind' | 'role' | 'width' | 'height' | 'scaleMode'> {
  screenId: string;
  isAudioOwner: boolean;
  videoMode?: Surface['videoMode'];
  onPlaybackVerdict?(verdict: PlaybackVerdict): void;
}

/** The stack of layers that every output window and every preview draws, bottom to top. */
export const OutputSurface = memo(function OutputSurface(props: OutputSurfaceProps) {
  const { kind, role, screenId, width, height, scaleMode, isAudioOwner, videoMode = 'live' } = props;
  const rootRef = useRef<HTMLDivElement>(null);
  // Created once per mount and kept in state, because the layers can only wait for each other
  // through the same instance.
  const [layerSync] = useState(() => new LayerSync());
  const color = useUnifiedStore((state) => roleBackgroundColor(role, state.settings.stream.backgroundMode));
  // For a surface that doesn't own the audio this stays false, so toggling mute doesn't redraw it.
  const hasSound = useVideoControlStore((state) => isAudioOwner && !state.muted);

  const groupId = multiviewGroupId(kind, role, screenId);
  // A new object here redraws every reader of the context, so its identity changes only with one
  // of its fields.
  const surface = useMemo(
    () => ({ kind, role, groupId, width, height, scaleMode, videoMode, hasSound, layerSync }),
    [kind, role, groupId, width, height, scaleMode, videoMode, hasSound, layerSync],
  );

  usePlaybackQuality(rootRef, surface, props.onPlaybackVerdict);

  return (
    <div
      ref={rootRef}
      data-surface={kind}
      className="relative isolate overflow-hidden forced-color-adjust-none"
      style={{ width, height, background: color }}
    >
      <SurfaceContext value={surface}>
        <PersistentBackground />
        <PersistentForeground />
        <FrameGate />
        {role !== 'CONFIDENCE' && color !== 'transparent' && <StartupCurtain color={color} />}
      </SurfaceContext>
    </div>
  );
});

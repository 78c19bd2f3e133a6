import { memo, useMemo, useRef, useState } from 'react';
import { usePlaybackQuality } from '@/hooks/outputs/usePlaybackQuality';
import type { PlaybackVerdict } from '@/presentation/background/playbackQuality';
import { LayerSync } from '@/presentation/surface/LayerSync';
import { roleBackgroundColor } from '@/presentation/surface/surfaceColor';
import { multiviewGroupId } from '@/services/playback/videoSurface';
import { useVideoControlStore } from '@/stores/playback/videoControlStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { FrameGate } from './FrameGate';
import { PersistentBackground } from './PersistentBackground';
import { PersistentForeground } from './PersistentForeground';
import { StartupCurtain } from './StartupCurtain';
import { type Surface, SurfaceContext } from './surfaceContext';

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
  const [layerSync] = useState(() => new LayerSync());
  const color = useUnifiedStore((state) => roleBackgroundColor(role, state.settings.stream.backgroundMode));
  const hasSound = useVideoControlStore((state) => isAudioOwner && !state.muted);

  const groupId = multiviewGroupId(kind, role, screenId);
  const surface = useMemo(
    () => ({ kind, role, groupId, width, height, scaleMode, videoMode, hasSound, layerSync }),
    [kind, role, groupId, width, height, scaleMode, videoMode, hasSound, layerSync],
  );

  usePlaybackQuality(rootRef, surface, props.onPlaybackVerdict);

  return (
    <div
      ref={rootRef}
      data-surface={kind}
      className="relative isolate overflow-hidden"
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

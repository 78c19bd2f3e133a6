/*
 * Draws a role's output surface scaled into a given width and height, then stacks the outline, the
 * caller's children, the badges and the label menu over it. Store state decides whether this copy
 * plays the sound, where the label sits and whether the outline warns of cleared layers. The
 * surface reports its playback verdict into local state, which feeds the health badge. The picture
 * layer is hidden from assistive technology and ignores the pointer, so interaction belongs to the
 * children and the label.
 */
import type { OutputRole } from '@shared/frames/outputRole';
import { PROJECTOR_CANVAS_SIZE } from '@shared/presets/canvas';
import { type ReactNode, useState } from 'react';
import { CanvasBox } from '@/components/outputs/surface/CanvasBox';
import { OutputSurface } from '@/components/outputs/surface/OutputSurface';
import { cn, ResourceErrorBoundary } from '@/components/ui';
import { useScreenName } from '@/hooks/live/useScreenName';
import type { Surface } from '@/hooks/outputs/surfaceContext';
import type { PlaybackVerdict } from '@/services/outputs/background/playbackQuality';
import { useHiddenTypes } from '@/stores/live/hiddenLayersStore';
import { useDisplaysStore } from '@/stores/screens/displayOutputStore';
import { audioOwnerOf } from '@/stores/screens/outputRecords';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { PlaybackHealthBadge, SyncingBadge } from './PreviewBadges';
import { ScreenLabelMenu } from './ScreenLabelMenu';

/**
 * An exclusive limit: a width of 300 still gets the small label, 301 the large one.
 */
const LARGE_FROM_WIDTH = 300;

interface PreviewScreenViewProps {
  role: OutputRole;
  width: number;
  height: number;
  videoMode: Surface['videoMode'];
  showLabel?: boolean;
  /**
   * False keeps this copy silent even when no other output owns the sound.
   */
  audioEnabled?: boolean;
  showPlaybackHealth?: boolean;
  /** The label stays legible. */
  isDimmed?: boolean;
  /** Laid over the picture, under the label. */
  children?: ReactNode;
}

/** A role's picture in the workspace: the very layers of its output window, scaled down. */
export function PreviewScreenView({
  role,
  width,
  height,
  videoMode,
  showLabel = true,
  audioEnabled = true,
  showPlaybackHealth = false,
  isDimmed = false,
  children,
}: PreviewScreenViewProps) {
  const name = useScreenName(role);
  const labels = useUnifiedStore((state) => state.settings.screenLabels);
  // Serves as the reset key of the error boundary, so a picture that failed to render gets another
  // try when the next frame arrives.
  const frameId = useUnifiedStore((state) => state.outputs.frames[role]?.frameId);
  // The main preview carries the sound only while no display owns it; otherwise the same audio
  // would be heard twice. When it does, the surface below runs in live mode even if the caller
  // asked for a thumbnail.
  const playsSound = useDisplaysStore((state) => audioEnabled && role === 'MAIN' && !audioOwnerOf(state));
  const isCleared = useHiddenTypes(role).size > 0;
  const [verdict, setVerdict] = useState<PlaybackVerdict>('idle');

  // This must stay below the hooks, which React needs to run in the same order on each render,
  // including those before the size is measured.
  if (width <= 0 || height <= 0) return null;

  // The stage monitor has words in every corner, so its label gets a band of its own.
  const hasLabel = showLabel && labels.show;
  // Also sends the playback badge to the opposite edge, so that it does not meet the label.
  const isLabelOnTop = labels.position.startsWith('top');
  const isLarge = width > LARGE_FROM_WIDTH;
  // The band is taken from the picture's height: a large stage monitor 180 high leaves 140 for the
  // canvas. With the label on top, the picture also moves down by the band. The surface height is
  // held at 1 or more, for a box shorter than its band.
  const band = hasLabel && role === 'CONFIDENCE' ? (isLarge ? 40 : 32) : 0;

  return (
    <div
      className={cn(
        'relative isolate size-full overflow-hidden rounded-lg',
        role === 'STREAM' ? 'checkerboard' : 'bg-screen',
      )}
    >
      <div
        aria-hidden
        className={cn(
          'pointer-events-none absolute transition-opacity *:ease-emphasized group-data-moving/stage:*:transition-all group-data-moving/stage:*:duration-(--anim-slow)',
          isDimmed && 'opacity-40',
        )}
        style={{ top: isLabelOnTop ? band : 0 }}
      >
        <CanvasBox canvas={PROJECTOR_CANVAS_SIZE} surface={{ width, height: Math.max(1, height - band) }}>
          <ResourceErrorBoundary boundaryName={`preview:${role}`} fallback={null} resetKeys={[frameId]}>
            <OutputSurface
              kind="preview"
              role={role}
              screenId={role}
              {...PROJECTOR_CANVAS_SIZE}
              isAudioOwner={playsSound}
              videoMode={playsSound ? 'live' : videoMode}
              onPlaybackVerdict={showPlaybackHealth ? setVerdict : undefined}
            />
          </ResourceErrorBoundary>
        </CanvasBox>
      </div>

      <div
        data-theme="dark"
        data-cleared-outline={(showLabel && isCleared) || undefined}
        className="pointer-events-none absolute inset-0 rounded-[inherit] border border-default data-cleared-outline:border-2 data-cleared-outline:border-warning/70"
      />
      {children}

      {showPlaybackHealth && <PlaybackHealthBadge verdict={verdict} edge={isLabelOnTop ? 'bottom' : 'top'} />}
      <SyncingBadge />
      {hasLabel && (
        <ScreenLabelMenu label={name} screenId={role} position={labels.position} isLarge={isLarge} />
      )}
    </div>
  );
}

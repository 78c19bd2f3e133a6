import { PROJECTOR_CANVAS_SIZE } from '@shared/presets/canvas';
import { OutputSurface } from '@/components/outputs/surface/OutputSurface';
import { ResourceErrorBoundary } from '@/components/ui';
import { useSettling } from '@/hooks/live/useSettling';

const AUDIENCE_SCREEN = { role: 'MAIN', screenId: 'unseen', ...PROJECTOR_CANVAS_SIZE } as const;

/** Long enough for a screen that comes back to join the video where it is. */
const HAND_OVER_MS = 2000;

/**
 * The stage monitor only follows a video that plays elsewhere. While it is the only screen, the audience
 * screen's picture plays here, out of sight, for the sound, the controls and the stage to go by.
 */
export function UnseenVideoPlayer({ isNeeded }: { isNeeded: boolean }) {
  const isHandingOver = useSettling(isNeeded, HAND_OVER_MS);
  if (!isNeeded && !isHandingOver) return null;

  return (
    <div inert className="absolute size-px overflow-hidden opacity-0">
      <ResourceErrorBoundary boundaryName="preview:unseen" fallback={null}>
        <OutputSurface kind="preview" {...AUDIENCE_SCREEN} isAudioOwner={isNeeded} videoMode="live" />
      </ResourceErrorBoundary>
    </div>
  );
}

import { PROJECTOR_CANVAS_SIZE } from '@shared/presets/canvas';
import { OutputSurface } from '@/components/outputs/surface/OutputSurface';
import { ResourceErrorBoundary } from '@/components/ui';

const AUDIENCE_SCREEN = { role: 'MAIN', screenId: 'MAIN', ...PROJECTOR_CANVAS_SIZE } as const;

/**
 * The stage monitor only follows a video that plays elsewhere. While it is the only screen, the audience
 * screen's picture plays here, out of sight, for the sound, the controls and the stage to go by.
 */
export function UnseenVideoPlayer() {
  return (
    <div inert className="absolute size-px overflow-hidden opacity-0">
      <ResourceErrorBoundary boundaryName="preview:unseen" fallback={null}>
        <OutputSurface kind="preview" {...AUDIENCE_SCREEN} isAudioOwner videoMode="live" />
      </ResourceErrorBoundary>
    </div>
  );
}

import { useEffect } from 'react';
import { NotificationHost } from './components/notifications/NotificationHost';
import { TooltipLayer } from './components/ui';
import { WorkspaceErrorBoundary } from './components/workspace/ErrorBoundaries';
import { Workspace } from './components/workspace/Workspace';
import { WorkspaceOverlays } from './components/workspace/WorkspaceOverlays';
import { useErrorCircuitBanner } from './hooks/workspace/useErrorCircuitBanner';
import { useNoticeHoldBack } from './hooks/workspace/useNoticeHoldBack';
import { keepTimelineMerged } from './services/presets/timelineRemerge';

/** The operator's window. What feeds the screens belongs here, outside the boundary, so that it outlives a failed panel. */
export function App() {
  useNoticeHoldBack();
  useErrorCircuitBanner();
  useEffect(keepTimelineMerged, []);
  useEffect(() => window.appAPI.signalRendererReady(), []);

  return (
    <>
      <WorkspaceErrorBoundary>
        <Workspace />
      </WorkspaceErrorBoundary>
      <WorkspaceOverlays />
      <NotificationHost />
      <TooltipLayer />
    </>
  );
}

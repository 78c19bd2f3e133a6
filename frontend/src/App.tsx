import { useEffect } from 'react';
import { LiveShow } from './components/live/LiveShow';
import { PageFailureScreen, WorkspaceErrorBoundary } from './components/workspace/ErrorBoundaries';
import { Workspace } from './components/workspace/Workspace';
import { WorkspaceOverlays } from './components/workspace/WorkspaceOverlays';
import { useErrorCircuitBanner } from './hooks/workspace/useErrorCircuitBanner';
import { useNoticeHoldBack } from './hooks/workspace/useNoticeHoldBack';
import { useRecoveryNotices } from './hooks/workspace/useRecoveryNotices';
import { serveControlLink } from './services/controlLink/serveControlLink';
import { keepMidiConnected } from './services/midi/midiControl';
import { keepTimelineMerged } from './services/presets/timelineRemerge';
import { keepServiceRecord } from './services/serviceRecord/serviceRecord';
import { finishStartup } from './services/startup/finishStartup';
import { guardGroupLoop } from './services/timeline/view/groupLoop';
import { keepNearbyMediaWarm } from './services/timeline/view/mediaWarmup';
import { useUnifiedStore } from './stores/unifiedStore';
import { watchConnectivity } from './stores/workspace/onlineStatusStore';

/** The operator's window. What feeds the screens belongs here, outside the boundary, so that it outlives a failed panel. */
export function App() {
  useNoticeHoldBack();
  useErrorCircuitBanner();
  useEffect(keepTimelineMerged, []);
  useEffect(guardGroupLoop, []);
  useEffect(keepNearbyMediaWarm, []);
  useRecoveryNotices();
  useEffect(watchConnectivity, []);
  useEffect(serveControlLink, []);
  useEffect(keepMidiConnected, []);
  useEffect(keepServiceRecord, []);

  const initStatus = useUnifiedStore((state) => state.init.status);
  useEffect(() => {
    if (initStatus === 'ready' || initStatus === 'error') finishStartup();
  }, [initStatus]);

  return (
    <>
      <WorkspaceErrorBoundary>
        {initStatus === 'error' ? <PageFailureScreen /> : <Workspace />}
      </WorkspaceErrorBoundary>
      <LiveShow />
      <WorkspaceOverlays />
    </>
  );
}

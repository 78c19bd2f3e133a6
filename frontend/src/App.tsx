/*
 * Mounts the operator's window: it starts the long-running services as effects and draws the
 * account gate, the live show and the notices. useAccountLayer decides which layer the gate shows,
 * while the store's init status decides whether the workspace or the failure screen stands inside
 * it. The two together give isWorkspaceUp, which finishes the startup and lets the dialogs in. The
 * services wait for neither: they start with the component, whether or not anyone has signed in.
 */
import { Suspense, useEffect } from 'react';
import { AccountGate } from './components/account/AccountGate';
import { LiveShow } from './components/live/LiveShow';
import { loadOnDemand } from './components/ui';
import {
  OverlayBoundary,
  PageFailureScreen,
  WorkspaceErrorBoundary,
} from './components/workspace/ErrorBoundaries';
import { Notices } from './components/workspace/Notices';
import { Workspace } from './components/workspace/Workspace';
import { useAccountLayer } from './hooks/account/useAccountLayer';
import { useErrorCircuitBanner } from './hooks/workspace/useErrorCircuitBanner';
import { useNoticeHoldBack } from './hooks/workspace/useNoticeHoldBack';
import { useRecoveryNotices } from './hooks/workspace/useRecoveryNotices';
import { keepEditorPreferencesSynced } from './services/account/editorPreferencesSync';
import { keepSeatSession } from './services/account/seat/seatSession';
import { followSongs } from './services/autopilot/follower/followSongs';
import { forgetEarlierServices } from './services/autopilot/forgetEarlierServices';
import { reportLiveItem } from './services/autopilot/reportLiveItem';
import { followHeardVerses } from './services/autopilot/verses/followHeardVerses';
import { fetchMissingWords } from './services/bible/missingWords';
import { refreshStaleScriptureAtStart } from './services/bible/refreshStaleScripture';
import { reportShownScripture } from './services/bible/reportShownScripture';
import { serveControlLink } from './services/controlLink/serveControlLink';
import { followLibraryEdits } from './services/library/followLibraryEdits';
import { keepShow } from './services/live/show';
import { keepMidiConnected } from './services/midi/midiControl';
import { keepMissingMediaKnown } from './services/presets/keepMissingMediaKnown';
import { keepLicenseLine } from './services/presets/licenseLine';
import { keepTimelineMerged } from './services/presets/timelineRemerge';
import { followRemoteConfig } from './services/remoteConfig/followRemoteConfig';
import { answerQuits } from './services/saving/unsavedWork';
import { keepServiceRecord } from './services/serviceRecord/serviceRecord';
import { finishStartup } from './services/startup/finishStartup';
import { keepStoreLibrarySynced } from './services/store/keepStoreLibrarySynced';
import { keepSundayPosts } from './services/sundayPosts/keepSundayPosts';
import { followCloudSync } from './services/sync/followCloudSync';
import { guardGroupLoop } from './services/timeline/view/groupLoop';
import { keepNearbyMediaWarm } from './services/timeline/view/mediaWarmup';
import { followUpdates } from './services/updates/followUpdates';
import { holdUpdates } from './services/updates/holdUpdates';
import { accountStepOf } from './stores/account/accountStore';
import { useUnifiedStore } from './stores/unifiedStore';
import { watchConnectivity } from './stores/workspace/onlineStatusStore';

/**
 * The import sits in a function, which leaves the moment of loading to loadOnDemand. That function
 * resolves to the component itself and not to the module, hence the .default.
 */
const WorkspaceDialogs = loadOnDemand(
  async () => (await import('./components/workspace/WorkspaceDialogs')).default,
);

/** The operator's window. What feeds the screens belongs here, outside the boundary, so that it outlives a failed panel. */
export function App() {
  // The service functions are handed to useEffect as they are, so React calls them after mounting
  // and takes what they return as the cleanup. They must therefore be synchronous, as a promise is
  // no cleanup. The empty list keeps later renders from starting them again.
  useEffect(keepShow, []);
  useNoticeHoldBack();
  useErrorCircuitBanner();
  useEffect(keepTimelineMerged, []);
  useEffect(keepLicenseLine, []);
  useEffect(keepMissingMediaKnown, []);
  useEffect(guardGroupLoop, []);
  useEffect(keepNearbyMediaWarm, []);
  useRecoveryNotices();
  useEffect(watchConnectivity, []);
  useEffect(serveControlLink, []);
  useEffect(keepMidiConnected, []);
  useEffect(keepServiceRecord, []);
  useEffect(followHeardVerses, []);
  useEffect(followSongs, []);
  useEffect(forgetEarlierServices, []);
  useEffect(followLibraryEdits, []);
  useEffect(keepEditorPreferencesSynced, []);
  useEffect(followCloudSync, []);
  useEffect(followRemoteConfig, []);
  useEffect(keepSundayPosts, []);
  useEffect(followUpdates, []);
  useEffect(holdUpdates, []);
  useEffect(keepStoreLibrarySynced, []);
  useEffect(reportLiveItem, []);
  useEffect(reportShownScripture, []);
  useEffect(fetchMissingWords, []);
  useEffect(refreshStaleScriptureAtStart, []);
  useEffect(keepSeatSession, []);
  useEffect(answerQuits, []);

  const { layer, workspaceKey } = useAccountLayer();
  const initStatus = useUnifiedStore((state) => state.init.status);
  // A failed init counts as up too: with layer 'workspace' and status 'error' this is true, so the
  // startup still finishes and the failure screen gets seen. With the same layer and any status
  // but these two it is false, and the dialogs stay out.
  const isWorkspaceUp = layer === 'workspace' && (initStatus === 'ready' || initStatus === 'error');
  // Runs when either value changes, so finishStartup is called again if the workspace goes down
  // and comes back up. A layer that is neither a workspace that is up nor an account step signals
  // nothing, and the effect waits for the next change.
  useEffect(() => {
    if (isWorkspaceUp) finishStartup();
    // Whoever has something to answer first need not wait for the service.
    else if (accountStepOf(layer)) window.appAPI.signalRendererReady();
  }, [isWorkspaceUp, layer]);

  // LiveShow and Notices stand beside the gate, so a new workspaceKey or a change of layer does
  // not remount them. The dialogs have a boundary of their own, which keeps a failure in them from
  // taking the workspace down, and their Suspense has no fallback, so nothing is drawn while their
  // code loads.
  return (
    <>
      <AccountGate layer={layer} workspaceKey={workspaceKey}>
        <WorkspaceErrorBoundary>
          {initStatus === 'error' ? <PageFailureScreen /> : <Workspace />}
        </WorkspaceErrorBoundary>
        {isWorkspaceUp && (
          <OverlayBoundary name="WorkspaceDialogs">
            <Suspense>
              <WorkspaceDialogs />
            </Suspense>
          </OverlayBoundary>
        )}
      </AccountGate>
      <LiveShow />
      <Notices />
    </>
  );
}

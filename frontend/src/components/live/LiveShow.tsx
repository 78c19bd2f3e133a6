/*
 * Starts the work behind the live outputs and renders only the output manager. Most of it begins
 * on mount through hooks and effects, while media tuning waits until something has gone live.
 */
import { useEffect } from 'react';
import { PortalOutputManager } from '@/components/outputs/window/PortalOutputManager';
import { useLivePreviewFrames } from '@/hooks/engineFeed/useLivePreviewFrames';
import { usePresentRefusalNotices } from '@/hooks/live/usePresentRefusalNotices';
import { useWorkspaceShortcuts } from '@/hooks/live/useWorkspaceShortcuts';
import { useOutputSyncWarnings } from '@/hooks/outputs/useOutputSyncWarnings';
import { useDisplayEvents } from '@/hooks/screens/useDisplayEvents';
import { useConfidencePresetSeeding } from '@/hooks/stage/useConfidencePresetSeeding';
import { installLivePresenter } from '@/services/live/navigationPresenter';
import { releaseHeldClips } from '@/services/live/pipeline/clipStart';
import { keepPictureMemoryLow } from '@/services/outputs/readiness/pictureMemory';
import { startMediaAutoTuning } from '@/services/playback/budget/autoTuning';
import { followSpeakers } from '@/services/playback/soundRouting';
import { keepOutputQuality } from '@/services/screens/outputQuality';
import { useUnifiedStore } from '@/stores/unifiedStore';

/** All that feeds the screens. It needs no panel, so a service can be finished by keyboard if one fails. */
export function LiveShow() {
  // The installer is itself the effect, so a function it returns is run by React on unmount. The
  // empty list keeps renders from installing it again; the effects below follow the same pattern.
  useEffect(installLivePresenter, []);
  useWorkspaceShortcuts();
  useOutputSyncWarnings();
  usePresentRefusalNotices();
  useLivePreviewFrames();
  useConfidencePresetSeeding();
  useEffect(keepOutputQuality, []);
  useEffect(releaseHeldClips, []);
  useEffect(followSpeakers, []);
  useEffect(keepPictureMemoryLow, []);
  useDisplayEvents();

  // Reduced to a boolean so that going from one slide to the next causes no render here. Tuning
  // starts when the value turns true, and is called again if live content is cleared and later
  // returns.
  const hasPresented = useUnifiedStore((state) => state.live.current !== null);
  useEffect(() => {
    if (hasPresented) startMediaAutoTuning();
  }, [hasPresented]);

  return <PortalOutputManager />;
}

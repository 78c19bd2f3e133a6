/*
 * Shows the settings page for screens: the connected ones as cards, then the stage display and the
 * advanced options. Opening the page starts a scan, and the button starts another; both go through
 * the displays store, whose `isLoading`, `scanStatus`, `displays` and `outputs` decide which
 * notices appear. `ConnectedScreens` reads the same store by itself, so the panel passes it no
 * props.
 */
import { MonitorOff, RefreshCw } from 'lucide-react';
import { useEffect } from 'react';
import { VideoHelpLink } from '@/components/settings/VideoHelpLink';
import {
  Button,
  EmptyState,
  InlineNotice,
  LoadingState,
  SettingsPanelStack,
  SettingsSection,
} from '@/components/ui';
import { useListedDisplays } from '@/hooks/screens/useListedDisplays';
import { useSeparateSpacesBanner } from '@/hooks/screens/useSeparateSpacesBanner';
import { useDisplaysStore } from '@/stores/screens/displayOutputStore';
import { DisplayRoleCard } from '../tile/DisplayRoleCard';
import { MirroringNotice } from './MirroringNotice';
import { ScreenLabelsAdvanced } from './ScreenLabelsAdvanced';
import { StageDisplaySettingsSection } from './StageDisplaySettingsSection';

export function DisplaysSettingsPanel() {
  const { displays, outputs, isLoading, scanStatus, refreshDisplays } = useDisplaysStore();
  useSeparateSpacesBanner();

  // Scans when the panel mounts, so the list is fresh even if screens were plugged in while the
  // page was closed.
  useEffect(() => {
    void refreshDisplays();
  }, [refreshDisplays]);

  const actions = (
    <div className="flex gap-2">
      <VideoHelpLink videoId="connect-screen" />
      <Button
        size="sm"
        variant="secondary"
        icon={RefreshCw}
        disabled={isLoading}
        data-tour="settings.displays-rescan"
        onClick={refreshDisplays}
      >
        Scan for screens
      </Button>
    </div>
  );

  // The failure notice is hidden while a new scan runs, and its cable hint is added only if no
  // display is known. An output whose `displayId` is null is a saved screen that is not connected
  // now, which is what the last notice is about.
  return (
    <SettingsPanelStack>
      <SettingsSection title="Connected screens" card={false} action={actions}>
        {scanStatus === 'failed' && !isLoading && (
          <InlineNotice role="alert" tone="warning">
            Couldn’t scan for screens. Try again
            {displays.length === 0 && ', and check that the cable is plugged in'}.
          </InlineNotice>
        )}

        <MirroringNotice />
        <ConnectedScreens />

        {outputs.some(({ displayId }) => displayId === null) && (
          <InlineNotice tone="info">
            Saved screens set themselves up again when you reconnect them.
          </InlineNotice>
        )}
      </SettingsSection>

      <StageDisplaySettingsSection />
      <ScreenLabelsAdvanced />
    </SettingsPanelStack>
  );
}

function ConnectedScreens() {
  const listed = useListedDisplays();
  // “Unscanned” counts as scanning because the first render comes before the effect that starts
  // the scan. Without it, “No screens connected” could flash up before anything had been looked
  // for.
  const isScanning = useDisplaysStore(({ isLoading, scanStatus }) => isLoading || scanStatus === 'unscanned');
  const hasFailed = useDisplaysStore(({ scanStatus }) => scanStatus === 'failed');

  if (isScanning) return <LoadingState label="Looking for screens…" className="min-h-64" />;

  // After a failed scan an empty list proves nothing, so the empty state is held back and an empty
  // grid is drawn below the panel's warning.
  if (listed.length === 0 && !hasFailed) {
    return (
      <EmptyState
        icon={MonitorOff}
        title="No screens connected"
        description="Connect a projector or TV with an HDMI cable, then choose Scan for screens."
      />
    );
  }

  return (
    <ul
      data-tour="settings.displays-roles"
      className="grid grid-cols-[repeat(auto-fill,minmax(--spacing(48),1fr))] gap-3"
    >
      {listed.map((entry) => (
        <DisplayRoleCard key={entry.display.id} {...entry} />
      ))}
    </ul>
  );
}

import { Button, Modal } from '@/components/ui';
import { WindowStrip } from '@/components/workspace/WindowStrip';
import { useMinVersionGate } from '@/hooks/updates/useMinVersionGate';
import { webPage } from '@/services/account/webApi';
import { useNotificationStore } from '@/stores/notifications/notificationStore';

/** Covers the workspace while this version is too old to go on with, but never during a live show. */
export function UpdateGateOverlay() {
  const gate = useMinVersionGate();
  const isLive = useNotificationStore((state) => state.presentationLive);
  if (!gate?.blocked) return null;

  const { currentVersion, minVersion, blockingLocationReason } = gate;
  return (
    <>
      {!isLive && <WindowStrip className="z-(--z-os-chrome) scheme-dark" />}
      <Modal
        open={!isLive}
        // It goes only with a newer version.
        onClose={() => {}}
        layer="critical"
        size="sm"
        showClose={false}
        title="This version needs an update before it can continue"
        actions={
          window.appAPI.cloudSettings?.websiteUrl && (
            <Button
              data-tour="updategate.update-button"
              onClick={() => void window.appAPI.shell.openExternal(webPage('/download'))}
            >
              Download the latest version
            </Button>
          )
        }
      >
        <div data-tour="updategate.overlay" className="space-y-3 text-small text-secondary">
          <p>
            You have Orvane {currentVersion}, but version {minVersion} or newer is required to keep going.
            Your saved work is safe.
          </p>
          {blockingLocationReason && (
            <p>
              Orvane can’t update itself where it is right now — it looks like it’s {blockingLocationReason}.
              To fix it: quit Orvane, drag it into your Applications folder, and open it from there.
            </p>
          )}
        </div>
      </Modal>
    </>
  );
}

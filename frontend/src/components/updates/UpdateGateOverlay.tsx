/*
 * Shows a dialog that cannot be dismissed while the version gate reports a block. The gate hook
 * says whether and why, a second hook decides whether the dialog may open at this moment, and the
 * update store supplies the error text. The buttons are left to the actions component, which is
 * told whether the program can install the update itself.
 */
import { Modal } from '@/components/ui';
import { WindowStrip } from '@/components/workspace/WindowStrip';
import { useOpensUnasked } from '@/hooks/live/useOpensUnasked';
import { useMinVersionGate } from '@/hooks/updates/useMinVersionGate';
import { useUpdateStore } from '@/stores/updates/updateStore';
import { describeUpdate } from '@/utils/updates/describeUpdate';

import { UpdateGateActions } from './UpdateGateActions';

/** Covers the workspace while this version is too old to go on with, but never during a live show. */
export function UpdateGateOverlay() {
  const gate = useMinVersionGate();
  const status = useUpdateStore((state) => state.status);
  // Called before the early return because hooks must run in the same order on every render. A
  // gate that is not there yet counts as not blocked.
  const isOpen = useOpensUnasked(gate?.blocked ?? false);
  // Blocked but not allowed to open is a separate case: the modal is then rendered closed and can
  // open later.
  if (!gate?.blocked) return null;

  // A reason here has two effects: the text explains how to move the program, and canInstall
  // becomes false, so the actions offer the web site instead of the updater.
  const { currentVersion, minVersion, blockingLocationReason } = gate;
  return (
    <>
      {isOpen && <WindowStrip className="z-(--z-os-chrome) scheme-dark" />}
      <Modal
        open={isOpen}
        // It goes only with a newer version.
        onClose={() => {}}
        layer="critical"
        size="sm"
        showClose={false}
        title="This version needs an update before it can continue"
        actions={<UpdateGateActions canInstall={!blockingLocationReason} />}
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
          {status.state === 'error' && (
            <p role="status" data-tour="updategate.error-status">
              {describeUpdate(status)}
            </p>
          )}
        </div>
      </Modal>
    </>
  );
}

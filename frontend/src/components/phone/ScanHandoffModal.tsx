/*
 * Shows a short dialog that sends the operator to the companion app, and opens it when the
 * destination store holds a pending 'smart-schedule'. Whether it is open is a flag in the unified
 * store, so whatever sets that flag opens the same dialog. The effect only turns a pending
 * destination into that flag.
 */
import { MonitorSmartphone } from 'lucide-react';
import { useEffect } from 'react';
import { Button, Icon, Modal } from '@/components/ui';
import { useDestinationIntentStore } from '@/stores/guides/destinationIntentStore';
import { useUnifiedStore } from '@/stores/unifiedStore';

const STEPS = [
  'Open the Orvane companion app on your phone.',
  'Choose Scan, and photograph the bulletin.',
  'Check what was found, and send it to this computer.',
];

/** Sends the operator to the phone, whose camera reads a printed order of service. */
export function ScanHandoffModal() {
  const isOpen = useUnifiedStore(({ modals }) => modals.showScanHandoffModal);
  const { pendingDestination, clearPending } = useDestinationIntentStore();

  // This effect is what opens the modal, so the component must be mounted while the modal is still
  // closed. A pending destination of another name is left as it is.
  useEffect(() => {
    if (pendingDestination !== 'smart-schedule') return;

    useUnifiedStore.getState().modals.setShowScanHandoffModal(true);
    // Left pending, the same destination asked for again would be no change of value, so the
    // effect would not run a second time.
    clearPending();
  }, [pendingDestination, clearPending]);

  const close = () => useUnifiedStore.getState().modals.setShowScanHandoffModal(false);

  return (
    <Modal
      open={isOpen}
      onClose={close}
      size="sm"
      title="Scanning happens on your phone"
      description="Your phone camera reads a bulletin far better than a laptop webcam, so scanning lives in the companion app."
      actions={
        <Button data-modal-autofocus onClick={close}>
          Got it
        </Button>
      }
    >
      <ol className="mt-2 flex flex-col gap-2.5 text-small">
        {STEPS.map((step, index) => (
          <li key={step} className="flex items-center gap-3">
            <span className="grid size-5 shrink-0 place-items-center rounded-full bg-surface-4 text-micro font-semibold">
              {index + 1}
            </span>
            {step}
          </li>
        ))}
      </ol>
      <p className="mt-4 flex items-center gap-2 text-caption text-secondary">
        <Icon icon={MonitorSmartphone} size={16} />
        Sign in to the same account on both, and this computer needs to be open.
      </p>
    </Modal>
  );
}

/*
 * Turns a claim prompt into one of two dialogs. A seat whose computer is presenting gets a plain
 * message, and any other prompt gets a question whose answer goes to onConfirm or onDismiss. The
 * claim itself belongs to the caller, which reports its progress through busy.
 */
import { Button, Modal, useLastDefined } from '@/components/ui';
import type { SeatClaimPrompt } from '@/hooks/account/useSeatClaim';

interface SeatConflictDialogProps {
  prompt: SeatClaimPrompt | null;
  busy: boolean;
  onConfirm(): void;
  onDismiss(): void;
}

/** Another computer holds the seat: asks whether to take it over, or says that it is presenting. */
export function SeatConflictDialog({ prompt, busy, onConfirm, onDismiss }: SeatConflictDialogProps) {
  const shown = useLastDefined(prompt);
  // What both dialogs share. It opens by prompt itself, not by shown, so a prompt set to null
  // closes it. The const assertion keeps size as the literal 'sm' instead of widening it to
  // string.
  const frame = {
    open: prompt !== null,
    size: 'sm',
    onClose: onDismiss,
    showClose: false,
  } as const;
  // Before the first prompt there is no kind to choose by and no name to put in the text.
  if (!shown) return null;

  // No takeover is offered here: the button and every other way of closing lead to onDismiss.
  if (shown.kind === 'busy-presenting') {
    return (
      <Modal
        {...frame}
        title="That computer is presenting"
        primaryAction={{ label: 'OK', onClick: onDismiss }}
      >
        <p className="text-small text-secondary">
          {shown.deviceName} is presenting right now, so it can’t be interrupted. Turn its screens off there,
          or choose a different computer.
        </p>
      </Modal>
    );
  }

  // While the takeover runs, Cancel, the backdrop and Esc are all switched off, so the question
  // stays until the caller has its result.
  return (
    <Modal
      {...frame}
      title="That computer is in use"
      closeOnBackdrop={!busy}
      closeOnEsc={!busy}
      actions={
        <>
          <Button variant="ghost" disabled={busy} onClick={onDismiss}>
            Cancel
          </Button>
          <Button loading={busy} onClick={onConfirm}>
            Use it here
          </Button>
        </>
      }
    >
      <p className="text-small text-secondary">
        Another computer is using {shown.seatName} right now. Do you want to move it to this computer instead?
      </p>
    </Modal>
  );
}

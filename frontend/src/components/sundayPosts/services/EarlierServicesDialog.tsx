/*
 * Asks for consent before earlier services are used, and keeps the confirm button disabled until
 * the permission box is ticked. Confirming first awaits allowEarlierServices, and only a truthy
 * result reports true through onAnswer, while closing or cancelling reports false. Whether the
 * dialog shows is up to the parent through open, so an answer by itself hides nothing here.
 */
import { useState } from 'react';
import { Button, Checkbox, Modal } from '@/components/ui';
import { allowEarlierServices } from '@/services/sundayPosts/saving/switchPosts';

/** Asks the church whether services that were not saved for posts may be used for them. */
export function EarlierServicesDialog({
  open,
  onAnswer,
}: {
  open: boolean;
  onAnswer(agreed: boolean): void;
}) {
  const [hasPermission, setPermission] = useState(false);
  const [isBusy, setBusy] = useState(false);

  // Clears the tick before answering, because this state can outlive a closing: if it stayed, the
  // next opening would start with permission already given.
  function finish(hasAgreed: boolean) {
    setPermission(false);
    onAnswer(hasAgreed);
  }

  async function agree() {
    setBusy(true);
    const isSaved = await allowEarlierServices();
    setBusy(false);
    // A falsy result gives no answer, so the dialog stays open with the box still ticked and the
    // same button can try again.
    if (isSaved) finish(true);
  }

  // Backdrop, Escape and Cancel are off while the saving runs, so that a false answer can't
  // overtake the true one.
  return (
    <Modal
      open={open}
      onClose={() => finish(false)}
      bare
      closeOnBackdrop={!isBusy}
      closeOnEsc={!isBusy}
      aria-labelledby="sunday-posts-earlier-title"
      className="max-w-120 gap-3.5 p-6"
    >
      <h2 id="sunday-posts-earlier-title" className="text-h3 font-semibold">
        Use earlier services?
      </h2>
      <p className="text-small text-secondary">
        Pick any earlier service and we'll draft posts from what was saved for it, on this computer and in
        your church's account. Back then it was saved to show verses, not to make posts. If other groups use
        this computer, pick only your church's services.
      </p>
      <Checkbox
        label="Our church has permission from the people who spoke at those services, including guest speakers, to share what they said."
        checked={hasPermission}
        onChange={setPermission}
        disabled={isBusy}
      />
      <div className="mt-1 flex gap-2">
        <Button loading={isBusy} disabled={!hasPermission} onClick={() => void agree()} className="flex-1">
          Use earlier services
        </Button>
        <Button variant="secondary" disabled={isBusy} onClick={() => finish(false)} className="flex-1">
          Cancel
        </Button>
      </div>
    </Modal>
  );
}

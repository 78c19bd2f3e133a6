/*
 * Asks the question held in the notification store and returns the answer through resolveConfirm.
 * A question is either a plain yes or no, or a request for text when it has an input. Buttons, the
 * Enter and Escape keys and closing the modal all end in the same confirm or cancel. While it is
 * open, a listener on the window takes those two keys before the rest of the page sees them.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { Button, Heading, Modal, TextField, useLastDefined } from '@/components/ui';
import type { ConfirmRequest } from '@/stores/notifications/notices';
import { useNotificationStore } from '@/stores/notifications/notificationStore';
import { markKeyEventHandled } from '@/utils/keyboard';

export function NotificationConfirmDialog() {
  const request = useNotificationStore((state) => state.confirmRequest);
  // Once answered, the request becomes null. The last one is kept so the modal still has its text
  // while open turns false.
  const shown = useLastDefined(request);

  return shown && <Question request={shown} open={request !== null} />;
}

function Question({ request, open }: { request: ConfirmRequest; open: boolean }) {
  const { title, message, input, danger, confirmLabel, cancelLabel } = request;
  const resolveConfirm = useNotificationStore((state) => state.resolveConfirm);
  const fieldRef = useRef<HTMLInputElement>(null);
  const confirmRef = useRef<HTMLButtonElement>(null);

  const [draft, setDraft] = useState<{ request: ConfirmRequest; text: string }>();
  // A draft counts only for the request it was typed for, so the next question starts from its own
  // default text.
  const text = draft?.request === request ? draft.text : (input?.defaultValue ?? '');

  // The answer's type depends on the question: null or a string with an input, false or true
  // without. An empty string is therefore still a confirmed answer, not a cancelled one.
  const cancel = () => resolveConfirm(input ? null : false);
  const confirm = () => resolveConfirm(input ? text : true);

  // The question comes before whatever lies beneath it, the keys that change slides included.
  const onKeyDown = useEffectEvent((event: KeyboardEvent) => {
    // Enter or Escape during text composition belongs to the input method and must not answer the
    // question.
    if ((event.key !== 'Escape' && event.key !== 'Enter') || event.isComposing) return;

    event.stopPropagation();
    markKeyEventHandled(event);
    // The browser turns Enter on a focused button into a click, so Enter on Cancel cancels. Going
    // on would confirm instead.
    if (event.key === 'Enter' && event.target instanceof HTMLButtonElement) return;

    event.preventDefault();
    (event.key === 'Enter' ? confirm : cancel)();
  });

  useEffect(() => {
    if (!open) return;

    // Focus goes to the field when there is one, with its text selected so that typing replaces
    // the default, and otherwise to the confirm button.
    (request.input ? fieldRef : confirmRef).current?.focus();
    fieldRef.current?.select();
    // Listening in the capture phase puts this ahead of handlers on elements further down. The
    // removal has to pass true as well, or the listener would stay.
    window.addEventListener('keydown', onKeyDown, true);
    return () => window.removeEventListener('keydown', onKeyDown, true);
  }, [open, request]);

  return (
    <Modal
      open={open}
      onClose={cancel}
      role="alertdialog"
      aria-label={title ?? message}
      size="sm"
      layer="notification"
      showClose={false}
      actions={
        <>
          <Button variant="ghost" onClick={cancel}>
            {cancelLabel}
          </Button>
          <Button ref={confirmRef} variant={danger ? 'danger' : 'primary'} onClick={confirm}>
            {confirmLabel}
          </Button>
        </>
      }
    >
      {title && (
        <Heading level={3} as="h2" className="mb-1.5 wrap-break-word">
          {title}
        </Heading>
      )}
      <p className="text-small wrap-break-word whitespace-pre-line text-secondary">{message}</p>
      {input && (
        <TextField
          ref={fieldRef}
          aria-label={title ?? message}
          placeholder={input.placeholder}
          value={text}
          onChange={(event) => setDraft({ request, text: event.target.value })}
          className="mt-3"
        />
      )}
    </Modal>
  );
}

/*
 * Takes the operator's message and passes it on trimmed, by Enter or by the button. The draft is
 * kept only here, and both ways go through one function that refuses blank text and anything sent
 * while busy.
 */
import { MAX_CHAT_MESSAGE_LENGTH } from '@cloud/assistant';
import { SendHorizontal } from 'lucide-react';
import { type KeyboardEvent, useEffect, useRef, useState } from 'react';
import { Button, cn, FIELD_FRAME } from '@/components/ui';

/**
 * The counter appears only past this length: 1600 characters show none, 1601 do. It counts the
 * text as typed, with the spaces that sending trims off.
 */
const COUNTED_FROM = 1600;

interface ChatComposerProps {
  /** A message is on its way, or its reply. */
  isBusy: boolean;
  onSend(text: string): void;
}

export function ChatComposer({ isBusy, onSend }: ChatComposerProps) {
  const boxRef = useRef<HTMLTextAreaElement>(null);
  const [text, setText] = useState('');
  const isEmpty = text.trim() === '';

  useEffect(() => boxRef.current?.focus(), []);

  function send(): void {
    // Enter gets here even when the button is disabled or loading, so the check can't be left to
    // the button.
    if (isEmpty || isBusy) return;
    setText('');
    onSend(text.trim());
  }

  function onKeyDown(event: KeyboardEvent): void {
    // Shift+Enter keeps its line break, and an Enter during composition only confirms the
    // characters of an input method.
    if (event.key !== 'Enter' || event.shiftKey || event.nativeEvent.isComposing) return;
    // Keeps Enter from adding a line break, even when `send` then refuses the text.
    event.preventDefault();
    send();
  }

  return (
    <div data-tour="helpdrawer.input" className="border-t p-3">
      <div className="flex items-end gap-2">
        <textarea
          ref={boxRef}
          rows={1}
          dir="auto"
          aria-label="Message"
          placeholder="Type a message..."
          maxLength={MAX_CHAT_MESSAGE_LENGTH}
          // Disabled, it would lose the focus, and taking that back later would catch the space bar of a running show.
          readOnly={isBusy}
          aria-disabled={isBusy}
          value={text}
          onChange={(event) => setText(event.target.value)}
          onKeyDown={onKeyDown}
          className={cn(
            FIELD_FRAME,
            'field-sizing-content max-h-[118px] min-h-9 flex-1 resize-none px-2.5 py-2 aria-disabled:opacity-50',
          )}
        />
        <Button
          iconOnly
          icon={SendHorizontal}
          aria-label="Send message"
          loading={isBusy}
          disabled={isEmpty}
          onClick={send}
        />
      </div>
      {text.length > COUNTED_FROM && (
        <p
          className={cn(
            'mt-1 text-right text-caption text-tertiary',
            text.length >= MAX_CHAT_MESSAGE_LENGTH && 'text-error',
          )}
        >
          {text.length}/{MAX_CHAT_MESSAGE_LENGTH}
        </p>
      )}
    </div>
  );
}

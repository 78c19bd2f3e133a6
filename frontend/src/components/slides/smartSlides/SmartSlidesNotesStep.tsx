/*
 * Takes the sermon notes as typed or pasted text and starts the design, by button or by keyboard.
 * The text, the running work and the error message sit in the smart slides store, so the notes
 * outlive this component and the window's key listener can read them without props. While work
 * runs, the text box is read-only and the paste button is off. The counter under the box and the
 * limit on the design button both measure against the same maximum.
 */
import { MAX_SERMON_NOTES } from '@cloud/slideDesigner';
import { asTyped } from '@shared/utils/asTyped';
import { ClipboardPaste } from 'lucide-react';
import { useEffect, useRef } from 'react';
import { Button, cn, FIELD_FRAME, InlineNotice } from '@/components/ui';
import { designSlides } from '@/services/slides/smartSlides/smartSlides';
import { useSmartSlidesStore } from '@/stores/slides/smartSlidesStore';
import { createRendererLogger } from '@/utils/logger';
import { typedLines } from '@/utils/typedLines';

/** From here on the counter warns. */
const NEARLY_FULL = 0.9;

const logger = createRendererLogger('SmartSlideDesignModal');

/** Ctrl+Enter designs the slides, wherever the focus is. */
function startWithKeys(event: KeyboardEvent): void {
  // metaKey makes Cmd+Enter work on a Mac as well.
  if (event.key !== 'Enter' || !(event.ctrlKey || event.metaKey)) return;

  // Keeps the browser from also acting on the key, for instance by pressing a focused button.
  event.preventDefault();
  // The listener is added once, on mount, so it reads the store at the moment of the key press;
  // text captured from a render would be out of date. Notes of nothing but spaces start nothing.
  if (useSmartSlidesStore.getState().rawText.trim()) void designSlides();
}

export function SmartSlidesNotesStep({ onCancel }: { onCancel(): void }) {
  const { rawText, work, error } = useSmartSlidesStore();
  const boxRef = useRef<HTMLTextAreaElement>(null);
  // Above zero only past the limit. Notes 25 characters too long give 25, which turns the design
  // button off and appears in its tooltip; notes exactly at the limit give 0 and may go.
  const excess = rawText.length - MAX_SERMON_NOTES;

  useEffect(() => {
    boxRef.current?.focus();

    // The controller itself is passed as the options: addEventListener looks for a signal property
    // there, and the controller has one.
    const listening = new AbortController();
    window.addEventListener('keydown', startWithKeys, listening);
    // Aborting removes the listener. Without it, the shortcut would still fire after this step is
    // gone, and coming back would add a second listener that starts the design twice.
    return () => listening.abort();
  }, []);

  // Replaces all the notes instead of inserting at the caret. An empty clipboard leaves them as
  // they are.
  async function paste() {
    try {
      const text = await navigator.clipboard.readText();
      if (text) useSmartSlidesStore.setState({ rawText: asTyped(text) });
    } catch {
      // Reading is refused when the browser or the user denies clipboard access. The notes stay
      // untouched, and the box can still be pasted into by hand.
      logger.warn('Failed to read clipboard');
    }
    // Runs after success and failure alike, because the click moved the focus to the button.
    boxRef.current?.focus();
  }

  return (
    <>
      <div className="flex min-h-0 flex-1 flex-col gap-3 p-5">
        <div className="flex items-center gap-3 text-control text-tertiary">
          <Button
            size="sm"
            variant="secondary"
            icon={ClipboardPaste}
            disabled={work !== null}
            onClick={paste}
          >
            Paste from clipboard
          </Button>
          or just type/paste below
        </div>

        <textarea
          ref={boxRef}
          aria-label="Sermon notes"
          data-tour="mediabrowser.smart-slides-input"
          placeholder="Paste your sermon notes, service order, or any text..."
          value={rawText}
          // Not disabled, which would take the focus away for good.
          readOnly={work !== null}
          onChange={({ target }) =>
            useSmartSlidesStore.setState({ rawText: typedLines(target), error: null })
          }
          className={cn(
            FIELD_FRAME,
            'min-h-0 flex-1 resize-none p-4 text-small leading-relaxed outline-none focus:border-focus focus:ring-2 focus:ring-focus/25 read-only:opacity-60',
          )}
        />
        <CharacterCount count={rawText.length} />
        {error && <InlineNotice tone="error">{error}</InlineNotice>}
      </div>

      <div className="flex shrink-0 items-center justify-end gap-2 border-t bg-surface-2/60 px-5 py-3">
        <Button variant="ghost" onClick={onCancel}>
          Cancel
        </Button>
        <Button
          loading={work !== null}
          disabled={!rawText.trim() || excess > 0}
          data-tour="mediabrowser.smart-slides-generate"
          data-tooltip={
            excess > 0 ? `Text is ${excess.toLocaleString()} characters over the limit` : undefined
          }
          onClick={designSlides}
        >
          {work === null
            ? 'Design slides'
            : work === 'saving'
              ? 'Saving…'
              : 'Designing your slides. Usually under a minute.'}
        </Button>
      </div>
    </>
  );
}

function CharacterCount({ count }: { count: number }) {
  const left = MAX_SERMON_NOTES - count;
  // Strictly above the share: with a limit of 1,000, say, 900 characters still look normal and 901
  // bring the warning colour and the remaining count.
  const isNearlyFull = count > MAX_SERMON_NOTES * NEARLY_FULL;
  // left is negative past the limit, so its absolute value serves both wordings: -50 reads as 50
  // over, 50 as 50 remaining.
  const [given, limit, difference] = [count, MAX_SERMON_NOTES, Math.abs(left)].map((number) =>
    number.toLocaleString(),
  );

  return (
    <p
      className={cn(
        'flex justify-end gap-3 text-caption text-tertiary',
        isNearlyFull && 'text-warning',
        left < 0 && 'text-error',
      )}
    >
      {left < 0 && <span>{difference} characters over limit</span>}
      {left >= 0 && isNearlyFull && <span>{difference} remaining</span>}
      <span>
        {given} / {limit}
      </span>
    </p>
  );
}
